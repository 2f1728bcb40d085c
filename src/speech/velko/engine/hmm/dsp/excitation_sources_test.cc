#include "speech/velko/engine/hmm/dsp/excitation_sources.h"

#include <gmock/gmock.h>

#include <cmath>
#include <vector>

namespace speech::velko::dsp::me {
namespace {

constexpr int kFrameSize = 80;

struct Signals {
  std::vector<float> periodic, noise;
};

Signals Generate(ExcitationSource* source, const std::vector<float>& f0s) {
  Signals signals;
  signals.periodic.resize(kFrameSize * f0s.size());
  signals.noise.resize(signals.periodic.size());
  for (size_t i = 0; i < f0s.size(); ++i) {
    source->GenerateFrame(f0s[i], i + 1 < f0s.size() ? f0s[i + 1] : f0s[i], kFrameSize,
                          &signals.periodic[kFrameSize * i], &signals.noise[kFrameSize * i]);
  }
  return signals;
}

std::vector<int> PulsePositions(const std::vector<float>& signal, float height) {
  std::vector<int> positions;
  for (size_t i = 0; i < signal.size(); ++i) {
    if (signal[i] == 0) continue;
    positions.push_back(i);
    EXPECT_FLOAT_EQ(signal[i], height);
  }
  return positions;
}

TEST(PulsesExcitation, APulseForEachPeriod) {
  PulsesExcitationImpl steady(16000), fractional(16000), interrupted(16000);
  EXPECT_THAT(
      PulsePositions(Generate(&steady, std::vector<float>(6, 100)).periodic, std::sqrt(160)),
      testing::ElementsAre(0, 160, 320));
  // 133 1/3 samples.
  EXPECT_THAT(PulsePositions(Generate(&fractional, std::vector<float>(6, 120)).periodic,
                             std::sqrt(400 / 3.0f)),
              testing::ElementsAre(0, 133, 267, 400));
  EXPECT_THAT(
      PulsePositions(Generate(&interrupted, {0, 200, 0, 0, 200, 200}).periodic, std::sqrt(80)),
      testing::ElementsAre(80, 320, 400));
}

TEST(CosineExcitation, AllHarmonicsAreEquallyStrong) {
  CosineExcitationImpl source(16000);
  const Signals signals = Generate(&source, std::vector<float>(20, 200));
  for (int harmonic = 1; harmonic < 40; ++harmonic) {
    double sum = 0;
    for (int i = 0; i < 1600; ++i) {
      sum += signals.periodic[i] * std::sin(2 * M_PI * harmonic * (i + 1) / 80) / 800;
    }
    EXPECT_NEAR(sum, 1 / std::sqrt(40), 1e-3) << harmonic;
  }
}

TEST(CosineExcitation, FadesWithTheVoice) {
  CosineExcitationImpl source(16000);
  const Signals signals = Generate(&source, {0, 0, 100, 100, 0, 0});
  for (int i = 0; i < 480; ++i) {
    ASSERT_LT(std::fabs(signals.periodic[i]), 10) << i;
    ASSERT_EQ(signals.periodic[i] == 0, i <= 80 || i >= 320) << i;
  }
}

TEST(Excitations, NoiseIsEven) {
  PulsesExcitationImpl pulses(16000);
  CosineExcitationImpl cosines(16000);
  for (const auto& [source, highest] :
       {std::pair<ExcitationSource*, float>{&pulses, 1.2f}, {&cosines, 0.7f}}) {
    const Signals signals = Generate(source, std::vector<float>(500));
    double power = 0;
    for (const float x : signals.noise) {
      ASSERT_LE(std::fabs(x), highest);
      power += x * x / signals.noise.size();
    }
    EXPECT_NEAR(power, highest * highest / 3, 0.01);
  }
}

TEST(Excitations, SurviveAnyPitch) {
  PulsesExcitationImpl pulses(16000);
  CosineExcitationImpl cosines(16000);
  for (ExcitationSource* const source :
       std::initializer_list<ExcitationSource*>{&pulses, &cosines}) {
    Generate(source, {100, 9000, 1e30f, INFINITY, -100, NAN, 0});
    for (const float x : Generate(source, {100, 100}).periodic) ASSERT_LT(std::fabs(x), 20);
  }
}

}  // namespace
}  // namespace speech::velko::dsp::me
