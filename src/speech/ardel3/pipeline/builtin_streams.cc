#include "speech/ardel3/pipeline/builtin_streams.h"

#include <utility>

#include "speech/ardel3/core/object_registry.h"
#include "speech/ardel3/core/status_codes.h"
#include "speech/portable/compat/logging.h"

namespace ardel {

REGISTER_CLASS(CopyStream);
REGISTER_CLASS(DataQueueStream);
REGISTER_CLASS(VectorOutputStream);

Res CopyStream::Read(std::shared_ptr<const Object>* out) {
  if (input_ != nullptr) return input_->Read(out);
  LOG(ERROR) << "CopyStream '" << name() << "' not connected";
  return Res(INITIALIZATION_ERROR);
}

Res CopyStream::Connect(std::shared_ptr<InputStream> input) {
  input_ = std::move(input);
  return Res();
}

bool DataQueueStream::AddData(std::shared_ptr<const Object> object) {
  const MutexLock lock(&mutex_);
  if (end_of_stream_) {
    LOG(ERROR) << "Cannot add data after end of stream declared.";
    return false;
  }
  queue_.push_back(std::move(object));
  condition_.Signal();
  return true;
}

Res DataQueueStream::Close() {
  const MutexLock lock(&mutex_);
  end_of_stream_ = true;
  condition_.Broadcast();
  return Res();
}

Res DataQueueStream::Read(std::shared_ptr<const Object>* out) {
  const MutexLock lock(&mutex_);
  while (queue_.empty() && !end_of_stream_) condition_.Wait(&mutex_);
  if (queue_.empty()) return Res(END_OF_STREAM);
  *out = std::move(queue_.front());
  queue_.pop_front();
  return Res();
}

Res VectorOutputStream::Write(std::shared_ptr<const Object> object) {
  const MutexLock lock(&mutex_);
  vector_->push_back(std::move(object));
  return Res();
}

}  // namespace ardel
