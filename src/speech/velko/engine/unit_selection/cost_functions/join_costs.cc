#include "speech/velko/engine/unit_selection/cost_functions/join_costs.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko {
namespace {

float BaseTypeJoinCost(const UnitSearchSettings& settings, const std::string& phone) {
  if (phone.empty()) return 0.0f;
  const auto& costs = settings.base_type_join_costs;
  const auto cost = costs.find(settings.voice.data().attributes->Manner(phone));
  if (cost != costs.end()) return cost->second;
  LOG_ERROR("Joins in \"%s\" have no cost", phone.c_str());
  return 0.0f;
}

}  // namespace

JoinCostBase::JoinCostBase(const UnitSearchSettings& settings, const std::string& name) {
  const std::string phone = string_utils::before(name, '-');
  is_silence_ = phone == "sil";
  is_obstruent_ = settings.voice.data().attributes->InList(phone, "obstruent");
  base_type_join_cost_ = BaseTypeJoinCost(settings, phone);
}

JoinCostD::JoinCostD(const UnitSearchSettings& settings, const std::string& name)
    : JoinCostBase(settings, name) {
  const JoinWeightsUnit& weights = settings.voice.data().join;
  join_add_ = weights.join_add;
  mfc_weight_ = is_obstruent_ ? weights.obstruent_mfc : weights.mfc;
  f0_weight_ = is_obstruent_ ? weights.obstruent_f0 : weights.f0;
}

void JoinCostD::AddDiagnostics(const IOUnit& left, const IOUnit& right, const IOBaseType& base_type,
                               TreeMap* terms) const {
  if (is_silence_) return;
  terms->set("join_add", join_add_);

  TreeMap* const mfc = terms->add("mfc");
  mfc->set("diff", SpectralDistance(left, right));
  mfc->set("diff_avg", base_type.val_dmfcavg_first);
  mfc->set("diff_stdv", base_type.val_dmfcstdv_first);
  mfc->set("weight", mfc_weight_);
  mfc->set("cost", TermsOf(left, right).mfc);

  TreeMap* const f0 = terms->add("f0");
  f0->set("prev_last", static_cast<float>(ProsodyOf(left).val_f0_last));
  f0->set("current_first", static_cast<float>(ProsodyOf(right).val_f0_first));
  f0->set("diff", F0Step(left, right));
  f0->set("weight", f0_weight_);
  f0->set("cost", TermsOf(left, right).f0);
}

}  // namespace speech::velko
