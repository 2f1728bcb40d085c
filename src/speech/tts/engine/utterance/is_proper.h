// Whether a token looks like a name.

#ifndef SPEECH_TTS_ENGINE_UTTERANCE_IS_PROPER_H_
#define SPEECH_TTS_ENGINE_UTTERANCE_IS_PROPER_H_

#include <algorithm>
#include <string>

#include "base/strings/ascii.h"

namespace speech::tts {

// True for words of two or more letters of which only the first is a capital from A to Z. Takes
// the tokens of both forms of the utterance.
template <typename Token>
bool IsProper(const Token& token) {
  const std::string& name = token.name();
  const auto type = token.type();
  return (type == Token::WORD || type == Token::HOMOGRAPH || type == Token::EXL) &&
         name.size() > 1 && ascii_isupper(name[0]) &&
         std::none_of(name.begin() + 1, name.end(), ascii_isupper);
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_UTTERANCE_IS_PROPER_H_
