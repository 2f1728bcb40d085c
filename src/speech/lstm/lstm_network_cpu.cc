#include "speech/lstm/lstm_network_cpu.h"

#include <algorithm>

#include "speech/portable/compat/logging.h"

namespace portable_lstm {

LstmNetworkCpu::LstmNetworkCpu(int max_batch_size, int num_threads)
    : max_batch_size_(max_batch_size), computation_(num_threads) {
  CHECK_LT(0, max_batch_size);
  slots_.reserve(max_batch_size);
}

void LstmNetworkCpu::Init(const lstm::SerializedModel& model) {
  LstmNetworkData data;
  CHECK(data.Init(model));
  input_count_ = data.GetInputCount();
  output_count_ = data.GetOutputCount();
  for (const std::unique_ptr<LayerData>& layer : data.layers()) {
    layers_.push_back(layer->CreateCpuLayer(max_batch_size_));
    if (layer != data.layers().back())
      LOG(INFO) << "Created layer " << layer->GetSpec().name() << ".";
  }
  input_.resize(static_cast<size_t>(max_batch_size_) * input_count_);
}

float* LstmNetworkCpu::GetInputBuffer(int index) {
  CHECK(!layers_.empty());
  CHECK_LE(0, index);
  CHECK_GT(max_batch_size_, index);
  if (std::find(slots_.begin(), slots_.end(), index) == slots_.end()) slots_.push_back(index);
  return &input_[static_cast<size_t>(index) * input_count_];
}

const float* LstmNetworkCpu::GetOutputBuffer(int index) const {
  CHECK(!layers_.empty());
  CHECK_LE(0, index);
  CHECK_GT(max_batch_size_, index);
  return layers_.back()->GetOutputBuffer() + static_cast<size_t>(index) * output_count_;
}

bool LstmNetworkCpu::Compute() {
  const float* input = input_.data();
  for (const std::unique_ptr<CpuLayerInterface>& layer : layers_) {
    for (int step = 0; step < layer->GetStepCount(); ++step) {
      computation_.ComputeStep(step, layer.get(), slots_, input);
    }
    input = layer->GetOutputBuffer();
  }
  return true;
}

bool LstmNetworkCpu::IsStateful() const {
  return std::any_of(layers_.begin(), layers_.end(),
                     [](const auto& layer) { return layer->IsStateful(); });
}

void LstmNetworkCpu::ClearState() {
  for (int index = 0; index < max_batch_size_; ++index) ClearState(index);
}

void LstmNetworkCpu::ClearState(int index) {
  CHECK_LE(0, index);
  CHECK_GT(max_batch_size_, index);
  for (const std::unique_ptr<CpuLayerInterface>& layer : layers_) layer->ClearState(index);
}

}  // namespace portable_lstm
