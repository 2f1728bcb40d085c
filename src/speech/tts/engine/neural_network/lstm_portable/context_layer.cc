#include "speech/tts/engine/neural_network/lstm_portable/context_layer.h"

#include <algorithm>
#include <cstdint>
#include <numeric>

#include "speech/portable/compat/logging.h"

namespace lstm_portable {

using Eigen::MatrixXf;

ContextLayer::ContextLayer(const LayerSpec& spec, const LayerContext& context)
    : UnweightedLayer(spec, context),
      context_spec_(spec.GetExtension(ContextLayerSpec::ext)),
      delays_(context_spec_.index().begin(), context_spec_.index().end()) {
  if (context_spec_.has_window_size()) {
    delays_.resize(std::clamp(context_spec_.window_size(), 0, kMaxUnits));
    std::iota(delays_.begin(), delays_.end(), 0);
  }
}

int ContextLayer::num_output_units(const std::string& endpoint) const {
  return endpoint == kDefaultOutputEndpoint ? static_cast<int>(delays_.size()) * num_input_units()
                                            : 0;
}

bool ContextLayer::GetParameters(std::vector<Parameter>* /*parameters*/) const {
  SOFT_CHECK(!context_spec_.has_window_size() || context_spec_.index_size() == 0);
  SOFT_CHECK(!delays_.empty());
  SOFT_CHECK(delays_.front() >= 0);
  SOFT_CHECK(std::adjacent_find(delays_.begin(), delays_.end(), std::greater_equal<>()) ==
             delays_.end());
  SOFT_CHECK((delays_.back() + int64_t{1}) * num_input_units() <= kMaxUnits);
  return CheckSource();
}

void ContextLayer::ResetForNewSequence(int steps) {
  UnweightedLayer::ResetForNewSequence(steps);
  inputs_.setZero(num_input_units(), (delays_.back() + bptt_steps_) * batch_size_);
}

void ContextLayer::ForwardPass() {
  const MatrixXf input = SourceOutput();
  inputs_.rightCols(input.cols()) = input;
  y_.resize(num_output_units(kDefaultOutputEndpoint), input.cols());
  for (size_t i = 0; i < delays_.size(); ++i) {
    y_.middleRows(i * input.rows(), input.rows()) =
        inputs_.middleCols(FirstColumn(delays_[i]), input.cols());
  }
}

void ContextLayer::UpdateSequence(int column, bool reset) {
  CHECK(column >= 0 && column < batch_size_) << ": sequence " << column;
  for (int t = 0; t < delays_.back(); ++t) {
    auto input = inputs_.col(t * batch_size_ + column);
    if (reset) {
      input.setZero();
    } else {
      input = inputs_.col((t + bptt_steps_) * batch_size_ + column);
    }
  }
}

// Each input has the errors of all steps that show it, in this pass.
void ContextLayer::BackwardPass() {
  const MatrixXf output_error = TakeError(kDefaultOutputEndpoint);
  MatrixXf error = MatrixXf::Zero(inputs_.rows(), inputs_.cols());
  for (size_t i = 0; i < delays_.size(); ++i) {
    error.middleCols(FirstColumn(delays_[i]), output_error.cols()) +=
        output_error.middleRows(i * error.rows(), error.rows());
  }
  AddSourceError(error.rightCols(output_error.cols()));
}

void ContextLayer::SaveMemoryState(MemoryState* states) const {
  InsertOrDie(states, shared_name() + ".inputs",
              MatrixXf(inputs_.leftCols(delays_.back() * batch_size_)));
}

void ContextLayer::LoadMemoryState(const MemoryState& states) {
  const MatrixXf& state = FindOrDie(states, shared_name() + ".inputs");
  CHECK_EQ(state.rows(), inputs_.rows());
  CHECK_EQ(state.cols(), delays_.back() * batch_size_);
  inputs_.leftCols(state.cols()) = state;
}

}  // namespace lstm_portable
