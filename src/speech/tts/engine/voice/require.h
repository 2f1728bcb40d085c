// For programs that make voices.

#ifndef SPEECH_TTS_ENGINE_VOICE_REQUIRE_H_
#define SPEECH_TTS_ENGINE_VOICE_REQUIRE_H_

#include <cstdio>
#include <cstdlib>
#include <string>

namespace speech::tts {

// Unless the condition holds, prints the error and ends the program.
inline void Require(bool condition, const std::string& error) {
  if (condition) return;
  fprintf(stderr, "%s\n", error.c_str());
  exit(1);
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_REQUIRE_H_
