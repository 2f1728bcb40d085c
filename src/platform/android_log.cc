#include "platform/android_log.h"

#include <atomic>
#include <cstdio>

namespace {

std::atomic<platform::AndroidLogSink> g_sink{nullptr};

}  // namespace

extern "C" int __android_log_write(int priority, const char* tag, const char* text) {
  if (const platform::AndroidLogSink sink = g_sink.load()) {
    sink(priority, tag, text);
    return 1;
  }
  const char letter = priority >= 2 && priority <= 7 ? "VDIWEF"[priority - 2] : '?';
  return fprintf(stderr, "%c/%s: %s\n", letter, tag, text);
}

platform::AndroidLogSink platform::SetAndroidLogSink(AndroidLogSink sink) {
  return g_sink.exchange(sink);
}
