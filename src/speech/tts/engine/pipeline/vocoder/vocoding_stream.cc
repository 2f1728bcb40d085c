#include "speech/tts/engine/pipeline/vocoder/vocoding_stream.h"

#include <algorithm>
#include <utility>

#include "speech/ardel3/core/object_registry.h"
#include "speech/ardel3/resource/resource_manager.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/controller/api/session_params.pb.h"
#include "speech/tts/engine/controller/timestamp.h"
#include "speech/tts/engine/pipeline/core/status_codes.h"
#include "speech/tts/engine/pipeline/resources/resource_reference_params.pb.h"
#include "speech/tts/engine/utterance/audio_buffer_helper.h"

namespace speech::tts {

REGISTER_CLASS(VocodingStream);

Res VocodingStream::Init(const ardel::Params& params) {
  if (!params.HasExtension(ResourceReferenceParams::id)) {
    return Res(TTS_RUNTIME_ERROR, "This stream expects resource reference params!");
  }
  const SessionParams& session = params.GetExtension(SessionParams::id);
  VLOG(2) << "Session params: " << session.DebugString();
  VLOG(2) << "VocodingStream::Init: params: " << params.DebugString();
  session_id_ = session.session_id();
  buffered_mode_ = session.buffered_mode();
  if (buffered_mode_ && session.audio_buffer_size() <= 0) {
    return Res(TTS_RUNTIME_ERROR, "The audio buffer has no size");
  }
  audio_buffer_size_ = session.audio_buffer_size();
  const Res status = resource_manager()->Get(
      params.GetExtension(ResourceReferenceParams::id).vocoding_ref(), &data_);
  return status.ok() ? InitVocoding() : status;
}

Res VocodingStream::InitVocoding() {
  if (vocoding_.Initialize(data_)) return Res();
  return Res(TTS_RUNTIME_ERROR, "Failed to initialize the vocoder");
}

Res VocodingStream::Read(std::shared_ptr<const ardel::Object>* out) {
  TtsControllerEvent event;
  event.mutable_output()->set_id(session_id_);
  const Res status = utterance_ == nullptr ? Start(&event) : Continue(&event);
  if (!status.ok()) return status;
  UpdateEventTimestamp(&event);
  *out = std::make_shared<ardel::MessageObject<TtsControllerEvent>>(std::move(event));
  return Res();
}

Res VocodingStream::Start(TtsControllerEvent* event) {
  std::shared_ptr<const ardel::Object> input;
  Res status = ReadSource(&input);
  if (status.ok()) status = InitVocoding();
  if (!status.ok()) return status;
  const Utterance* const utterance = ardel::MessageOf<Utterance>(input);
  if (utterance == nullptr) return Res(TTS_RUNTIME_ERROR, "Failed to synthesize waveform!");
  if (buffered_mode_) {
    utterance_ = std::make_unique<Utterance>(*utterance);
    frame_index_ = 0;
    event->set_event_type(TTS_EVENT_PRONUNCIATIONS_READY);
    return Res();
  }
  *event->mutable_output() = *utterance;
  if (!Run(&vocoding_, event->mutable_output())) {
    LOG(ERROR) << "Failed to run algorithm.";
    return Res(TTS_RUNTIME_ERROR, "Failed to synthesize waveform!");
  }
  *event->mutable_audio() = event->output().audio();
  event->set_event_type(TTS_EVENT_AUDIO_FINISHED);
  return Res();
}

Res VocodingStream::Continue(TtsControllerEvent* event) {
  if (samples_.empty() && !FillBuffer(&vocoding_, utterance_.get(), &samples_)) {
    return Res(TTS_RUNTIME_ERROR, "Failed to fill buffer!");
  }
  if (samples_.empty()) utterance_.reset();
  event->set_event_type(utterance_ == nullptr ? TTS_EVENT_AUDIO_FINISHED
                                              : TTS_EVENT_AUDIO_BUFFER_READY);
  const size_t count = std::min(samples_.size(), audio_buffer_size_);
  SetAudioBuffer(samples_.data(), count, vocoding_.sample_rate(), event->mutable_audio());
  samples_.erase(samples_.begin(), samples_.begin() + count);
  return Res();
}

bool VocodingStream::Run(Vocoding* vocoding, Utterance* utterance) {
  return vocoding->Run(utterance);
}

bool VocodingStream::FillBuffer(Vocoding* vocoding, Utterance* utterance,
                                std::vector<int16_t>* samples) {
  SOFT_CHECK_CMP(utterance->parametric_synthesis_data().output_size(), 0, >);
  const auto& frames = utterance->parametric_synthesis_data().output(0).frame();
  while (samples->empty() && frame_index_ < frames.size()) {
    const auto& frame = frames.Get(frame_index_++);
    if (!vocoding->RunOneFrame(*utterance, frame.vocoder_param(), frame.links().parent(),
                               samples)) {
      return false;
    }
  }
  return true;
}

}  // namespace speech::tts
