#include "speech/velko/engine/hmm/dsp/aperiodicity.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko::dsp::me {
namespace {

TEST(AperiodicityConverter, WeighsNoiseAndPulses) {
  ApBands bands(16000);
  ASSERT_TRUE(bands.Init());
  AperiodicityConverter converter(512, bands);
  const float db[] = {0, -6.0206f, -20, -200, 0};
  const float linear[] = {1, 0.5f, 0.1f, 0, 1};
  float spectrum_db[257];
  for (int k = 0; k < 257; ++k) spectrum_db[k] = k <= 32 ? 0 : k <= 64 ? -6.0206f : -20;

  const auto expect_noise = [&](int bin, float noise) {
    EXPECT_NEAR(converter.f_ap()[bin], noise, 1e-4) << bin;
    EXPECT_NEAR(converter.f_inv_ap()[bin], std::sqrt(1 - noise * noise), 1e-4) << bin;
  };
  for (const auto& [values, type] : {std::pair{db, ApType::kBandDb},
                                     {linear, ApType::kBandLinear},
                                     {spectrum_db, ApType::kSpectrumDb}}) {
    converter.ToFrequency(values, type);
    const std::pair<int, float> expected[] = {
        {0, 1},        {32, 1},        {33, 0.768f},       {64, 0.768f},
        {65, 0.1536f}, {128, 0.1536f}, {512 - 64, 0.768f}, {512 - 65, 0.1536f}};
    for (const auto& [bin, noise] : expected) expect_noise(bin, noise);
    if (type == ApType::kSpectrumDb) continue;
    expect_noise(129, 0.01f);
    expect_noise(192, 0.01f);
    expect_noise(256, 1);
  }
}

TEST(Aperiodicity, MeansOfASpectrum) {
  constexpr int kBins = 1025;
  std::vector<float> ap(2 * kBins + 7);
  for (int k = 0; k < kBins; ++k) {
    ap[k] = k <= 84 ? 3 : 0;           // the first band of 22050 Hz
    ap[kBins + k] = k >= 930 ? 5 : 0;  // the last one
  }
  const Track track = GetConstantApBands(ap, 22050, 2048);
  ASSERT_EQ(track.num_frames(), 2);
  ASSERT_EQ(track.num_channels(), 7);
  EXPECT_FLOAT_EQ(track.value(0, 0), 3 * 85 / 84.0f);
  EXPECT_EQ(track.value(0, 1), 0);
  EXPECT_EQ(track.value(1, 5), 0);
  EXPECT_FLOAT_EQ(track.value(1, 6), 5 * 95 / 94.0f);
  EXPECT_EQ(GetConstantApBands({}, 22050, 2048).num_frames(), 0);
  // The second band has a single bin.
  EXPECT_EQ(GetConstantApBands(std::vector<float>(9, 2), 16000, 16).value(0, 1), 2);
}

TEST(Aperiodicity, FftSizes) {
  CapturedLog log;
  EXPECT_EQ(DspApFFTSize(16000), 512);
  EXPECT_EQ(DspApFFTSize(44100), 2048);
  EXPECT_TRUE(log.records().empty());
  EXPECT_EQ(DspApFFTSize(8000), 0);
  EXPECT_EQ(log.records().size(), 1u);
}

}  // namespace
}  // namespace speech::velko::dsp::me
