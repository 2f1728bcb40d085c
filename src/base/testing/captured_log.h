// CapturedLog: what the engine logs, as a test sees it.

#ifndef BASE_TESTING_CAPTURED_LOG_H_
#define BASE_TESTING_CAPTURED_LOG_H_

#include <mutex>
#include <string>
#include <vector>

#include "platform/android_log.h"
#include "speech/velko/engine/common/core/logger.h"

// While it lives, takes the records of LOG (tag "decoder") and of speech::velko::Logger
// (tag "velko"; `priority` is then the level) away from their usual places. One at a time.
class CapturedLog {
 public:
  struct Record {
    int priority;
    std::string tag, text;
  };

  CapturedLog() {
    mutex();  // outlives the threads that log
    current() = this;
    former_sink_ = platform::SetAndroidLogSink(Add);
    speech::velko::Logger::SetCallback(
        [](speech::velko::LogLevel level, const char* tag, const char* text) {
          Add(static_cast<int>(level), tag, text);
        });
  }
  ~CapturedLog() {
    speech::velko::Logger::SetCallback(nullptr);
    platform::SetAndroidLogSink(former_sink_);
    const std::lock_guard<std::mutex> lock(mutex());
    current() = nullptr;
  }
  CapturedLog(const CapturedLog&) = delete;
  CapturedLog& operator=(const CapturedLog&) = delete;

  std::vector<Record> records() const {
    const std::lock_guard<std::mutex> lock(mutex());
    return records_;
  }

  // The texts of all records, each with a line ending.
  std::string text() const {
    std::string all;
    for (const Record& record : records()) all += record.text + "\n";
    return all;
  }

 private:
  static void Add(int priority, const char* tag, const char* text) {
    const std::lock_guard<std::mutex> lock(mutex());
    if (current() != nullptr) current()->records_.push_back({priority, tag, text});
  }
  static std::mutex& mutex() {
    static std::mutex instance;
    return instance;
  }
  static CapturedLog*& current() {
    static CapturedLog* instance = nullptr;
    return instance;
  }

  std::vector<Record> records_;
  platform::AndroidLogSink former_sink_;
};

#endif  // BASE_TESTING_CAPTURED_LOG_H_
