// For benchmarks: how long a host waits until a voice begins to speak.

#ifndef SPEECH_TTS_ENGINE_VOICE_FIRST_SOUND_H_
#define SPEECH_TTS_ENGINE_VOICE_FIRST_SOUND_H_

#include <benchmark/benchmark.h>

#include "speech/tts/engine/controller/tts_controller.h"

namespace speech::tts {

// Measures the time from a request to its first event of a type, by default one with sound.
inline void MeasureFirstEvent(const TtsController& voice, const Sentence& sentence,
                              benchmark::State* state,
                              TtsControllerEventType type = TTS_EVENT_AUDIO_BUFFER_READY) {
  SessionParams buffered;
  buffered.set_buffered_mode(true);
  for (auto _ : *state) {
    const auto speaking = voice.SyncSetupBuffered(sentence, buffered);
    TtsControllerEvent event;
    do {
      if (TtsController::SyncReadBuffered(speaking.get(), &event) != READ_STATUS_SUCCESS) {
        state->SkipWithError("no such event");
        break;
      }
    } while (event.event_type() != type);
  }
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_FIRST_SOUND_H_
