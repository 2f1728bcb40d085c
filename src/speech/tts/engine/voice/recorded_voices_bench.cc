// How soon voices made of recordings begin to speak a sentence of 60 units.

#include <benchmark/benchmark.h>

#include <string>

#include "speech/tts/engine/voice/english_voice.h"

namespace speech::tts {
namespace {

void FirstSound(benchmark::State& state, const std::string& name) {
  const std::string folder = RECORDED_VOICES_FOLDER;  // set by the build
  TtsController voice;
  if (!voice.Init(folder + "/" + name + ".txt", folder)) {
    state.SkipWithError("no voice");
    return;
  }
  const Sentence sentence =
      TextToSpeak("the quick brown fox saw 12 cats by the river, speak now or say nothing at all");
  SessionParams buffered;
  buffered.set_buffered_mode(true);
  for (auto _ : state) {
    const auto speaking = voice.SyncSetupBuffered(sentence, buffered);
    TtsControllerEvent event;
    do {
      if (TtsController::SyncReadBuffered(speaking.get(), &event) != READ_STATUS_SUCCESS) {
        state.SkipWithError("no sound");
        break;
      }
    } while (event.event_type() != TTS_EVENT_AUDIO_BUFFER_READY);
  }
}
BENCHMARK_CAPTURE(FirstSound, hmm, "hmm")->Name("first_sound/hmm");
BENCHMARK_CAPTURE(FirstSound, units, "units")->Name("first_sound/units");
BENCHMARK_CAPTURE(FirstSound, hybrid, "hybrid")->Name("first_sound/hybrid");

}  // namespace
}  // namespace speech::tts
