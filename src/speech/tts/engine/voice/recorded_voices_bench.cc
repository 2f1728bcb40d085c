// How soon voices made of recordings begin to speak a sentence of 60 units, beside its
// pronunciation alone.

#include <benchmark/benchmark.h>

#include <string>

#include "speech/ardel3/core/proto_utils.h"
#include "speech/tts/engine/voice/english_voice.h"
#include "speech/tts/engine/voice/first_sound.h"

namespace speech::tts {
namespace {

const Sentence& SixtyUnits() {
  static const Sentence sentence =
      TextToSpeak("the quick brown fox saw 12 cats by the river, speak now or say nothing at all");
  return sentence;
}

ardel::PipelineDef ReadDefinition(const std::string& voice) {
  ardel::PipelineDef definition;
  const std::string path = std::string(RECORDED_VOICES_FOLDER "/") + voice + ".txt";
  ardel::ReadProtoFromTextFile(path, &definition);
  return definition;
}

void Pronunciation(benchmark::State& state) {
  EnglishVoice();  // keeps the log quiet
  ardel::PipelineDef definition = ReadDefinition("units");
  // The stage before the last one hands out what there is to speak.
  definition.mutable_stream()->RemoveLast();
  definition.mutable_connect()->RemoveLast();
  definition.mutable_stream()->rbegin()->set_name("controller_events");
  definition.mutable_connect()->rbegin()->set_to("controller_events");
  TtsController controller;
  controller.Init(definition, RECORDED_VOICES_FOLDER);
  MeasureFirstEvent(controller, SixtyUnits(), &state, TTS_EVENT_PRONUNCIATIONS_READY);
}
BENCHMARK(Pronunciation)->Name("first_sound/baseline");

void FirstSound(benchmark::State& state, const std::string& name) {
  TtsController voice;
  voice.Init(ReadDefinition(name), RECORDED_VOICES_FOLDER);
  MeasureFirstEvent(voice, SixtyUnits(), &state);
}
BENCHMARK_CAPTURE(FirstSound, hmm, "hmm")->Name("first_sound/hmm");
BENCHMARK_CAPTURE(FirstSound, units, "units")->Name("first_sound/units");
BENCHMARK_CAPTURE(FirstSound, hybrid, "hybrid")->Name("first_sound/hybrid");

}  // namespace
}  // namespace speech::tts
