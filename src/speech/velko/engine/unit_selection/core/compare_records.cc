#include "speech/velko/engine/unit_selection/core/compare_records.h"

#include <cmath>
#include <string>
#include <type_traits>
#include <vector>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {
namespace {

bool Differ(float a, float b, float tolerance) { return std::fabs(a - b) > tolerance; }

// Whether a float of two base types is the same.
bool EqualValues(const char* name, float expected, float got, float tolerance) {
  if (!Differ(expected, got, tolerance)) return true;
  LOG_ERROR("Different %s (expected=%f, got=%f)", name, expected, got);
  return false;
}

}  // namespace

template <typename T>
bool Equals(const IOUnitOf<T>& expected, const IOUnitOf<T>& got, float tolerance) {
  const IOUnit &a = expected.unit, &b = got.unit;
  const UnitProsody &p = expected.prosody, &q = got.prosody;
  if (std::is_same_v<T, int8_t>) tolerance = 0.0f;
  const float ms = 1000.0f * tolerance;

  struct Check {
    bool differs;
    const char* message;
  };
  std::vector<Check> checks = {
      {a.model_id != b.model_id, "Model ids are different"},
      {a.id != b.id, "Ids are different"},
      {a.prev_unit_id != b.prev_unit_id, "Previous unit ids are different"},
      {Differ(p.val_duration_left, q.val_duration_left, ms), "Duration left values are different"},
      {Differ(p.val_duration_right, q.val_duration_right, ms),
       "Duration right values are different"},
      {Differ(p.val_f0_leftmid, q.val_f0_leftmid, tolerance), "F0 left mid values are different"},
      {Differ(p.val_f0_rightmid, q.val_f0_rightmid, tolerance),
       "F0 right mid values are different"},
      {Differ(p.val_f0_mid, q.val_f0_mid, tolerance), "F0 mid values are different"},
      {Differ(p.val_f0_first, q.val_f0_first, tolerance), "F0 first values are different"},
      {Differ(p.val_f0_last, q.val_f0_last, tolerance), "F0 last values are different"},
  };
  for (int i = 0; i < 13; ++i) {
    checks.push_back({Differ(expected.frame_mfc_first[i], got.frame_mfc_first[i], tolerance),
                      "First mfcc are different"});
    checks.push_back({Differ(expected.frame_mfc_last[i], got.frame_mfc_last[i], tolerance),
                      "Last mfcc are different"});
  }
  checks.push_back({a.start_pm != b.start_pm, "Start PMs are different"});
  checks.push_back({a.num_pm_to_mid != b.num_pm_to_mid, "Different number of PMs to mid"});
  checks.push_back({a.num_pm_to_end != b.num_pm_to_end, "Different number of PMs to end"});

  for (const Check& check : checks) {
    if (!check.differs) continue;
    LOG_ERROR("%s", check.message);
    return false;
  }
  return true;
}

template bool Equals(const IOUnitD&, const IOUnitD&, float);
template bool Equals(const IOUnitDI&, const IOUnitDI&, float);

bool EqualPhonPos(const IOModel& expected, const IOModel& got) {
  const auto equals = [](const char* side, const PhonPos& a, const PhonPos& b) {
    const char* const difference =
        a.phone_boundary_before != b.phone_boundary_before ? "phone_boundary_before"
        : a.phone_type != b.phone_type                     ? "phone_type"
        : a.phone_pos_number != b.phone_pos_number         ? "phone_pos_number"
        : a.phone_boundary_after != b.phone_boundary_after ? "phone_boundary_after"
                                                           : nullptr;
    if (difference == nullptr) return true;
    LOG_ERROR("Different %s", difference);
    LOG_ERROR("Different %s phone pos", side);
    return false;
  };
  return equals("left", expected.left, got.left) && equals("right", expected.right, got.right);
}

bool EqualBaseTypes(const UnitSelectionVoice& expected, const UnitSelectionVoice& got,
                    int base_type, float tolerance, bool compare_models) {
  const IOBaseType &a = expected.base_types()[base_type], &b = got.base_types()[base_type];
  if (NameOf(a) != NameOf(b)) {
    LOG_ERROR("Different basetype names (expected=%s, got=%s)", std::string(NameOf(a)).c_str(),
              std::string(NameOf(b)).c_str());
    return false;
  }
  const std::vector<int>&models = expected.ModelsOf(base_type), &others = got.ModelsOf(base_type);
  if (models.size() != others.size()) {
    LOG_ERROR("Different number of models in basetype (expected=%d, got=%d)",
              static_cast<int>(models.size()), static_cast<int>(others.size()));
    return false;
  }
  for (int i = 0; i < 13; ++i) {
    if (!Differ(a.frame_mfcstdv_first[i], b.frame_mfcstdv_first[i], tolerance)) continue;
    LOG_ERROR("Different mfcstdv_first values at %d (expected=%f, got=%f)", i,
              a.frame_mfcstdv_first[i], b.frame_mfcstdv_first[i]);
    return false;
  }
  if (!EqualValues("dmfcavg_first", a.val_dmfcavg_first, b.val_dmfcavg_first, tolerance) ||
      !EqualValues("dmfcstdv_first", a.val_dmfcstdv_first, b.val_dmfcstdv_first, tolerance) ||
      !EqualValues("df0avg_first", a.val_df0avg_first, b.val_df0avg_first, tolerance) ||
      !EqualValues("df0stdv_first", a.val_df0stdv_first, b.val_df0stdv_first, tolerance)) {
    return false;
  }
  if (!compare_models) return true;

  if (models != others) {
    LOG_ERROR("Encountered different models during base type comparison");
    return false;
  }
  if (a.meta_model_id != b.meta_model_id) {
    LOG_ERROR("Different metal model id (expected=%d, got=%d)", a.meta_model_id, b.meta_model_id);
    return false;
  }
  if (a.id != b.id) {
    LOG_ERROR("Different basetype id (expected=%d, got=%d)", a.id, b.id);
    return false;
  }
  return true;
}

}  // namespace speech::velko
