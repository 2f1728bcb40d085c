#include "speech/tts/engine/utterance/intonation_type.h"

#include <gtest/gtest.h>

namespace speech::tts {
namespace {

TEST(IntonationTypeTest, HasANameAndAClass) {
  const struct {
    int type;
    const char *name, *broad_class;
  } kCases[] = {
      {0, "UNKNOWN", "NON_Q"},
      {1, "NON_FINAL", "OTHER_Q"},
      {11, "FULL_STATEMENT", "NON_Q"},
      {12, "ELLIPTICAL_STATEMENT", "NON_Q"},
      {21, "COMMAND", "NON_Q"},
      {31, "YES_NO_QUESTION", "OTHER_Q"},
      {32, "WH_QUESTION", "WH_Q"},
      {38, "SIMPLY_A_QUESTION", "OTHER_Q"},
      {5, "", "OTHER_Q"},
  };
  for (const auto& test : kCases) {
    const auto type = static_cast<IntonationType>(test.type);
    EXPECT_EQ(IntonationTypeToString(type), test.name);
    EXPECT_EQ(IntonationTypeToStringBroadClass(type), test.broad_class) << test.type;
  }
}

}  // namespace
}  // namespace speech::tts
