// GrmStream: a stage that runs an algorithm which is a resource, shared by all requests.
//
//   using VerbalizeGrmStream =
//       GrmStream<VerbalizeGrm, &ResourceReferenceParams::verbalize_grm_algo_ref>;
//   REGISTER_CLASS(VerbalizeGrmStream);

#ifndef SPEECH_TTS_ENGINE_PIPELINE_TEXTNORM_GRM_STREAM_H_
#define SPEECH_TTS_ENGINE_PIPELINE_TEXTNORM_GRM_STREAM_H_

#include <string>

#include "speech/ardel3/resource/resource_manager.h"
#include "speech/tts/engine/pipeline/core/utterance_updating_stream.h"

namespace speech::tts {

// `algo_ref` is the field that names the resource.
template <typename Algorithm, const std::string& (ResourceReferenceParams::*algo_ref)() const>
class GrmStream : public UtteranceUpdatingStream {
  Res InitFromResources(const ResourceReferenceParams& refs) override {
    return resource_manager()->Get((refs.*algo_ref)(), &algorithm_);
  }
  bool ModifyUtterance(Utterance* utterance) const override {
    return algorithm_->Run(utterance, session_params().generate_diagnostics());
  }

  const Algorithm* algorithm_ = nullptr;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PIPELINE_TEXTNORM_GRM_STREAM_H_
