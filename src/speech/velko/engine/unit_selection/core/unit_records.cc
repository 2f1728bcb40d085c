#include "speech/velko/engine/unit_selection/core/unit_records.h"

#include "speech/velko/engine/common/core/tree_map.h"

namespace speech::velko {

void SetLinguisticItemData(const IOUnit& unit, TreeMap* features) {
  features->set("unit_id", unit.id);
  features->set("start_pm", unit.start_pm);
  features->set("num_pm_to_mid", unit.num_pm_to_mid);
  features->set("num_pm_to_end", unit.num_pm_to_end);
  features->set("filename_id", unit.filename_index);
  features->set("model_id", static_cast<int32_t>(unit.model_id));
  features->set("prev_unit_id", unit.prev_unit_id);

  const UnitProsody& prosody = ProsodyOf(unit);
  const auto set = [features](const char* name, float value) { features->set(name, value); };
  set("val_duration_left", 0.001f * prosody.val_duration_left);  // seconds
  set("val_duration_right", 0.001f * prosody.val_duration_right);
  set("val_f0_first", prosody.val_f0_first);
  set("val_f0_last", prosody.val_f0_last);
  set("val_f0_mid", prosody.val_f0_mid);
  set("val_f0_leftmid", prosody.val_f0_leftmid);
  set("val_f0_rightmid", prosody.val_f0_rightmid);
}

}  // namespace speech::velko
