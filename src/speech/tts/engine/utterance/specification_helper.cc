#include "speech/tts/engine/utterance/specification_helper.h"

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/utterance/item_links.h"

namespace speech::tts {

SpecificationHelper::SpecificationHelper(Utterance* utterance, Specification::Type type)
    : utterance_(utterance),
      mutable_utterance_(utterance),
      linguistic_(*utterance_),
      mutable_list_(SelectMutable(type)),
      list_(mutable_list_) {}

SpecificationHelper::SpecificationHelper(const Utterance& utterance, Specification::Type type)
    : utterance_(&utterance),
      mutable_utterance_(nullptr),
      linguistic_(utterance),
      mutable_list_(nullptr),
      list_(Select(type)) {}

const SpecificationHelper::List* SpecificationHelper::Select(Specification::Type type) const {
  switch (type) {
    case Specification::UNIT_SELECTION:
      return &GetUnitSelection();
    case Specification::PARAMETRIC_SYNTHESIS:
      return &GetParametricSynthesis();
    case Specification::SUPRASEGMENTAL_SYLLABLE:
      return &GetSuprasegmentalSyllable();
    default:
      LOG(FATAL) << "Specification type not supported";
      return nullptr;
  }
}

SpecificationHelper::List* SpecificationHelper::SelectMutable(Specification::Type type) {
  switch (type) {
    case Specification::UNIT_SELECTION:
      return GetMutableUnitSelection();
    case Specification::PARAMETRIC_SYNTHESIS:
      return GetMutableParametricSynthesis();
    case Specification::SUPRASEGMENTAL_SYLLABLE:
      return GetMutableSuprasegmentalSyllable();
    default:
      LOG(FATAL) << "Specification type not supported";
      return nullptr;
  }
}

Specification* SpecificationHelper::AppendWithoutLinks() {
  Specification* specification = mutable_list_->Add();
  specification->mutable_links()->set_own_index(Size() - 1);
  return specification;
}

const SpecificationHelper::List& SpecificationHelper::GetUnitSelection() const {
  return utterance_->unit_selection_data().input().target_spec();
}

const SpecificationHelper::List& SpecificationHelper::GetParametricSynthesis() const {
  return utterance_->parametric_synthesis_data().input().target_spec();
}

const SpecificationHelper::List& SpecificationHelper::GetSuprasegmentalSyllable() const {
  return utterance_->suprasegmental_syllable_data().input().target_spec();
}

SpecificationHelper::List* SpecificationHelper::GetMutableUnitSelection() {
  return mutable_utterance_->mutable_unit_selection_data()->mutable_input()->mutable_target_spec();
}

SpecificationHelper::List* SpecificationHelper::GetMutableParametricSynthesis() {
  return mutable_utterance_->mutable_parametric_synthesis_data()
      ->mutable_input()
      ->mutable_target_spec();
}

SpecificationHelper::List* SpecificationHelper::GetMutableSuprasegmentalSyllable() {
  return mutable_utterance_->mutable_suprasegmental_syllable_data()
      ->mutable_input()
      ->mutable_target_spec();
}

int SpecificationHelper::IndexOf(const Word& word) const {
  const Range syllables = ChildrenOf(word);
  if (syllables.size() == 0) return -1;
  return IndexOf(linguistic_.structure().syllables(syllables.begin));
}

int SpecificationHelper::IndexOf(const Syllable& syllable) const {
  const Range phonemes = ChildrenOf(syllable);
  if (phonemes.size() == 0) return -1;
  return IndexOf(linguistic_.structure().phonemes(phonemes.begin));
}

int SpecificationHelper::IndexOf(const Phoneme& phoneme) const {
  // The caller's phoneme may be a copy from before the list was built.
  const int i = phoneme.links().own_index();
  const Range specifications = ChildrenOf(linguistic_.structure().phonemes(i));
  return specifications.size() == 0 ? -1 : specifications.begin;
}

}  // namespace speech::tts
