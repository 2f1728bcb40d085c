#include "speech/velko/engine/unit_selection/core/arrange_units.h"

#include <cstdint>
#include <iterator>
#include <map>
#include <utility>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {
namespace {

// Equal for equal contexts.
std::string KeyOf(const IOModel& context) {
  std::string key(reinterpret_cast<const char*>(&context.left), sizeof context.left);
  key.append(reinterpret_cast<const char*>(&context.right), sizeof context.right);
  return key.append(std::begin(context.features), std::end(context.features));
}

}  // namespace

template <typename T>
bool ArrangeUnits(const std::vector<RecordedUnit<T>>& recorded, UnitVoiceRecords<T>* voice) {
  std::map<std::string, std::map<std::string, std::vector<int>>> units_by_context;
  for (size_t i = 0; i < recorded.size(); ++i) {
    units_by_context[recorded[i].base_type][KeyOf(recorded[i].context)].push_back(i);
  }

  std::vector<int> order;
  for (const auto& [name, models] : units_by_context) {
    IOBaseType base_type = {};
    base_type.meta_model_id = -1;
    base_type.id = voice->base_types.size();
    if (!SetName(name, &base_type)) return false;
    voice->base_types.push_back(base_type);
    for (const auto& [key, units] : models) {
      if (units.size() > UINT16_MAX || base_type.id > UINT16_MAX) {
        LOG_ERROR("%zu units of one context, or %d base types, are too many", units.size(),
                  base_type.id + 1);
        return false;
      }
      IOModel model = recorded[units[0]].context;
      model.first_unit_id = order.size();
      model.num_units = units.size();
      model.model_id = voice->models.size();
      model.base_type_id = base_type.id;
      voice->models.push_back(model);
      order.insert(order.end(), units.begin(), units.end());
    }
  }

  std::vector<int> ids(recorded.size());
  for (size_t id = 0; id < order.size(); ++id) ids[order[id]] = id;
  for (const IOModel& model : voice->models) {
    for (uint32_t k = 0; k < model.num_units; ++k) {
      const RecordedUnit<T>& unit = recorded[order[model.first_unit_id + k]];
      voice->units.push_back(unit.record);
      voice->units.back().unit.id = model.first_unit_id + k;
      voice->units.back().unit.model_id = model.model_id;
      voice->units.back().unit.prev_unit_id = unit.previous < 0 ? -1 : ids[unit.previous];
    }
  }
  return true;
}

template bool ArrangeUnits(const std::vector<RecordedUnit<float>>&, UnitVoiceRecords<float>*);
template bool ArrangeUnits(const std::vector<RecordedUnit<int8_t>>&, UnitVoiceRecords<int8_t>*);

}  // namespace speech::velko
