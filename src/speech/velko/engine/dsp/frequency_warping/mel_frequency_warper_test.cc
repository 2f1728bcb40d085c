#include "speech/velko/engine/dsp/frequency_warping/mel_frequency_warper.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(MelFrequencyWarper, AllpassUpTo22050Hz) {
  MelFrequencyWarper warper;
  ASSERT_TRUE(warper.Initialize(16000));
  EXPECT_EQ(warper.num_periods(), 640);
  EXPECT_TRUE(warper.harmonics(0).empty());
  EXPECT_EQ(warper.harmonics(100).size(), 50u);
  ASSERT_EQ(warper.harmonics(4).size(), 2u);
  EXPECT_FLOAT_EQ(warper.harmonics(4)[0], 2.3660524f);
  EXPECT_NEAR(warper.harmonics(4)[1], M_PI, 1e-6);

  ASSERT_TRUE(warper.Initialize(22050));
  EXPECT_EQ(warper.num_periods(), 882);
  EXPECT_NEAR(warper.Warp(static_cast<float>(M_PI / 2)), M_PI / 2 + 2 * std::atan(0.46), 1e-6);
}

TEST(MelFrequencyWarper, MelScaleAbove) {
  MelFrequencyWarper warper;
  ASSERT_TRUE(warper.Initialize(44100));
  EXPECT_EQ(warper.num_periods(), 1764);
  EXPECT_NEAR(warper.Warp(static_cast<float>(M_PI)), M_PI, 1e-6);
  // 1000 Hz is 1000 mel.
  const double nyquist_mel = 1127 * std::log(1 + 22050.0 / 700);
  EXPECT_NEAR(warper.Warp(static_cast<float>(M_PI * 1000 / 22050)), M_PI * 1000 / nyquist_mel,
              1e-4);
}

TEST(MelFrequencyWarper, RefusesOtherRates) {
  CapturedLog log;
  MelFrequencyWarper warper;
  EXPECT_TRUE(warper.Initialize(1000));
  EXPECT_FALSE(warper.Initialize(999));
  EXPECT_EQ(log.text(),
            "ERROR: condition failed: sample_rate_ (999) >= kMinAcceptableSampleRate (1000).\n");
  EXPECT_FALSE(warper.Initialize(1e9f));
}

}  // namespace
}  // namespace speech::velko
