#include "speech/portable/compat/logging.h"

#include <gtest/gtest.h>

#include <map>

#include "base/testing/captured_log.h"
#include "speech/ardel3/resource/resource.pb.h"

namespace {

using testing::ExitedWithCode;

TEST(Logging, WritesOneRecordPerStatement) {
  CapturedLog log;
  LOG(ERROR) << "x" << 1;
  LOG(WARNING) << "y";
  ASSERT_EQ(log.records().size(), 2u);
  EXPECT_EQ(log.records()[0].priority, 4);
  EXPECT_EQ(log.records()[0].tag, "decoder");
  EXPECT_EQ(log.records()[0].text, "ERROR: x1");
  EXPECT_EQ(log.records()[1].priority, 4);
}

TEST(Logging, SilentVlogEvaluatesNothing) {
  CapturedLog log;
  int evaluations = 0;
  VLOG(1) << ++evaluations;
  EXPECT_EQ(evaluations, 0);
  FLAGS_v = 2;
  VLOG(2) << ++evaluations;
  VLOG(3) << ++evaluations;
  FLAGS_v = 0;
  EXPECT_EQ(log.text(), "INFO: 1\n");
}

TEST(LoggingDeathTest, FailedChecksEndTheProcess) {
  const int max_batch_size_ = 8, index = 9;
  const int* model_ = nullptr;
  std::map<std::string, int> map = {{"a", 1}};
  EXPECT_EXIT(CHECK_GT(max_batch_size_, index) << " or so", ExitedWithCode(1),
              "FATAL: Check failed: max_batch_size_>index 8>9 or so");
  EXPECT_EXIT(CHECK(model_ != nullptr), ExitedWithCode(1), "Check failed: model_ != nullptr");
  EXPECT_EXIT(CHECK_NOTNULL(model_), ExitedWithCode(1),
              "File: .*logging_test.cc line: .* names: 'model_' Must be non NULL");
  EXPECT_EXIT(FindOrDie(map, "b"), ExitedWithCode(1),
              "Check failed: it != collection.end\\(\\)Map key not found: b");
  EXPECT_EXIT(InsertOrDie(&map, "a", 2), ExitedWithCode(1), "duplicate key: a");
}

TEST(Logging, ChecksEvaluateTheirOperandsOnce) {
  int calls = 0;
  CHECK_EQ(++calls, 1);
  if (calls == 2)
    CHECK(false);
  else
    ++calls;  // belongs to the `if`, not to the check
  EXPECT_EQ(calls, 2);
}

bool InRange(float value) {
  SOFT_CHECK_CMP(value, 10.0f, <=);
  SOFT_CHECK_MSG(value >= 0, "is " << value);
  SOFT_CHECK(value != 5);
  return true;
}

TEST(Logging, SoftChecksReturnFalse) {
  CapturedLog log;
  EXPECT_TRUE(InRange(1));
  EXPECT_FALSE(InRange(12.5));
  EXPECT_FALSE(InRange(-1));
  EXPECT_FALSE(InRange(5));
  EXPECT_EQ(log.text(),
            "ERROR: condition failed: value (12.5) <= 10.0f (10).\n"
            "ERROR: Error: (!(value >= 0)). is -1\n"
            "ERROR: Error: !(value != 5)\n");
}

TEST(Logging, MapHelpers) {
  std::map<std::string, int> map;
  EXPECT_TRUE(InsertIfNotPresent(&map, "a", 1));
  EXPECT_FALSE(InsertIfNotPresent(&map, "a", 2));
  EXPECT_EQ(FindOrDie(map, "a"), 1);
}

TEST(PrintToString, KeepsUtf8) {
  ardel::ResourceDef def;
  def.set_name("é");
  def.set_classname("c");
  EXPECT_EQ(speech::tts::PrintToString(def, /*single_line=*/true), "name: \"é\" classname: \"c\" ");
}

}  // namespace
