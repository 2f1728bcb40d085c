#include "speech/tts/engine/neural_network/lstm_portable/sequence_output_layer.h"

#include <algorithm>

#include "nlp/fst/openfst.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_portable/edit_distance.h"

namespace lstm_portable {

using Eigen::MatrixXf;

int SequenceOutputLayer::blank_index() {
  if (blank_index_) return *blank_index_;
  const int64_t key = model_->output_symbol_table().Find("<epsilon>");
  if (key == fst::kNoSymbol) {
    LOG(WARNING) << "You are using CTC layer without <epsilon> in the output symbol table. Will "
                    "revert to the deprecated method of using the the last index to be the CTC "
                    "blank.";
    blank_index_ = num_input_units() - 1;
  } else {
    CHECK(key >= 0 && key < num_input_units()) << ": no unit stands for <epsilon>";
    blank_index_ = static_cast<int>(key);
  }
  return *blank_index_;
}

void SequenceOutputLayer::SetTarget(Oneof target) {
  const MatrixXf labels = ToDense(std::move(target));
  CHECK_EQ(labels.rows(), num_input_units());
  target_labels_.clear();
  for (int c = 0; c < labels.cols(); ++c) {
    for (int r = 0; r < labels.rows(); ++r) {
      if (labels(r, c) == 0) continue;
      CHECK_EQ(labels(r, c), 1) << "Target may only have 1 or 0 as value";
      target_labels_.push_back(r);
    }
  }
  OutputLayer::SetTarget(labels);
}

MatrixXf SequenceOutputLayer::Frames() const {
  const MatrixXf output = ToDense(OutputActivations(kDefaultOutputEndpoint));
  const int delay = std::max(0, model_->architecture_spec().output_delay());
  return output.rightCols(std::max<Eigen::Index>(0, output.cols() - delay));
}

void SequenceOutputLayer::BackwardPass() {
  CHECK_EQ(batch_size_, 1) << "Batch training is not supported";
  MatrixXf errors = MatrixXf::Zero(num_input_units(), unclocked_bptt_steps_);
  if (has_output_gradients()) {
    errors = LossErrors();
  } else {
    const MatrixXf frames = Frames();
    MatrixXf posteriors;
    if (Align(frames, &posteriors)) errors.rightCols(frames.cols()) = frames - posteriors;
  }
  SetInputError(ToOwnColumns(output_spec_.loss_multiplier() * errors));
}

std::pair<int, int> SequenceOutputLayer::NumLabelErrors() {
  const std::vector<int> expected = ExpectedLabels();
  return {EditDistance(expected, Decode(Frames())), static_cast<int>(expected.size())};
}

std::vector<std::pair<int, bool>> SequenceOutputLayer::GetTargetsHits() {
  const std::vector<int> expected = ExpectedLabels(), output = Decode(Frames());
  std::vector<std::pair<int, bool>> hits;
  for (size_t i = 0; i < expected.size(); ++i) {
    hits.emplace_back(expected[i], i < output.size() && output[i] == expected[i]);
  }
  return hits;
}

}  // namespace lstm_portable
