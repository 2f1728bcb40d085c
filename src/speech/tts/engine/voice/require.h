// For programs that make voices.

#ifndef SPEECH_TTS_ENGINE_VOICE_REQUIRE_H_
#define SPEECH_TTS_ENGINE_VOICE_REQUIRE_H_

#include <cstdio>
#include <cstdlib>

namespace speech::tts {

// Ends the program unless the step succeeded.
inline void Require(bool success, const char* step) {
  if (success) return;
  fprintf(stderr, "failed at %s\n", step);
  exit(1);
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_REQUIRE_H_
