#include "speech/velko/engine/common/core/logger.h"

#include <gtest/gtest.h>

#include <csignal>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(Logger, DeliversFromTheThresholdUp) {
  CapturedLog log;
  Logger::Debug("no");
  Logger::Info("%d", 5);
  Logger::SetLevel(static_cast<LogLevel>(9));
  Logger::Error("no");
  Logger::Verbatim("always");
  Logger::SetLevel(6);
  EXPECT_TRUE(Logger::DebugEnabled());
  Logger::Debug("all");
  Logger::SetLevel(kLogInfo);
  EXPECT_FALSE(Logger::DebugEnabled());

  const auto records = log.records();
  ASSERT_EQ(records.size(), 3u);
  EXPECT_EQ(records[0].priority, 2);
  EXPECT_EQ(records[0].tag, "velko");
  EXPECT_EQ(records[0].text, "5");
  EXPECT_EQ(records[1].text, "always");
  EXPECT_EQ(records[2].text, "all");
}

TEST(Logger, CallSitesNameFileAndLineAndSkipUnusedArguments) {
  CapturedLog log;
  int calls = 0;
  LOG_DEBUG("%d", ++calls);
  LOG_WARN("%d%%", ++calls);
  EXPECT_EQ(log.text(), "[logger_test.cc:" + std::to_string(__LINE__ - 1) + "] 1%\n");
}

TEST(Logger, CutsLongMessages) {
  CapturedLog log;
  Logger::Info("%s", std::string(5000, 'x').c_str());
  EXPECT_EQ(log.records()[0].text, std::string(4095, 'x'));
}

TEST(Logger, StandardOutputWithoutCallback) {
  testing::internal::CaptureStdout();
  Logger::Error("bad %.1f", 0.5);
  Logger::Verbatim("x");
  fflush(stdout);
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "4 bad 0.5\nx");
}

TEST(LoggerDeathTest, FatalAbortsAfterDelivery) {
  const auto fatal = [](auto write) {
    Logger::SetCallback([](LogLevel, const char*, const char* text) { fputs(text, stderr); });
    write();
  };
  EXPECT_EXIT(fatal([] { LOG_FATAL("end"); }), testing::KilledBySignal(SIGABRT), "end");
  EXPECT_EXIT(fatal([] { Logger::printf(kLogFatal, "end"); }), testing::KilledBySignal(SIGABRT),
              "end");
}

}  // namespace
}  // namespace speech::velko
