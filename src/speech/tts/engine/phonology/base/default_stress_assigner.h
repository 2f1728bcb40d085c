// DefaultStressAssigner: stress for pronunciations that come without it.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_BASE_DEFAULT_STRESS_ASSIGNER_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_BASE_DEFAULT_STRESS_ASSIGNER_H_

#include <string>

#include "speech/tts/engine/phonology/base/lexical_word.h"
#include "speech/tts/engine/phonology/base/phonology.h"

namespace speech::tts {

// Knows no words, only the definitions. Primary stress goes to the first syllable that one of
// these names and whose vowel can carry it:
//   - a vowel that exists with primary stress only;
//   - a letter of `orthographic_stress_letters` in the spelling, such as "ó" in "canción";
//   - a beginning or an ending in `primary_stress_triggers`;
//   - the first vowel that is never unstressed, or else the first vowel.
// All other vowels are unstressed or, if they can't be, have secondary stress.
class DefaultStressAssigner : public Phonology {
 public:
  // `stressed` may be the pronunciation itself. If no vowel can carry primary stress, the first
  // becomes the legalizing vowel. False, with the reason logged and `stressed` as it was, when
  // there is no vowel, or when two have primary stress only.
  bool AddStress(const LexicalPronunciation& pronunciation, const std::string& spelling,
                 LexicalPronunciation* stressed) const;
  // The same for texts: "k a . f e" becomes "k a0 . f e1".
  bool AddStress(const std::string& phones, const std::string& spelling,
                 std::string* stressed) const;

 private:
  // Finds the vowel with primary stress only. Further ones are replaced by their lower-case form;
  // false if that isn't a vowel with other stresses.
  bool FindPrimaryVowel(LexicalPronunciation* pronunciation, int* syllable) const;
  // These return the number of a syllable, or -1.
  int LetterSyllable(const LexicalPronunciation& pronunciation, const std::string& spelling) const;
  int TriggeredSyllable(const LexicalPronunciation& pronunciation) const;
  int FirstSyllable(const LexicalPronunciation& pronunciation) const;
  bool ReplaceFirstVowel(LexicalPronunciation* pronunciation) const;

  bool CanBePrimary(const LexicalPronunciation& pronunciation, int syllable) const;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_BASE_DEFAULT_STRESS_ASSIGNER_H_
