#include "base/testing/captured_log.h"

#include <mutex>

#include "speech/velko/engine/common/core/logger.h"

namespace {

std::mutex g_mutex;
CapturedLog* g_current = nullptr;

}  // namespace

CapturedLog::CapturedLog() {
  {
    const std::lock_guard<std::mutex> lock(g_mutex);
    g_current = this;
  }
  former_sink_ = platform::SetAndroidLogSink(Add);
  speech::velko::Logger::SetCallback(
      [](speech::velko::LogLevel level, const char* tag, const char* text) {
        Add(static_cast<int>(level), tag, text);
      });
}

CapturedLog::~CapturedLog() {
  speech::velko::Logger::SetCallback(nullptr);
  platform::SetAndroidLogSink(former_sink_);
  const std::lock_guard<std::mutex> lock(g_mutex);
  g_current = nullptr;
}

std::vector<CapturedLog::Record> CapturedLog::records() const {
  const std::lock_guard<std::mutex> lock(g_mutex);
  return records_;
}

std::string CapturedLog::text() const {
  std::string all;
  for (const Record& record : records()) all += record.text + "\n";
  return all;
}

void CapturedLog::Add(int priority, const char* tag, const char* text) {
  const std::lock_guard<std::mutex> lock(g_mutex);
  if (g_current != nullptr) g_current->records_.push_back({priority, tag, text});
}
