#include "speech/tts/engine/controller/async_pipeline_runner.h"

#include <utility>

#include "speech/ardel3/core/status_codes.h"
#include "speech/portable/compat/logging.h"

namespace speech::tts {
namespace {

class TtsControllerEventOutputStream : public ardel::OutputStream {
 public:
  explicit TtsControllerEventOutputStream(TtsControllerCallback* callback) : callback_(callback) {}

  Res Write(std::shared_ptr<const ardel::Object> object) override {
    const auto* const event = ardel::MessageOf<TtsControllerEvent>(object);
    if (event != nullptr) callback_->OnEvent(*event);
    return Res();
  }

 private:
  TtsControllerCallback* const callback_;
};

}  // namespace

bool AsyncPipelineRunner::Start(const SessionParams& session_params,
                                std::shared_ptr<ardel::InputStream> sentences,
                                TtsControllerCallback* callback) {
  if (!initialized()) {
    LOG(ERROR) << "Pipeline runner not initialized!";
    return false;
  }
  sentences_ = std::move(sentences);
  callback_ = callback;
  auto pipeline = std::make_shared<ardel::Pipeline>();
  const ardel::MutexLock lock(&mutex_);
  if (!Succeeded(LoadPipeline(session_params, pipeline.get())) || !Succeeded(pipeline->Start())) {
    return false;
  }
  pipeline_ = std::move(pipeline);
  return true;
}

bool AsyncPipelineRunner::Wait() {
  std::shared_ptr<ardel::Pipeline> pipeline;
  {
    const ardel::MutexLock lock(&mutex_);
    pipeline = pipeline_;
  }
  if (pipeline == nullptr) return false;
  const Res status = pipeline->Wait();  // without the lock, for Cancel
  const ardel::MutexLock lock(&mutex_);
  pipeline_ = nullptr;
  return status.code() == ardel::STREAM_CANCELED || Succeeded(status);
}

void AsyncPipelineRunner::Cancel() {
  const ardel::MutexLock lock(&mutex_);
  if (pipeline_ == nullptr) return;
  VLOG(1) << "Pipeline canceled";
  const Res status = pipeline_->Cancel();
  if (!status.ok()) LOG(ERROR) << "Error during Cancel: " << status;
}

Res AsyncPipelineRunner::ExtendPipeline(ardel::Pipeline* pipeline) const {
  if (pipeline->HasInputStream(kFinalInputStreamName)) {
    const Res status = pipeline->ConnectOutput(
        kFinalInputStreamName, std::make_shared<TtsControllerEventOutputStream>(callback_));
    if (!status.ok()) return status;
  } else {
    VLOG(1) << "No stream named '" << kFinalInputStreamName
            << "' in pipeline, so no controller events will be provided.";
  }
  return pipeline->ConnectInput(sentences_, kFirstInputStreamName);
}

}  // namespace speech::tts
