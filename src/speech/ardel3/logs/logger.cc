#include "speech/ardel3/logs/logger.h"

#include "base/commandlineflags.h"

DEFINE_int32(default_ardel_log_buffer_capacity, 1000,
             "Maximum number of Loggable events permitted in the Logger, or -1 to permit an "
             "unbounded number of events.");

namespace ardel {

Logger::Logger() : Logger(FLAGS_default_ardel_log_buffer_capacity) {}

Res Logger::Init(const Params&) { return Res(); }

std::deque<Loggable> Logger::GetLoggedData() const {
  const MutexLock lock(&mutex_);
  return events_;
}

}  // namespace ardel
