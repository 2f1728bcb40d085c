#include "speech/velko/engine/unit_selection/core/unit_search_settings.h"

#include <string>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

UnitSearchSettings::UnitSearchSettings(const UnitSelectionVoice& voice, const TreeMap& params)
    : voice(voice),
      params(params),
      num_search_units(params.ival("num_search_units", 100)),
      hard_prune_search_units(params.Find("hard_prune_search_units") == nullptr ||
                              params.flag("hard_prune_search_units")),
      unit_scoring(params.flag("unit_scoring")),
      target_distance_scale(
          params.fval("target_distance_scale", voice.data().target_distance_scale)),
      base_type_join_costs(voice.data().join.base_type) {
  for (auto& [manner, cost] : base_type_join_costs) {
    const std::string path = "join_function.base_type." + manner;
    if (params.dot_contains(path)) cost = params.dot_val(path)->fval();
  }
  LOG_DEBUG("Using %d units in the unit selection search.", static_cast<int>(num_search_units));
  LOG_DEBUG("Hard pruning is %s.", hard_prune_search_units ? "enabled" : "disabled");
}

}  // namespace speech::velko
