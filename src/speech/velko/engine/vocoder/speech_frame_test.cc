#include "speech/velko/engine/vocoder/speech_frame.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(SpeechFrame, TakesTheNearestPeriod) {
  struct {
    float sample_rate, f0;
    int t0;
    bool is_voiced;
    const char* warning;
  } const cases[] = {
      {16000, 0, 160, false, ""},
      {16000, 39.9f, 160, false, "Too small f0 = 39.90. sampling_rate = 16000.000000. index = 7."},
      {16000, -5, 160, false, "Too small f0 = -5.00"},
      {16000, 40, 400, true, ""},
      {16000, 210, 76, true, ""},
      {16000, 800, 20, true, ""},
      {16000, 801, 40, true, ""},
      {16000, 1000, 32, true, ""},
      {16000, 4000, 32, true, ""},
      {16000, 4001, 32, true, "Too high f0 = 4001.00. sampling_rate = 16000.000000. index = 7."},
      {22050, 0, 221, false, ""},
  };
  for (const auto& test : cases) {
    CapturedLog log;
    SpeechFrame frame;
    frame.SetPitch(test.sample_rate, test.f0, 7);
    EXPECT_EQ(frame.t0, test.t0) << test.f0;
    EXPECT_EQ(frame.f0, test.is_voiced ? test.sample_rate / test.t0 : 0) << test.f0;
    EXPECT_THAT(log.text(), testing::HasSubstr(test.warning));
    EXPECT_EQ(log.text().empty(), *test.warning == '\0') << log.text();
  }
}

TEST(SpeechFrame, RefusesValuesThatNoSpeechHas) {
  CapturedLog log;
  EXPECT_TRUE(AllValuesAreSane({}));
  EXPECT_TRUE(AllValuesAreSane({0, -9e10f, 9e10f}));
  EXPECT_TRUE(log.records().empty());
  for (const float value : {NAN, INFINITY, -INFINITY, 1.1e11f, -1.1e11f}) {
    EXPECT_FALSE(AllValuesAreSane({0, value})) << value;
  }
}

}  // namespace
}  // namespace speech::velko
