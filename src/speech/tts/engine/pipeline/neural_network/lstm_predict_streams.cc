// The stages that predict the durations of an utterance's units, and then its acoustic frames.

#include "base/status.h"
#include "speech/ardel3/core/object_registry.h"
#include "speech/ardel3/resource/resource_manager.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/lstm_predict_durations.h"
#include "speech/tts/engine/neural_network/lstm_predict_speech_params.h"
#include "speech/tts/engine/pipeline/core/utterance_updating_stream.h"

namespace speech::tts {
namespace {

class LstmPredictDurationsStream : public UtteranceUpdatingStream {
  Res InitFromResources(const ResourceReferenceParams& refs) override {
    return resource_manager()->Get(refs.lstm_dur_model_ref(), &predictor_);
  }
  bool ModifyUtterance(Utterance* utterance) const override {
    if (predictor_->Run(utterance)) return true;
    LOG(ERROR) << "Failed to predict durations by LSTM";
    return false;
  }

  const LstmPredictDurations* predictor_ = nullptr;
};
REGISTER_CLASS(LstmPredictDurationsStream);

class LstmPredictSpeechParamsStream : public UtteranceUpdatingStream {
  Res InitFromResources(const ResourceReferenceParams& refs) override {
    return resource_manager()->Get(refs.lstm_speech_model_ref(), &predictor_);
  }
  bool ModifyUtterance(Utterance* utterance) const override {
    if (predictor_->Run(utterance)) return true;
    LOG(ERROR) << "Failed to predict speech parameters by LSTM";
    return false;
  }

  const LstmPredictSpeechParams* predictor_ = nullptr;
};
REGISTER_CLASS(LstmPredictSpeechParamsStream);

}  // namespace
}  // namespace speech::tts
