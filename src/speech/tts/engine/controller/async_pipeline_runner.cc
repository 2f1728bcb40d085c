#include "speech/tts/engine/controller/async_pipeline_runner.h"

#include <sys/resource.h>

#include <chrono>
#include <utility>

#include "speech/ardel3/core/status_codes.h"
#include "speech/portable/compat/logging.h"

namespace speech::tts {
namespace {

class SentenceReaderStream : public ardel::InputStream {
 public:
  explicit SentenceReaderStream(SentenceReader* reader) : reader_(reader) {}

  Res Read(std::shared_ptr<const ardel::Object>* out) override {
    if (reader_ == nullptr) {
      LOG(ERROR) << "No reader associated with the runner!";
      return Res(ardel::STREAM_BROKEN);
    }
    Sentence sentence;
    const int result = reader_->Read(&sentence);
    if (result <= 0) return Res(result == 0 ? ardel::END_OF_STREAM : ardel::STREAM_BROKEN);
    *out = std::make_shared<ardel::MessageObject<Sentence>>(std::move(sentence));
    return Res();
  }

 private:
  SentenceReader* const reader_;
};

class TtsControllerEventOutputStream : public ardel::OutputStream {
 public:
  explicit TtsControllerEventOutputStream(std::vector<TtsControllerCallback*> callbacks)
      : callbacks_(std::move(callbacks)) {}

  Res Write(std::shared_ptr<const ardel::Object> object) override {
    const auto* const event = ardel::MessageOf<TtsControllerEvent>(object);
    if (event == nullptr) return Res();
    for (TtsControllerCallback* const callback : callbacks_) callback->OnEvent(*event);
    return Res();
  }

 private:
  const std::vector<TtsControllerCallback*> callbacks_;
};

// The current time, and the processor time that the process has used so far.
struct ProcessTime {
  static double Seconds(const timeval& time) { return time.tv_sec + 1e-6 * time.tv_usec; }
  ProcessTime() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    user = Seconds(usage.ru_utime);
    system = Seconds(usage.ru_stime);
  }

  const std::chrono::steady_clock::time_point wall = std::chrono::steady_clock::now();
  double user, system;
};

}  // namespace

bool AsyncPipelineRunner::Start(const SessionParams& session_params) {
  if (!initialized()) {
    LOG(ERROR) << "Pipeline runner not initialized!";
    return false;
  }
  auto pipeline = std::make_shared<ardel::Pipeline>();
  const ardel::MutexLock lock(&mutex_);
  if (!Succeeded(LoadPipeline(session_params, pipeline.get())) || !Succeeded(pipeline->Start())) {
    return false;
  }
  pipeline_ = std::move(pipeline);
  return true;
}

bool AsyncPipelineRunner::is_running() const {
  const ardel::MutexLock lock(&mutex_);
  return pipeline_ != nullptr;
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

bool AsyncPipelineRunner::Run(const SessionParams& session_params) {
  const ProcessTime start;
  if (!Start(session_params) || !Wait()) return false;
  const ProcessTime end;
  const std::chrono::duration<double> wall = end.wall - start.wall;
  LOG(INFO) << "execution time wall: " << wall.count() << " sec user: " << end.user - start.user
            << " sec sys: " << end.system - start.system << " sec";
  return true;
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
        kFinalInputStreamName, std::make_shared<TtsControllerEventOutputStream>(callbacks_));
    if (!status.ok()) return status;
  } else {
    VLOG(1) << "No stream named '" << kFinalInputStreamName
            << "' in pipeline, so no controller events will be provided.";
  }
  return pipeline->ConnectInput(std::make_shared<SentenceReaderStream>(reader_),
                                kFirstInputStreamName);
}

}  // namespace speech::tts
