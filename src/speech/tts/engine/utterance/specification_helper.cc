#include "speech/tts/engine/utterance/specification_helper.h"

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/utterance/item_links.h"

namespace speech::tts {
namespace {

using List = SpecificationHelper::List;

const List* Select(const Utterance& utterance, Specification::Type type) {
  switch (type) {
    case Specification::UNIT_SELECTION:
      return &utterance.unit_selection_data().input().target_spec();
    case Specification::PARAMETRIC_SYNTHESIS:
      return &utterance.parametric_synthesis_data().input().target_spec();
    case Specification::SUPRASEGMENTAL_SYLLABLE:
      return &utterance.suprasegmental_syllable_data().input().target_spec();
    default:
      LOG(FATAL) << "Specification type not supported";
      return nullptr;
  }
}

List* Select(Utterance* utterance, Specification::Type type) {
  const auto list_in = [](auto* data) { return data->mutable_input()->mutable_target_spec(); };
  switch (type) {
    case Specification::UNIT_SELECTION:
      return list_in(utterance->mutable_unit_selection_data());
    case Specification::PARAMETRIC_SYNTHESIS:
      return list_in(utterance->mutable_parametric_synthesis_data());
    case Specification::SUPRASEGMENTAL_SYLLABLE:
      return list_in(utterance->mutable_suprasegmental_syllable_data());
    default:
      LOG(FATAL) << "Specification type not supported";
      return nullptr;
  }
}

}  // namespace

SpecificationHelper::SpecificationHelper(Utterance* utterance, Specification::Type type)
    : utterance_(*utterance), mutable_list_(Select(utterance, type)), list_(mutable_list_) {}

SpecificationHelper::SpecificationHelper(const Utterance& utterance, Specification::Type type)
    : utterance_(utterance), mutable_list_(nullptr), list_(Select(utterance, type)) {}

Specification* SpecificationHelper::AppendWithoutLinks() {
  Specification* specification = mutable_list_->Add();
  specification->mutable_links()->set_own_index(Size() - 1);
  return specification;
}

int SpecificationHelper::IndexOf(const Word& word) const {
  const Range syllables = ChildrenOf(word);
  if (syllables.size() == 0) return -1;
  return IndexOf(utterance_.linguistic().syllables(syllables.begin));
}

int SpecificationHelper::IndexOf(const Syllable& syllable) const {
  const Range phonemes = ChildrenOf(syllable);
  if (phonemes.size() == 0) return -1;
  return IndexOf(utterance_.linguistic().phonemes(phonemes.begin));
}

int SpecificationHelper::IndexOf(const Phoneme& phoneme) const {
  // The caller's phoneme may be a copy from before the list was built.
  const int i = phoneme.links().own_index();
  const Range specifications = ChildrenOf(utterance_.linguistic().phonemes(i));
  return specifications.size() == 0 ? -1 : specifications.begin;
}

}  // namespace speech::tts
