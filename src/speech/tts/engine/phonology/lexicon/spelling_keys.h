// The keys under which compiled lexicons store the words of each spelling.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_SPELLING_KEYS_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_SPELLING_KEYS_H_

#include <cstdint>
#include <map>
#include <string>

#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"

namespace speech::tts::internal {

// The words with the spelling "bass" have the keys "bass", "bass1", "bass2"...
std::string SpellingWithId(const std::string& spelling, uint32_t number);

// All words of the lexicon by these keys. A key that two spellings share goes to the first of
// them; since look-ups mix their words up, each such pair is logged as a warning.
std::map<std::string, const LexicalWord*> WordsBySpellingKey(const FlexibleLexicon& lexicon);

}  // namespace speech::tts::internal

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_SPELLING_KEYS_H_
