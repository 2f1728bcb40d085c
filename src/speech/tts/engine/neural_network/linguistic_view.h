// LinguisticView: an utterance as its features see it, whichever of the two forms it has.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LINGUISTIC_VIEW_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LINGUISTIC_VIEW_H_

#include <google/protobuf/repeated_field.h>

#include <string_view>

#include "speech/tts/engine/phonology/base/phonology.h"
#include "speech/tts/engine/utterance/item_links.h"

namespace speech::tts {

// Some items on one side of item `i`, the nearest first: i + step, i + 2 * step and so on.
struct Neighbors {
  int i, step, count;

  template <typename Condition>
  int CountIf(Condition condition) const {
    int result = 0;
    for (int distance = 1; distance <= count; ++distance) result += condition(i + distance * step);
    return result;
  }

  // How far off the nearest is that meets the condition; 0 if none does.
  template <typename Condition>
  int DistanceTo(Condition condition) const {
    for (int distance = 1; distance <= count; ++distance) {
      if (condition(i + distance * step)) return distance;
    }
    return 0;
  }
};

// `Structure` holds the lists of tokens, words, syllables and phonemes. Units, such as phones or
// diphones, are a list of their own.
//
// The first and the last item of each list are the silence around the sentence. Between them, words
// that are silences part the phrases.
template <typename Structure, typename Specification>
class LinguisticView {
 public:
  using Specifications = google::protobuf::RepeatedPtrField<Specification>;

  LinguisticView(const Phonology& phonology, const Structure& structure,
                 const Specifications& specifications)
      : phonology_(phonology), structure_(structure), specifications_(specifications) {}

  const Phonology& phonology() const { return phonology_; }

  int num_words() const { return structure_.words_size(); }
  int num_syllables() const { return structure_.syllables_size(); }
  int num_phonemes() const { return structure_.phonemes_size(); }
  int num_specifications() const { return specifications_.size(); }

  const auto& token(int i) const { return At(structure_.tokens(), i); }
  const auto& word(int i) const { return At(structure_.words(), i); }
  const auto& syllable(int i) const { return At(structure_.syllables(), i); }
  const auto& phoneme(int i) const { return At(structure_.phonemes(), i); }
  const auto& specification(int i) const { return At(specifications_, i); }

  int TokenOf(int word) const { return ParentOf(this->word(word)); }
  int WordOf(int syllable) const { return ParentOf(this->syllable(syllable)); }
  int SyllableOf(int phoneme) const { return ParentOf(this->phoneme(phoneme)); }
  int PhonemeOf(int specification) const {
    const int phoneme = ParentOf(this->specification(specification));
    return phoneme < num_phonemes() ? phoneme : -1;
  }

  Range SyllablesOf(int word) const { return ChildrenOf(this->word(word)); }
  Range PhonemesOf(int syllable) const { return ChildrenOf(this->syllable(syllable)); }
  Range PhonemesOfWord(int word) const {
    const Range syllables = SyllablesOf(word);
    return {PhonemesOf(syllables.begin).begin, PhonemesOf(syllables.end - 1).end};
  }

  // The first phoneme of a syllable that is a vowel, or -1.
  int FirstVowelOf(int syllable) const {
    const Range phonemes = PhonemesOf(syllable);
    for (int i = phonemes.begin; i < phonemes.end; ++i) {
      if (phonology_.vowel(phoneme(i).name())) return i;
    }
    return -1;
  }

  // As views, texts of different lengths are told apart at once: this is asked most of all.
  bool IsSilence(int word) const { return std::string_view(this->word(word).id()) == kSilence; }

  // The words of the same phrase after a word or, with step -1, before it.
  Neighbors WordsInPhrase(int word, int step) const {
    return SamePhrase(word, step, num_words(), [this](int i) { return IsSilence(i); });
  }
  Neighbors SyllablesInPhrase(int syllable, int step) const {
    return SamePhrase(syllable, step, num_syllables(),
                      [this](int i) { return IsSilence(WordOf(i)); });
  }

 private:
  template <typename IsSilence>
  static Neighbors SamePhrase(int i, int step, int num_items, IsSilence is_silence) {
    int count = 0;
    if (!is_silence(i)) {
      for (int j = i + step; 1 <= j && j < num_items - 1 && !is_silence(j); j += step) ++count;
    }
    return {i, step, count};
  }

  const Phonology& phonology_;
  const Structure& structure_;
  const Specifications& specifications_;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LINGUISTIC_VIEW_H_
