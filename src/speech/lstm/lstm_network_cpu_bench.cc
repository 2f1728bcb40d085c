// The time to run a frame through two LSTM layers and an output layer, compared with the bare
// matrix-vector products; and the time to build the network, compared with copying its model.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <vector>

#include "speech/lstm/layer_weights.h"
#include "speech/lstm/lstm_network_cpu.h"
#include "speech/lstm/matrix.h"
#include "speech/lstm/testing/test_models.h"

namespace {

using portable_lstm::LstmNetworkCpu;
using portable_lstm::Matrix;

void Products(benchmark::State& state) {
  const auto model = nn::RandomModel<lstm::SerializedModel>();
  std::vector<Matrix> matrices;
  for (const lstm::WeightMatrix& stored : model.parameters().weight_matrix()) {
    if (stored.column_vector_size() > 1) {
      matrices.push_back(portable_lstm::CopyWeightMatrix(stored));
    }
  }
  const Matrix vector(4096, 1);
  Matrix result(4096, 1);
  for (auto _ : state) {
    for (const Matrix& matrix : matrices) {
      matrix.AddProduct(vector.column(0), {0, matrix.rows()}, result.column(0));
    }
    benchmark::ClobberMemory();
  }
}
BENCHMARK(Products)->Name("lstm_frame/baseline");

void Frame(benchmark::State& state) {
  LstmNetworkCpu network(1, 1);
  network.Init(nn::RandomModel<lstm::SerializedModel>());
  for (auto _ : state) {
    std::fill_n(network.GetInputBuffer(0), network.GetInputCount(), 0.5f);
    network.Compute();
    benchmark::DoNotOptimize(network.GetOutputBuffer(0));
  }
  // Time per second of speech, which has 200 frames.
  state.counters["real_time_factor"] = benchmark::Counter(
      1.0 / 200, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(Frame)->Name("lstm_frame/network");

void CopyModel(benchmark::State& state) {
  const auto model = nn::RandomModel<lstm::SerializedModel>();
  for (auto _ : state) benchmark::DoNotOptimize(lstm::SerializedModel(model));
}
BENCHMARK(CopyModel)->Name("lstm_init/baseline");

void Init(benchmark::State& state) {
  const auto model = nn::RandomModel<lstm::SerializedModel>();
  for (auto _ : state) {
    LstmNetworkCpu network(1, 1);
    network.Init(model);
  }
}
BENCHMARK(Init)->Name("lstm_init/network");

}  // namespace
