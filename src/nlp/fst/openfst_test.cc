#include "nlp/fst/openfst.h"

#include <gtest/gtest.h>

#include "base/commandlineflags.h"
#include "base/testing/captured_log.h"
#include "speech/portable/compat/logging.h"

namespace {

TEST(OpenFst, LeavesTheLoggingMacrosAlone) {
  CapturedLog log;
  LOG(ERROR) << "ours";
  EXPECT_EQ(log.text(), "ERROR: ours\n");
}

TEST(OpenFst, ErrorsAreReportedNotFatal) {
  fst::StdVectorFst unsorted, result;
  unsorted.SetStart(unsorted.AddState());
  unsorted.AddArc(0, {2, 2, 0, 0});
  unsorted.AddArc(0, {1, 1, 0, 0});
  fst::Compose(unsorted, unsorted, &result);
  EXPECT_TRUE(result.Properties(fst::kError, false));
}

TEST(OpenFst, ItsFlagsAreFoundByName) {
  std::string value;
  EXPECT_TRUE(GetCommandLineOption("fst_error_fatal", &value));
  EXPECT_EQ(value, "false");
}

}  // namespace
