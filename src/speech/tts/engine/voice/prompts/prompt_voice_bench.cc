// How fast the recorded English voice speaks a sentence of 20 words, and how soon it begins, beside
// its pronunciation alone.

#include <benchmark/benchmark.h>

#include "speech/tts/engine/voice/english_voice.h"
#include "speech/tts/engine/voice/first_sound.h"

namespace speech::tts {
namespace {

const Sentence& TwentyWords() {
  static const Sentence sentence = TextToSpeak(
      "The quick brown fox saw twelve cats by the river while the old man was sleeping under a "
      "green tree.");
  return sentence;
}

void Pronunciation(benchmark::State& state) {
  MeasureFirstEvent(EnglishVoice(), TwentyWords(), &state, TTS_EVENT_PRONUNCIATIONS_READY);
}
BENCHMARK(Pronunciation)->Name("speak_twenty_words/baseline");

void FirstSound(benchmark::State& state) {
  MeasureFirstEvent(EnglishVoice(), TwentyWords(), &state);
}
BENCHMARK(FirstSound)->Name("speak_twenty_words/first_sound");

void WholeSentence(benchmark::State& state) {
  double seconds = 0;  // of speech
  for (auto _ : state) {
    TtsControllerEvent event;
    EnglishVoice().SyncRun(TwentyWords(), SessionParams(), &event);
    seconds = event.audio().samples().size() / 2 / 16000.0;
  }
  state.counters["speed"] =
      benchmark::Counter(seconds, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(WholeSentence)->Name("speak_twenty_words/whole");

}  // namespace
}  // namespace speech::tts
