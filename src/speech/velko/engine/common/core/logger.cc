#include "speech/velko/engine/common/core/logger.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "base/strings/c_locale.h"

void BreakpointOnError() {}

namespace speech::velko {
namespace {

void Write(LogLevel level, const char* format, va_list args) {
  char text[4096];
  strings::CLocaleVsnprintf(text, sizeof(text), format, args);
  Logger::Instance()->WriteLogLine(level, text);
}

}  // namespace

Logger* Logger::Instance() {
  static Logger* const instance = new Logger;
  return instance;
}

void Logger::SetCallback(Callback callback) { Instance()->callback_ = callback; }

LogLevel Logger::GetLevel() { return Instance()->threshold_.load(std::memory_order_relaxed); }

void Logger::SetLevel(LogLevel threshold) {
  Instance()->threshold_ = threshold > kLogFatal ? kLogFatal : threshold;
}

void Logger::SetLevel(int threshold) { SetLevel(IntToLevel(threshold)); }

LogLevel Logger::IntToLevel(int level) {
  return level >= kLogDebug && level <= kLogFatal ? static_cast<LogLevel>(level) : kLogVerbatim;
}

int Logger::WriteLogLine(LogLevel level, const char* text) {
  int written;
  if (const Callback callback = callback_) {
    callback(level, "velko", text);
    written = static_cast<int>(strlen(text));
  } else if (level == kLogVerbatim) {
    written = ::printf("%s", text);
  } else {
    written = ::printf("%d %s\n", level, text);
  }
  if (level == kLogFatal) {
    fflush(nullptr);
    abort();
  }
  return written;
}

#define WRITE_IF(condition, level) \
  if (!(condition)) return;        \
  va_list args;                    \
  va_start(args, format);          \
  Write(level, format, args);      \
  va_end(args)

void Logger::printf(LogLevel level, const char* format, ...) { WRITE_IF(ShouldLog(level), level); }
void Logger::Debug(const char* format, ...) { WRITE_IF(ShouldLog(kLogDebug), kLogDebug); }
void Logger::Info(const char* format, ...) { WRITE_IF(ShouldLog(kLogInfo), kLogInfo); }
void Logger::Warn(const char* format, ...) { WRITE_IF(ShouldLog(kLogWarn), kLogWarn); }
void Logger::Error(const char* format, ...) { WRITE_IF(ShouldLog(kLogError), kLogError); }
void Logger::Verbatim(const char* format, ...) { WRITE_IF(true, kLogVerbatim); }

#undef WRITE_IF

void Logger::Fatal(const char* format, ...) {
  va_list args;
  va_start(args, format);
  Write(kLogFatal, format, args);
  abort();
}

}  // namespace speech::velko
