#include "speech/velko/engine/ling_arch/builder/linguistic_builder.h"

#include <utility>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/ling_arch/builder/context_features.h"
#include "speech/velko/engine/ling_arch/builder/navigation.h"
#include "speech/velko/engine/ling_arch/builder/unit_times.h"
#include "speech/velko/engine/ling_arch/formats/utterance_text.h"
#include "speech/velko/engine/ling_arch/linguistic_utterance_utils.h"

namespace speech::velko {
namespace {

// Phonemes themselves have a stress when the configuration mentions it.
bool SetPhonemeStress(const LinguisticAttributes& attributes, LinguisticUtterance* utterance) {
  for (LinguisticItem* p = utterance->phoneme_stream.head(); p != nullptr; p = p->next()) {
    std::string stress;
    if (!attributes.CalculateFeature("stress", *p, &stress)) return false;
    p->set("stress", stress);
    p->add("mf")->set("stress", stress);
  }
  return true;
}

// A place comes from the unit, which already has it.
bool GetFeature(const LinguisticAttributes& attributes, const std::string& feature,
                const LinguisticItem& phoneme, std::string* value) {
  if (feature != "phon_pos") return attributes.CalculateFeature(feature, phoneme, value);
  const LinguisticItem* const unit = phoneme.first_daughter();
  if (unit == nullptr || !unit->dot_contains("mf.phon_pos")) return false;
  *value = (*unit)["mf"]["phon_pos"].sval();
  return true;
}

// For each phone before the joint and behind it.
bool GetJointFeature(const LinguisticAttributes& attributes, const std::string& feature,
                     const LinguisticItem& phoneme, std::string* value) {
  if (feature == "phon_pos") return GetFeature(attributes, feature, phoneme, value);
  std::string left, right;
  if (phoneme.prev() == nullptr || !GetFeature(attributes, feature, *phoneme.prev(), &left) ||
      !GetFeature(attributes, feature, phoneme, &right)) {
    return false;
  }
  *value = left + "-" + right;
  return true;
}

// Half is that of a diphone, or empty.
bool AddFeatures(const LinguisticAttributes& attributes, const TreeMap& definition,
                 const std::string& half, const LinguisticItem& phoneme, TreeMap* features) {
  const auto get_feature = half == "joint" ? GetJointFeature : GetFeature;
  const std::string start = half.empty() ? "" : half + "+";
  for (const auto& [relation, positions] : definition.entries()) {
    for (const auto& [position, names] : positions.tmval().entries()) {
      const LinguisticItem* const context = NavigateUtterance(phoneme, relation, position);
      if (context == nullptr) return false;
      const std::string prefix = start + relation + "+" + position + "+";
      for (const std::string& name : names.svval()) {
        std::string value;
        if (!get_feature(attributes, name, *context, &value)) {
          LOG_ERROR("Failed to get '%s' feature", name.c_str());
          return false;
        }
        features->set(prefix + name, std::move(value));
      }
    }
  }
  return true;
}

bool FillUnit(const LinguisticAttributes& attributes, const TreeMap& definition, bool is_diphone,
              LinguisticItem* phoneme) {
  LinguisticItem* const unit = phoneme->first_daughter();
  if (unit == nullptr) {
    LOG_ERROR("Phoneme does not have specification %s", phoneme->ToString().c_str());
    return false;
  }
  std::string name, left;
  if (!attributes.CalculateFeature("name", *phoneme, &name)) return false;
  if (is_diphone) {
    if (!attributes.CalculateFeature("name", *phoneme->prev(), &left)) return false;
    name = left + "-" + name;
  }
  unit->set("name", name);
  unit->set("phone_num", phoneme->ival("phone_num"));
  TreeMap* const features = unit->add("mf");
  features->set("name", name);

  if (!is_diphone) return AddFeatures(attributes, definition, "", *phoneme, features);
  for (const auto& [half, half_definition] : definition.entries()) {
    const LinguisticItem& phone = half == "left" ? *phoneme->prev() : *phoneme;
    if (!AddFeatures(attributes, half_definition.tmval(), half, phone, features)) return false;
  }
  return true;
}

}  // namespace

bool LinguisticBuilder::has_diphones() const { return params_.sval("unit_type") == "diphone"; }

bool LinguisticBuilder::FillSpecification(LinguisticUtterance* utterance) const {
  if (params_.Find("unit_type") == nullptr) {
    LOG_ERROR("No unit_type in params");
    return false;
  }
  const Val* const definition = params_.Find("specification");
  if (definition == nullptr) {
    LOG_ERROR("Couldn't find 'specification' definition in params file");
    return false;
  }
  if (utterance->specification_stream.head() == nullptr) {
    LOG_ERROR("Utterance does not contain specification");
    return false;
  }
  if (params_.Find("stress") != nullptr && !SetPhonemeStress(attributes_, utterance)) {
    LOG_ERROR("Failed to get 'stress' feature");
    return false;
  }
  if (!attributes_.SetPhonePositions(utterance, has_diphones())) {
    LOG_ERROR("Failed to set phone positions!");
    return false;
  }
  for (LinguisticItem* p = utterance->phoneme_stream.head(); p != nullptr; p = p->next()) {
    if (has_diphones() && p->prev() == nullptr) continue;
    if (!FillUnit(attributes_, definition->tmval(), has_diphones(), p)) return false;
  }
  return true;
}

std::unique_ptr<LinguisticUtterance> LinguisticBuilder::FillSpecificationFromTL(
    const std::string& labels, bool use_state_boundaries) const {
  std::unique_ptr<LinguisticUtterance> utterance = FromLabels(labels);
  if (utterance == nullptr) return nullptr;
  if (utterance->specification_stream.head() == nullptr) {
    LinguisticUtteranceUtils::CreateSpecification(utterance.get(), has_diphones());
  }
  if (!FillSpecification(utterance.get())) return nullptr;
  const bool cut_silences = params_.flag("silence_normalisation");
  if (!has_diphones()) {
    SetPhoneTimes(cut_silences, utterance.get());
  } else if (!SetDiphoneTimes(cut_silences, use_state_boundaries, utterance.get())) {
    return nullptr;
  }
  return utterance;
}

}  // namespace speech::velko
