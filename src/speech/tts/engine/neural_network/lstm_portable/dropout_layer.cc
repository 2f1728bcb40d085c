#include "speech/tts/engine/neural_network/lstm_portable/dropout_layer.h"

#include <algorithm>

#include "speech/portable/compat/logging.h"

namespace lstm_portable {

bool DropoutLayer::GetParameters(std::vector<Parameter>* /*parameters*/) const {
  SOFT_CHECK(spec_.activation() == ACTIVATION_LINEAR);
  SOFT_CHECK(probability_ >= 0 && probability_ < 1);
  return CheckSource();
}

void DropoutLayer::ForwardPass() {
  y_ = SourceOutput();
  if (numbers_ == nullptr) return;
  mask_.resize(y_.rows(), y_.cols());
  std::generate_n(mask_.data(), mask_.size(),
                  [this] { return numbers_->Uniform() + 1 - 2 * probability_ > 0 ? 1.0f : 0.0f; });
  y_ = y_.cwiseProduct(mask_) / (1 - probability_);
}

void DropoutLayer::BackwardPass() {
  const Eigen::MatrixXf error = TakeError(kDefaultOutputEndpoint);
  AddSourceError(numbers_ == nullptr ? error : error.cwiseProduct(mask_));
}

}  // namespace lstm_portable
