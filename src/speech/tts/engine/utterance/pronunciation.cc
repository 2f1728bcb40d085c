#include "speech/tts/engine/utterance/pronunciation.h"

#include <string>

#include "speech/tts/engine/utterance/item_links.h"
#include "speech/tts/engine/utterance/linguistic_structure_helper.h"

namespace speech::tts {
namespace {

void SetPhoneme(const LexicalSyllable& syllable, const std::string& name, Phoneme* phoneme) {
  phoneme->set_name(name);
  phoneme->clear_vowel();
  if (name == syllable.vowel() && name != kSilence) phoneme->set_vowel(true);
}

}  // namespace

void AddPronunciation(const LexicalPronunciation& pronunciation, Word* word, Utterance* utterance) {
  LinguisticStructureHelper structure(utterance);
  const LinguisticStructure& all = structure.structure();
  word->mutable_links()->set_first_child(all.syllables_size());
  for (int i = 0; i < pronunciation.syllable_size(); ++i) {
    const LexicalSyllable& source = pronunciation.syllable(i);
    Syllable* const syllable = structure.AppendSyllableWithoutLinks();
    syllable->set_stress(word->id() == kSilence ? UNSPECIFIED_STRESS
                                                : static_cast<Stress>(source.stress()));
    Links* const links = syllable->mutable_links();
    links->set_parent(word->links().own_index());
    links->set_first_child(all.phonemes_size());
    for (const std::string& name : source.phonemes()) {
      Phoneme* const phoneme = structure.AppendPhonemeWithoutLinks();
      phoneme->mutable_links()->set_parent(links->own_index());
      SetPhoneme(source, name, phoneme);
    }
    links->set_last_child(all.phonemes_size() - 1);
  }
  word->mutable_links()->set_last_child(all.syllables_size() - 1);
}

void ReplacePronunciation(const LexicalPronunciation& pronunciation, int word,
                          Utterance* utterance) {
  LinguisticStructureHelper structure(utterance);
  LinguisticStructure* const all = structure.mutable_structure();
  const Range old_syllables = ChildrenOf(all->words(word));
  for (int i = 0; i < pronunciation.syllable_size(); ++i) {
    const int syllable = old_syllables.begin + i;
    if (syllable >= old_syllables.end) structure.InsertSyllableAfter(syllable - 1);
    const LexicalSyllable& source = pronunciation.syllable(i);
    all->mutable_syllables(syllable)->set_stress(static_cast<Stress>(source.stress()));

    const Range old_phonemes = ChildrenOf(all->syllables(syllable));
    int phoneme = old_phonemes.begin;
    for (const std::string& name : source.phonemes()) {
      if (phoneme >= old_phonemes.end) structure.InsertPhonemeAfter(phoneme - 1);
      SetPhoneme(source, name, all->mutable_phonemes(phoneme++));
    }
    for (int k = phoneme; k < old_phonemes.end; ++k) structure.RemovePhoneme(phoneme);
  }
  for (int i = pronunciation.syllable_size(); i < old_syllables.size(); ++i) {
    structure.RemoveSyllable(old_syllables.begin + pronunciation.syllable_size());
  }
}

}  // namespace speech::tts
