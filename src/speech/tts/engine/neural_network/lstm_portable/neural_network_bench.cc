// A second of speech, 200 frames, as a whole sequence; against the same frame by frame.

#include <benchmark/benchmark.h>

#include "speech/lstm/run_frames.h"
#include "speech/lstm/test_models.h"
#include "speech/tts/engine/neural_network/lstm_portable/run_sequence.h"

namespace {

const Eigen::MatrixXf& Input() {
  static const Eigen::MatrixXf input = Eigen::MatrixXf::Random(nn::ModelSize().inputs, 200);
  return input;
}

void Frames(benchmark::State& state) {
  portable_lstm::LstmNetworkCpu network(1, 1);
  network.Init(nn::RandomModel<lstm::SerializedModel>());
  for (auto _ : state) benchmark::DoNotOptimize(portable_lstm::RunFrames(&network, Input()));
}
BENCHMARK(Frames)->Name("lstm_sequence/baseline");

void Sequence(benchmark::State& state) {
  const auto model = lstm_portable::Model::Load(nn::RandomModel<lstm_portable::SerializedModel>());
  for (auto _ : state) benchmark::DoNotOptimize(lstm_portable::RunSequence(*model, Input()));
}
BENCHMARK(Sequence)->Name("lstm_sequence/network");

}  // namespace
