#include "speech/velko/engine/hmm/dsp/me_embedded.h"

#include <gmock/gmock.h>

#include <cmath>
#include <complex>

#include "base/testing/captured_log.h"

namespace speech::velko::dsp::me {
namespace {

constexpr int kFramePeriod = 110, kFrames = 40;

// Unvoiced at first, then 100 Hz.
float Pitch(int frame) { return frame < 5 ? 0.0f : 100.0f; }

// A voice with the same aperiodicities in all frames.
std::vector<float> Generate(int sample_rate, const std::vector<float>& aperiodicities,
                            bool use_linear_ap = false) {
  MeEmbedded excitation(std::make_unique<PulsesExcitationImpl>(sample_rate), sample_rate,
                        kFramePeriod, use_linear_ap);
  EXPECT_TRUE(excitation.Init());
  hmm::SpeechParameters parameters;
  for (int i = 0; i < kFrames; ++i) parameters.f0s.push_back(Pitch(i));
  parameters.aperiodicity_size = aperiodicities.size();
  std::vector<float> samples(kFramePeriod * kFrames);
  for (int i = 0; i < kFrames; ++i) {
    parameters.aperiodicities.insert(parameters.aperiodicities.end(), aperiodicities.begin(),
                                     aperiodicities.end());
    excitation.GenerateFrame(parameters, &samples[i * kFramePeriod]);
  }
  return samples;
}

struct SourceSignals {
  std::vector<float> periodic = std::vector<float>(kFramePeriod * kFrames), noise = periodic;
};
SourceSignals GenerateSource(int sample_rate) {
  SourceSignals signals;
  PulsesExcitationImpl source(sample_rate);
  for (int i = 0; i < kFrames; ++i) {
    source.GenerateFrame(Pitch(i), Pitch(i + 1), kFramePeriod, &signals.periodic[i * kFramePeriod],
                         &signals.noise[i * kFramePeriod]);
  }
  return signals;
}

// The amplitude at a frequency.
double Level(const std::vector<float>& samples, double frequency, int sample_rate) {
  std::complex<double> sum = 0;
  for (size_t n = 0; n < samples.size(); ++n) {
    sum += std::polar<double>(samples[n], -2 * M_PI * frequency * n / sample_rate);
  }
  return std::abs(sum);
}

TEST(MeEmbedded, WithoutNoiseThePulsesComeLater) {
  const std::vector<float> samples = Generate(22050, std::vector<float>(7, -60));
  const SourceSignals source = GenerateSource(22050);
  for (size_t i = 16; i < samples.size(); ++i) {
    ASSERT_NEAR(samples[i], source.periodic[i - 16], 1e-4) << i;
  }
}

TEST(MeEmbedded, EachBandHasItsShareOfNoise) {
  const SourceSignals source = GenerateSource(22050);
  const std::vector<float> in_db = Generate(22050, {0, -60, -60, -60, -60, -60, 0});
  const std::vector<float> in_ratios = Generate(22050, {1, 0, 0, 0, 0, 0, 1}, true);
  for (const double frequency : {150.0, 250.0, 10750.0}) {
    const double noise = Level(source.noise, frequency, 22050);
    EXPECT_NEAR(Level(in_db, frequency, 22050), noise, 0.1 * noise + 1) << frequency;
  }
  for (const double frequency : {3000.0, 5000.0, 9000.0}) {
    const double pulses = Level(source.periodic, frequency, 22050);
    EXPECT_NEAR(Level(in_db, frequency, 22050), pulses, 0.05 * pulses) << frequency;
  }
  EXPECT_EQ(in_db, in_ratios);
}

// The taps of the first band, from the response to a pulse.
TEST(SymmetricFilter, GoesOnFromCallToCall) {
  SymmetricFilter filter;
  SymmetricFilter::Taps taps;
  for (size_t k = 0; k < taps.size(); ++k) taps[k] = k;
  std::vector<float> signal(40);
  signal[0] = 1;
  filter.Process(&signal[0], 10, taps, &signal[0]);
  filter.Process(&signal[10], 30, taps, &signal[10]);
  for (int i = 0; i < 40; ++i) EXPECT_EQ(signal[i], std::max(0, 16 - std::abs(i - 16))) << i;
}

TEST(MeEmbedded, RefusesOtherRates) {
  CapturedLog log;
  for (const int sample_rate : {8000, 44100, 48000}) {
    EXPECT_FALSE(MeEmbedded(nullptr, sample_rate, 80, false).Init());
  }
  EXPECT_THAT(log.text(),
              testing::HasSubstr("Unsupported sample rate for embedded excitation: 8000 Hz!"));
}

}  // namespace
}  // namespace speech::velko::dsp::me
