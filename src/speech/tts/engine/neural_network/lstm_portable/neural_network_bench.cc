// One second of speech: 200 frames through a network of realistic size.

#include <benchmark/benchmark.h>

#include <vector>

#include "speech/lstm/nn_math.h"
#include "speech/lstm/test_models.h"
#include "speech/tts/engine/neural_network/lstm_portable/run_sequence.h"

namespace lstm_portable {
namespace {

using Eigen::MatrixXf;

constexpr int kFrames = 200;

void RunNetwork(benchmark::State& state) {
  const auto model = Model::Load(nn::RandomModel<SerializedModel>());
  const MatrixXf input = MatrixXf::Random(nn::ModelSize().inputs, kFrames);
  for (auto _ : state) benchmark::DoNotOptimize(RunSequence(*model, input));
}
BENCHMARK(RunNetwork)->Name("sequence/engine");

// Only the products, one frame after the other.
void MultiplyWeights(benchmark::State& state) {
  const auto model = nn::RandomModel<SerializedModel>();
  std::vector<MatrixXf> weights;
  for (const WeightMatrix& matrix : model.parameters().weight_matrix()) {
    const int rows = matrix.column_vector(0).value_size(), columns = matrix.column_vector_size();
    if (columns > 1) weights.push_back(MatrixXf::Random(rows, columns));
  }
  const Eigen::VectorXf vector = Eigen::VectorXf::Random(nn::ModelSize().inputs);
  Eigen::VectorXf result(4 * nn::ModelSize().cells);
  for (auto _ : state) {
    for (int t = 0; t < kFrames; ++t) {
      for (const MatrixXf& matrix : weights) {
        nn::AddProduct(matrix.data(), matrix.rows(), matrix.rows(), matrix.cols(), vector.data(),
                       result.data());
      }
      benchmark::DoNotOptimize(result.data());
    }
  }
}
BENCHMARK(MultiplyWeights)->Name("sequence/baseline");

}  // namespace
}  // namespace lstm_portable
