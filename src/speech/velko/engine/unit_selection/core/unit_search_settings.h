// UnitSearchSettings: how the units of a request are to be chosen. The target cost and the search
// are handed the same:
//
//   num_search_units 100 ;              how many units compete for an item
//   hard_prune_search_units true ;      or also the other units of the last model among them
//   unit_scoring true ;                 units are rated, too, not only the models of their contexts
//   target_distance_scale 1 ;           how much target costs count beside those of joins
//   join_function.base_type.stop 1 ;    what it costs to join units within a phone of that manner

#ifndef SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_UNIT_SEARCH_SETTINGS_H_
#define SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_UNIT_SEARCH_SETTINGS_H_

#include <cstdint>

#include "speech/velko/engine/common/core/string_utils.h"
#include "speech/velko/engine/common/core/tree_map.h"
#include "speech/velko/engine/unit_selection/core/unit_selection_voice.h"

namespace speech::velko {

struct UnitSearchSettings {
  // Both must outlive it. Weights that the parameters lack are those of the voice's configuration.
  UnitSearchSettings(const UnitSelectionVoice& voice, const TreeMap& params);

  const UnitSelectionVoice& voice;
  const TreeMap& params;  // for what only one of them reads

  const int64_t num_search_units;
  const bool hard_prune_search_units;
  const bool unit_scoring;
  const float target_distance_scale;
  StringHashMap<float> base_type_join_costs;  // by manner
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_UNIT_SEARCH_SETTINGS_H_
