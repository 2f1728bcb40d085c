#include "speech/velko/engine/dsp/core/allpass_warping.h"

#include <gmock/gmock.h>

#include <cmath>
#include <complex>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(AllpassWarping, FactorOfASampleRate) {
  const std::pair<float, float> cases[] = {{4000, 0.31f},  {8000, 0.31f},        {11025, 0.36025f},
                                           {16000, 0.42f}, {20000, 0.44644627f}, {22050, 0.46f},
                                           {96000, 0.46f}};
  for (const auto& [rate, factor] : cases) {
    EXPECT_FLOAT_EQ(AllpassDelayElementFrequencyWarpingFactor(rate), factor) << rate;
  }
}

TEST(AllpassWarping, WarpsLikeTheAllpass) {
  EXPECT_EQ(AllpassWarp(0, 0.42f), 0);
  EXPECT_NEAR(AllpassWarp(static_cast<float>(M_PI), 0.42f), M_PI, 1e-6);
  for (double w = 0.1; w < 3.1; w += 0.3) {
    const double expected = w + 2 * std::atan(0.42 * std::sin(w) / (1 - 0.42 * std::cos(w)));
    EXPECT_NEAR(AllpassWarp(static_cast<float>(w), 0.42f), expected, 1e-6);
  }
}

// The mel-cepstrum of a tilt evaluates to the response of the filter that it stands for.
TEST(AllpassWarping, TiltIsFoundAgain) {
  for (const float b : {0.9f, 0.5f, -0.3f}) {
    const std::vector<float> mcep = McepPreemphasis(0.42f, b, 60);
    for (double w = 0.05; w < 3.1; w += 0.5) {
      double log_amplitude = 0;
      for (size_t m = 0; m < mcep.size(); ++m) {
        log_amplitude += mcep[m] * std::cos(m * AllpassWarp(static_cast<float>(w), 0.42f));
      }
      const double expected = (1 - b) / std::abs(1.0 - std::polar<double>(b, -w));
      EXPECT_NEAR(std::exp(log_amplitude), expected, 1e-3) << b << " " << w;
    }
    EXPECT_NEAR(EstimateMcepPreemphasisFactor(0.42f, mcep), b, 0.01);
  }
  EXPECT_THAT(McepPreemphasis(0.42f, 0, 3), testing::Each(0));
  EXPECT_THAT(McepPreemphasis(0.42f, 0.5f, 0), testing::IsEmpty());
}

TEST(AllpassWarping, PowerRatio) {
  const std::vector<float> mcep = {1, 2, -0.5f};
  std::vector<float> louder = mcep;
  louder[0] += 0.5f;
  float ratio = 0;
  EXPECT_TRUE(McepPowerRatio(0.42f, mcep, louder, &ratio));
  EXPECT_NEAR(ratio, std::exp(-1), 1e-5);
  EXPECT_TRUE(McepPowerRatio(0.42f, {}, {}, &ratio));
  EXPECT_EQ(ratio, 1);
  CapturedLog log;
  EXPECT_FALSE(McepPowerRatio(0.42f, mcep, {1}, &ratio));
}

}  // namespace
}  // namespace speech::velko
