#include "speech/tts/engine/neural_network/lstm_portable/lstm_layer.h"

#include <algorithm>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_portable/activation.h"
#include "speech/tts/engine/neural_network/lstm_portable/matrix_product.h"

namespace lstm_portable {
namespace {

using Eigen::MatrixXf;

// The blocks of x.
constexpr int kOutputGate = 0, kCellInput = 1, kForgetGate = 2, kInputGate = 3;

}  // namespace

struct LSTMLayer::Weights {
  const MatrixXf &w_mh, &w_lc, &w_fc, &w_oc;
  const MatrixXf* w_ph;  // null without a projection
};

LSTMLayer::LSTMLayer(const LayerSpec& spec, const Model* model,
                     const std::vector<bool>* zero_input_columns)
    : Layer(spec, model, zero_input_columns),
      lstm_spec_(spec.GetExtension(LSTMLayerSpec::ext)),
      num_cells_(spec.num_units()),
      num_recurrent_units_(std::max(0, lstm_spec_.num_recurrent_units())),
      feedback_(has_projection() ? projections_ : cell_outputs_) {}

int LSTMLayer::num_output_units(const std::string& endpoint) const {
  if (endpoint == "recurrent") return num_recurrent_units_;
  const bool has_cells =
      endpoint == kDefaultOutputEndpoint || endpoint == "state" || endpoint == "state_activation";
  return has_cells ? num_cells_ : 0;
}

bool LSTMLayer::GetParameters(std::vector<Parameter>* parameters) const {
  for (const ActivationType type :
       {lstm_spec_.gate_activation(), lstm_spec_.cell_input_activation(),
        lstm_spec_.cell_output_activation(), lstm_spec_.projection_activation()}) {
    if (!IsKnownActivation(type)) return false;
  }
  if (!GetWeights(parameters)) return false;

  Parameter w_mh = NewParameter(param_name("w_mh"), 4 * num_cells_,
                                has_projection() ? num_recurrent_units_ : num_cells_);
  if (spec_.has_weights_spec() || lstm_spec_.has_output_gate_weights_spec()) {
    const auto choose = [this](bool is_set, const RandomMatrixSpec& own) {
      return is_set ? own : spec_.weights_spec();
    };
    const LSTMLayerSpec& spec = lstm_spec_;
    w_mh.initial_values = {
        choose(spec.has_output_gate_weights_spec(), spec.output_gate_weights_spec()),
        choose(spec.has_input_weights_spec(), spec.input_weights_spec()),
        choose(spec.has_forget_gate_weights_spec(), spec.forget_gate_weights_spec()),
        choose(spec.has_input_gate_weights_spec(), spec.input_gate_weights_spec())};
  }
  parameters->push_back(w_mh);
  if (has_projection()) {
    Parameter w_ph = NewParameter(param_name("w_ph"), num_recurrent_units_, num_cells_);
    if (lstm_spec_.has_recurrent_weights_spec()) {
      w_ph.initial_values = {lstm_spec_.recurrent_weights_spec()};
    }
    parameters->push_back(w_ph);
  }
  for (const char* peephole : {"w_lc", "w_oc", "w_fc"}) {
    parameters->push_back(NewParameter(param_name(peephole), num_cells_, 1));
  }
  return true;
}

void LSTMLayer::ResetForNewSequence(int steps) {
  Layer::ResetForNewSequence(steps);
  for (StepMatrix* values : {&cell_states_, &cell_state_activations_, &cell_outputs_}) {
    values->Reset(num_cells_, batch_size_, bptt_steps_);
  }
  projections_.Reset(num_recurrent_units_, batch_size_, bptt_steps_);
}

void LSTMLayer::ForwardPass() {
  gates_ = CalculateInput();
  const Weights weights = {param("w_mh"), param("w_lc"), param("w_fc"), param("w_oc"),
                           has_projection() ? &param("w_ph") : nullptr};
  for (int t = 1; t <= bptt_steps_; ++t) {
    if (spec_.constant_activation() && t > 1 && IsZeroInput(t - 1)) {
      RepeatStep(t);
    } else {
      ComputeStep(t, weights);
    }
  }
}

void LSTMLayer::ComputeStep(int t, const Weights& weights) {
  auto x = gates_.middleCols((t - 1) * batch_size_, batch_size_);
  const auto block = [&](int index) { return x.middleRows(index * num_cells_, num_cells_); };
  auto input_gate = block(kInputGate), forget_gate = block(kForgetGate),
       cell_input = block(kCellInput), output_gate = block(kOutputGate);
  const auto previous_cells = cell_states_.step(t - 1);
  auto cells = cell_states_.step(t), cell_activations = cell_state_activations_.step(t),
       outputs = cell_outputs_.step(t), projections = projections_.step(t);

  AddProduct(weights.w_mh, feedback_.step(t - 1), x);
  input_gate += weights.w_lc.col(0).asDiagonal() * previous_cells;
  Activate(lstm_spec_.gate_activation(), input_gate);
  forget_gate += weights.w_fc.col(0).asDiagonal() * previous_cells;
  Activate(lstm_spec_.gate_activation(), forget_gate);
  Activate(lstm_spec_.cell_input_activation(), cell_input);
  cells = (input_gate.cwiseProduct(cell_input) + forget_gate.cwiseProduct(previous_cells))
              .cwiseMax(-lstm_spec_.cell_limit())
              .cwiseMin(lstm_spec_.cell_limit());

  output_gate += weights.w_oc.col(0).asDiagonal() * cells;
  Activate(lstm_spec_.gate_activation(), output_gate);
  cell_activations = cells;
  Activate(lstm_spec_.cell_output_activation(), cell_activations);
  outputs = output_gate.cwiseProduct(cell_activations);

  if (weights.w_ph != nullptr) {
    projections.setZero();
    AddProduct(*weights.w_ph, outputs, projections);
    Activate(lstm_spec_.projection_activation(), projections);
  }
}

void LSTMLayer::RepeatStep(int t) {
  gates_.middleCols((t - 1) * batch_size_, batch_size_) =
      gates_.middleCols((t - 2) * batch_size_, batch_size_);
  for (StepMatrix* values :
       {&cell_states_, &cell_state_activations_, &cell_outputs_, &projections_}) {
    values->step(t) = values->step(t - 1);
  }
}

void LSTMLayer::UpdateSequence(int column, bool reset) {
  cell_states_.UpdateSequence(column, reset);
  feedback_.UpdateSequence(column, reset);
}

Oneof LSTMLayer::OutputActivations(const std::string& endpoint) const {
  const auto gate = [this](int index) {
    return ToNetworkColumns(gates_.middleRows(index * num_cells_, num_cells_));
  };
  if (endpoint == "input_gate") return gate(kInputGate);
  if (endpoint == "forget_gate") return gate(kForgetGate);
  if (endpoint == "output_gate") return gate(kOutputGate);
  if (endpoint == "state") return ToNetworkColumns(cell_states_.pass());
  if (endpoint == "state_activation") return ToNetworkColumns(cell_state_activations_.pass());
  if (endpoint == "recurrent") return ToNetworkColumns(projections_.pass());
  CHECK(endpoint == kDefaultOutputEndpoint) << "Unknown endpoint: " << endpoint;
  return ToNetworkColumns(cell_outputs_.pass());
}

void LSTMLayer::SaveMemoryState(MemoryState* states) const {
  InsertOrDie(states, shared_name() + (has_projection() ? ".b_p" : ".cell_outputs"),
              MatrixXf(feedback_.step(0)));
  InsertOrDie(states, shared_name() + ".sc", MatrixXf(cell_states_.step(0)));
}

void LSTMLayer::LoadMemoryState(const MemoryState& states) {
  feedback_.step(0) =
      FindOrDie(states, shared_name() + (has_projection() ? ".b_p" : ".cell_outputs"));
  cell_states_.step(0) = FindOrDie(states, shared_name() + ".sc");
}

}  // namespace lstm_portable
