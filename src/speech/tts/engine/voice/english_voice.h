// The English voice behind a controller, for the command that speaks, makers of voices, tests and
// benchmarks. The build says which one: `speak` has the trained voice, make_recorded_voices the
// computed one.

#ifndef SPEECH_TTS_ENGINE_VOICE_ENGLISH_VOICE_H_
#define SPEECH_TTS_ENGINE_VOICE_ENGLISH_VOICE_H_

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

#include "platform/android_log.h"
#include "speech/tts/engine/controller/tts_controller.h"
#include "speech/velko/engine/common/core/logger.h"

namespace speech::tts {

// Of the engine's log only warnings and errors are shown from then on.
inline const TtsController& EnglishVoice() {
  static const auto* const controller = [] {
    // All records of LOG have the same priority. Their texts tell how serious they are.
    platform::SetAndroidLogSink([](int, const char*, const char* text) {
      if (strncmp(text, "INFO: ", 6) != 0) fprintf(stderr, "%s\n", text);
    });
    velko::Logger::SetCallback([](velko::LogLevel level, const char*, const char* text) {
      if (level >= velko::kLogWarn) fprintf(stderr, "%s\n", text);
    });
    auto* const voice = new TtsController;
    const std::string folder = VOICE_FOLDER;  // set by the build
    if (!voice->Init(folder + "/pipeline.txt", folder)) exit(1);
    return voice;
  }();
  return *controller;
}

inline Sentence TextToSpeak(const std::string& text) {
  Sentence sentence;
  sentence.add_say()->set_text(text);
  return sentence;
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_ENGLISH_VOICE_H_
