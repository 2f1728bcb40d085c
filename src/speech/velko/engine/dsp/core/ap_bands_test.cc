#include "speech/velko/engine/dsp/core/ap_bands.h"

#include <gtest/gtest.h>

#include <utility>

#include "base/testing/captured_log.h"

namespace speech::velko::dsp::me {
namespace {

TEST(ApBands, CoverTheSpectrumOfFourRates) {
  const std::pair<int, int> cases[] = {{8000, 5}, {16000, 5}, {22050, 7}, {48000, 11}};
  for (const auto& [rate, num_bands] : cases) {
    ApBands bands(rate);
    ASSERT_TRUE(bands.Init());
    EXPECT_EQ(bands.NumBands(), num_bands);
    EXPECT_EQ(bands.Start(0), 0);
    EXPECT_EQ(bands.End(num_bands - 1), rate / 2.0);
  }
  CapturedLog log;
  ApBands bands(44100);
  EXPECT_FALSE(bands.Init());
  EXPECT_EQ(bands.NumBands(), 0);
  EXPECT_EQ(log.text(), "ERROR: Unsupported sampling rate (in Hz): 44100\n");
}

}  // namespace
}  // namespace speech::velko::dsp::me
