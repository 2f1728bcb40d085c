// Which phonemes begin or end a word or a syllable, and the marks for it: "#" for a word, "." for a
// syllable, "" for neither.

#ifndef SPEECH_VELKO_ENGINE_LING_ARCH_BUILDER_PHONE_BOUNDARIES_H_
#define SPEECH_VELKO_ENGINE_LING_ARCH_BUILDER_PHONE_BOUNDARIES_H_

#include <string>

#include "speech/velko/engine/ling_arch/linguistic_item.h"

namespace speech::velko {

inline bool SyllableInitialPhoneme(const LinguisticItem& phoneme) {
  return phoneme.parent() != nullptr && phoneme.parent()->first_daughter() == &phoneme;
}
inline bool SyllableFinalPhoneme(const LinguisticItem& phoneme) {
  return phoneme.parent() != nullptr && phoneme.parent()->last_daughter() == &phoneme;
}
// An item is the first of its word when it and its syllable are the first below their parents.
inline bool WordInitialPhoneme(const LinguisticItem& phoneme) {
  return SyllableInitialPhoneme(phoneme) && SyllableInitialPhoneme(*phoneme.parent());
}
inline bool WordFinalPhoneme(const LinguisticItem& phoneme) {
  return SyllableFinalPhoneme(phoneme) && SyllableFinalPhoneme(*phoneme.parent());
}

inline std::string SyllableInitialSymbol(const LinguisticItem& phoneme) {
  return SyllableInitialPhoneme(phoneme) ? "." : "";
}
inline std::string SyllableFinalSymbol(const LinguisticItem& phoneme) {
  return SyllableFinalPhoneme(phoneme) ? "." : "";
}
inline std::string WordInitialSymbol(const LinguisticItem& phoneme) {
  return WordInitialPhoneme(phoneme) ? "#" : "";
}
inline std::string WordFinalSymbol(const LinguisticItem& phoneme) {
  return WordFinalPhoneme(phoneme) ? "#" : "";
}
// What separates the phoneme from the next one; "-" within a syllable.
inline std::string PhonemeBoundarySymbol(const LinguisticItem& phoneme) {
  if (WordFinalPhoneme(phoneme)) return "#";
  return SyllableFinalPhoneme(phoneme) ? "." : "-";
}

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_LING_ARCH_BUILDER_PHONE_BOUNDARIES_H_
