#include "speech/tts/engine/neural_network/lstm_portable/optimizer.h"

#include <limits>

#include "speech/lstm/nn_math.h"
#include "speech/portable/compat/logging.h"

namespace lstm_portable {
namespace {

using Eigen::MatrixXf;

void Limit(MatrixXf* m) {
  *m = m->unaryExpr([](float x) { return nn::Clamp(x, 10); });
}

}  // namespace

void Optimizer::Update(const std::string& name, MatrixXf gradient, const MatrixXf* reference,
                       MatrixXf* weights) {
  const auto check_size = [&](const MatrixXf& m, const char* what) {
    CHECK(m.rows() == weights->rows() && m.cols() == weights->cols())
        << ": the " << what << " of " << name << " has another size";
  };
  check_size(gradient, "gradient");
  if (reference != nullptr) check_size(*reference, "reference");
  const auto state = [&](auto& states, float initial_value) -> MatrixXf& {
    const auto [state, is_new] = states.try_emplace(name);
    if (is_new) state->second.setConstant(gradient.rows(), gradient.cols(), initial_value);
    return state->second;
  };
  if (spec_.gradient_limit() > 0) Limit(&gradient);
  if (spec_.has_adagrad_options()) {
    MatrixXf& sum =
        state(adagrad_accumulators_, spec_.adagrad_options().initial_accumulator_value());
    sum += gradient.cwiseAbs2();
    gradient.array() /= sum.array().sqrt().max(std::numeric_limits<float>::min());  // 0 / 0 is 0
  }
  if (const float rate = spec_.regularizer_options().l2_regularizer_rate(); rate > 0) {
    const float share = rate * learning_rate_;
    *weights *= 1 - share;
    if (reference != nullptr) *weights += share * *reference;
  }
  if (spec_.has_momentum_options()) {
    MatrixXf& step = state(momentum_velocities_, 0);
    step = learning_rate_ * gradient + spec_.momentum_options().momentum() * step;
    *weights -= step;
  } else {
    *weights -= learning_rate_ * gradient;
  }
  if (spec_.weight_limit() > 0) Limit(weights);
}

}  // namespace lstm_portable
