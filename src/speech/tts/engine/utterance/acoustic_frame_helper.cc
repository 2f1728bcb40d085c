#include "speech/tts/engine/utterance/acoustic_frame_helper.h"

#include "speech/portable/compat/logging.h"

namespace speech::tts {
namespace {

void CheckOutput(const Utterance* utterance, int output_index) {
  if (utterance == nullptr) LOG(FATAL) << "utterance is NULL.";
  if (output_index < 0 || output_index >= utterance->parametric_synthesis_data().output_size()) {
    LOG(FATAL) << "output_index " << output_index << " out of range.";
  }
}

}  // namespace

AcousticFrameHelper::AcousticFrameHelper(Utterance* utterance, int output_index) {
  CheckOutput(utterance, output_index);
  mutable_frames_ =
      utterance->mutable_parametric_synthesis_data()->mutable_output(output_index)->mutable_frame();
  frames_ = mutable_frames_;
}

AcousticFrameHelper::AcousticFrameHelper(const Utterance& utterance, int output_index) {
  CheckOutput(&utterance, output_index);
  mutable_frames_ = nullptr;
  frames_ = &utterance.parametric_synthesis_data().output(output_index).frame();
}

AcousticFrameHelper::Frame* AcousticFrameHelper::AppendWithoutLinks() {
  Frame* frame = mutable_frames_->Add();
  frame->mutable_links()->set_own_index(Size() - 1);
  return frame;
}

AcousticFrameHelper::Frame* AcousticFrameHelper::AppendWithLinks(int parent) {
  Frame* frame = AppendWithoutLinks();
  frame->mutable_links()->set_parent(parent);
  return frame;
}

void AcousticFrameHelper::AppendWithoutLinks(int n) {
  Reserve(Size() + n);
  for (int i = 0; i < n; ++i) AppendWithoutLinks();
}

}  // namespace speech::tts
