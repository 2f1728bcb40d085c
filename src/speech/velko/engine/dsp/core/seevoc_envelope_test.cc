#include "speech/velko/engine/dsp/core/seevoc_envelope.h"

#include <gmock/gmock.h>

#include <cmath>

namespace speech::velko::sigmod {
namespace {

constexpr float kSampleRate = 16000;

float AmplitudeAt(float frequency) { return 1000 * std::exp(-frequency / 2000); }

std::vector<float> Voice(float f0, int length) {
  std::vector<float> signal(length);
  for (int harmonic = 1; harmonic * f0 < kSampleRate / 2; ++harmonic) {
    const double frequency = harmonic * f0, step = 2 * M_PI * frequency / kSampleRate;
    for (int i = 0; i < length; ++i) {
      signal[i] += AmplitudeAt(frequency) * std::cos(step * i + harmonic * harmonic);
    }
  }
  return signal;
}

TEST(SeevocEnvelope, PassesThroughTheHarmonics) {
  const struct {
    float f0;
    int length, size;
  } cases[] = {{200, 481, 512}, {110, 513, 1024}, {410, 300, 512}};
  for (const auto& test : cases) {
    const std::vector<float> signal = Voice(test.f0, test.length + 20);
    float power = 0;
    std::vector<float> envelope;
    ASSERT_TRUE(ComputeSeevocSpectralEnvelope(signal, 20, test.length + 19, kSampleRate / test.f0,
                                              kSampleRate, &power, &envelope));
    ASSERT_EQ(envelope.size(), static_cast<size_t>(test.size));
    const float bin = kSampleRate / 2 / test.size;
    float expected_power = 0;
    for (float frequency = test.f0; frequency < 7900; frequency += test.f0) {
      const float amplitude = AmplitudeAt(frequency);
      EXPECT_NEAR(envelope[std::lround(frequency / bin)], std::log(amplitude / 4), 0.1)
          << frequency;
      expected_power += amplitude * amplitude / 2;
    }
    EXPECT_NEAR(power / expected_power, 1, 0.05);
    // 12 dB below the first harmonic.
    EXPECT_NEAR(envelope[0], std::log(AmplitudeAt(test.f0) / 4) - 1.3816, 0.1);
  }
}

TEST(SeevocEnvelope, RefusesFramesWithoutSuchAVoice) {
  const std::vector<float> voice = Voice(200, 1100), silence(1100), click = {1000};
  const struct {
    std::vector<float> signal;
    int first, last;
    float period;
    bool knows_power;
  } cases[] = {
      {voice, -1, 480, 80, false},  {voice, 700, 1100, 80, false},
      {voice, 500, 499, 80, false}, {voice, 0, 255, 80, true},  // too short
      {voice, 0, 1024, 80, true},                               // too long
      {voice, 0, 480, 0, true},     {voice, 0, 480, 1e9f, true},
      {voice, 0, 480, 1.5f, true},  {voice, 0, 480, std::nanf(""), true},
      {silence, 0, 480, 80, true},
  };
  for (const auto& test : cases) {
    float power = -1;
    std::vector<float> envelope = {7};
    EXPECT_FALSE(ComputeSeevocSpectralEnvelope(test.signal, test.first, test.last, test.period,
                                               kSampleRate, &power, &envelope));
    EXPECT_THAT(envelope, testing::ElementsAre(7));
    EXPECT_EQ(power != -1, test.knows_power) << test.first << " " << test.last;
  }
}

}  // namespace
}  // namespace speech::velko::sigmod
