#include "speech/tts/engine/neural_network/lstm_portable/recurrent_layer.h"

#include <type_traits>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_portable/activation.h"
#include "speech/tts/engine/neural_network/lstm_portable/matrix_product.h"

namespace lstm_portable {
namespace {

using Eigen::MatrixXf;

template <typename Kind>
constexpr bool kIsOutput = std::is_same_v<Kind, OutputLayer>;

}  // namespace

template <typename Kind>
bool Recurrent<Kind>::GetParameters(std::vector<Layer::Parameter>* parameters) const {
  if constexpr (kIsOutput<Kind>) {
    const LossFunctionType loss = this->output_spec_.loss_function();
    SOFT_CHECK((this->spec_.activation() == ACTIVATION_LINEAR && loss == LOSS_SQUARED_ERROR) ||
               (this->spec_.activation() == ACTIVATION_SOFTMAX && loss == LOSS_CROSS_ENTROPY));
  }
  if (!Kind::GetParameters(parameters)) return false;
  const int units = this->num_input_units();
  parameters->push_back(this->NewParameter(this->param_name("w_hh"), units, units));
  return true;
}

template <typename Kind>
void Recurrent<Kind>::ResetForNewSequence(int steps) {
  Kind::ResetForNewSequence(steps);
  hidden_states_.Reset(this->num_input_units(), this->batch_size_, this->bptt_steps_);
}

template <typename Kind>
void Recurrent<Kind>::ForwardPass() {
  hidden_states_.pass() = this->CalculateInput();
  const MatrixXf& w_hh = this->param("w_hh");
  for (int t = 1; t <= this->bptt_steps_; ++t) {
    auto y = hidden_states_.step(t);
    if (this->IsHeld(t)) {
      y = hidden_states_.step(t - 1);
    } else {
      AddProduct(w_hh, hidden_states_.step(t - 1), y);
      Activate(this->spec_.activation(), y);
    }
  }
  this->y_ = hidden_states_.pass();
}

template <typename Kind>
void Recurrent<Kind>::UpdateSequence(int column, bool reset) {
  hidden_states_.UpdateSequence(column, reset);
}

template <typename Kind>
void Recurrent<Kind>::SetDenseOutput(const std::string& endpoint, const MatrixXf& values) {
  Kind::SetDenseOutput(endpoint, values);
  if constexpr (!kIsOutput<Kind>) hidden_states_.SetPass(values);
}

// The target's errors are those of the activation's input. All others are those of its output.
template <typename Kind>
void Recurrent<Kind>::BackwardPass() {
  MatrixXf output_errors = this->TakeError(Layer::kDefaultOutputEndpoint);
  const MatrixXf through_feedback = this->param("w_hh").transpose();
  const auto step = [this](MatrixXf& errors, int t) {
    return errors.middleCols((t - 1) * this->batch_size_, this->batch_size_);
  };
  if constexpr (kIsOutput<Kind>) {
    errors_ = this->ToOwnColumns(this->LossErrors());
  } else {
    errors_.setZero(output_errors.rows(), output_errors.cols());
  }
  for (int t = this->bptt_steps_; t > 0; --t) {
    auto y_errors = step(output_errors, t);
    Gradient(this->spec_.activation(), hidden_states_.step(t), y_errors);
    step(errors_, t) += y_errors;
    if (t > 1) AddProduct(through_feedback, step(errors_, t), step(output_errors, t - 1));
  }
  this->SetInputError(errors_);
}

template <typename Kind>
void Recurrent<Kind>::UpdateWeights(const Layer::WeightUpdate& update) const {
  if (!this->spec_.constant_weights()) {
    update(this->param_name("w_hh"), this->spec_.learning_rate_multiplier() *
                                         Product(errors_, hidden_states_.previous().transpose()));
  }
  Kind::UpdateWeights(update);
}

template <typename Kind>
void Recurrent<Kind>::SaveMemoryState(Layer::MemoryState* states) const {
  InsertOrDie(states, this->shared_name() + ".h", MatrixXf(hidden_states_.step(0)));
}

template <typename Kind>
void Recurrent<Kind>::LoadMemoryState(const Layer::MemoryState& states) {
  hidden_states_.SetState(FindOrDie(states, this->shared_name() + ".h"));
}

template class Recurrent<Layer>;
template class Recurrent<OutputLayer>;

}  // namespace lstm_portable
