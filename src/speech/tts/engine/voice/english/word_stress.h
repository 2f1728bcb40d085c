// Which syllables of a word are stressed. The dictionary doesn't tell.

#ifndef SPEECH_TTS_ENGINE_VOICE_ENGLISH_WORD_STRESS_H_
#define SPEECH_TTS_ENGINE_VOICE_ENGLISH_WORD_STRESS_H_

#include <map>
#include <string>
#include <vector>

#include "speech/tts/engine/phonology/base/phonology.h"
#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"

namespace speech::tts {

class WordStress {
 public:
  // The table's form is explained at the top of stress.txt.
  explicit WordStress(const std::string& table);

  // Puts the stress behind each vowel. Known words help with those that begin with them.
  void AddTo(const std::string& spelling, const Phonology& phonology,
             const FlexibleLexicon& known_words, std::vector<std::string>* phones) const;

 private:
  // Returns 0 for words that the table doesn't tell about.
  int SyllableFromEnd(const std::string& spelling) const;

  std::map<std::string, int> endings_;  // whole words have a blank in front
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_ENGLISH_WORD_STRESS_H_
