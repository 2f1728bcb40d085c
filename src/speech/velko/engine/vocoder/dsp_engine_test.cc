#include "speech/velko/engine/vocoder/dsp_engine.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

constexpr float kModulationFactor = 0.6f;

SpeechFrame MakeFrame(int t0, bool is_voiced, size_t harmonics, float phase) {
  SpeechFrame frame;
  frame.t0 = t0;
  frame.f0 = is_voiced ? 16000.0f / t0 : 0.0f;
  for (size_t k = 0; k < harmonics; ++k) {
    frame.amplitudes.push_back(100.0f / (k + 1));
    frame.phases.push_back(phase * (k + 1) * (k + 1));
    frame.aperiodicities.push_back(is_voiced ? 0.3f : 0.0f);
  }
  return frame;
}

// What a frame's harmonics add up to, t samples after it.
double SumAt(const SpeechFrame& frame, double t) {
  const auto cosine = [&](size_t k) {
    return std::cos(2 * M_PI * (frame.phases[k] + t * (k + 1) / frame.t0));
  };
  double sum = frame.amplitudes[0] * cosine(0);
  for (size_t k = 1; k < frame.amplitudes.size(); ++k) {
    const double modulation = kModulationFactor * (1 - cosine(0));
    sum += frame.amplitudes[k] * cosine(k) * (1.5 - frame.aperiodicities[k] * modulation);
  }
  return sum;
}

// Whatever kind of frames meet: a period starts as the left frame, and ends as the right one.
TEST(DspEngine, JoinsFrames) {
  const SpeechFrame voiced = MakeFrame(160, true, 10, 0.1f), higher = MakeFrame(140, true, 8, 0.3f),
                    octave = MakeFrame(80, true, 5, 0.2f), low = MakeFrame(201, true, 12, 0.4f),
                    unvoiced = MakeFrame(160, false, 10, 0.7f),
                    noise = MakeFrame(160, false, 10, 0.9f);
  struct {
    const SpeechFrame *left, *right;
    int t0;
  } const cases[] = {{&voiced, &voiced, 160},   {&voiced, &higher, 160},   {&higher, &voiced, 140},
                     {&voiced, &octave, 160},   {&octave, &voiced, 80},    {&low, &voiced, 201},
                     {&voiced, &unvoiced, 160}, {&unvoiced, &voiced, 160}, {&unvoiced, &octave, 80},
                     {&unvoiced, &noise, 80}};
  RandomFraction random;
  DspEngine engine(&random);
  ASSERT_TRUE(engine.set_modulation_factor(kModulationFactor));
  for (const auto& test : cases) {
    std::vector<float> wave(test.t0 + 1, 12345.0f);
    engine.SynthesizePeriod(test.t0, *test.left, *test.right, wave.data());
    EXPECT_EQ(wave[test.t0], 12345.0f);
    SCOPED_TRACE(&test - cases);
    EXPECT_NEAR(wave[test.t0 - 1], SumAt(*test.right, 0), 0.5);
    EXPECT_NEAR(wave[0], SumAt(*test.left, 1), 6);
    EXPECT_NEAR(wave[test.t0 - 2], SumAt(*test.right, -1), 6);
  }
}

// A sinusoid that glides from period to period has no kinks in phase or frequency.
TEST(DspEngine, GlidesSmoothly) {
  RandomFraction random;
  DspEngine engine(&random);
  std::vector<float> wave;
  int t0 = 160;
  for (int i = 0; i < 50; ++i) {
    const int next_t0 = i < 25 ? t0 - 3 : t0 + 4;
    const size_t begin = wave.size();
    wave.resize(begin + t0);
    engine.SynthesizePeriod(t0, MakeFrame(t0, true, 1, 0.02f * i),
                            MakeFrame(next_t0, true, 1, 0.02f * (i + 1)), &wave[begin]);
    t0 = next_t0;
  }
  for (size_t n = 1; n + 1 < wave.size(); ++n) {
    const double bend = wave[n - 1] - 2 * wave[n] + wave[n + 1];
    ASSERT_LT(std::fabs(bend), 100 * std::pow(2 * M_PI / 80, 2)) << n;
  }
}

TEST(DspEngine, ModulationFactorIsAShare) {
  CapturedLog log;
  RandomFraction random;
  DspEngine engine(&random);
  EXPECT_TRUE(engine.set_modulation_factor(0));
  EXPECT_TRUE(engine.set_modulation_factor(1));
  EXPECT_FALSE(engine.set_modulation_factor(1.5f));
  EXPECT_FALSE(engine.set_modulation_factor(-0.1f));
  EXPECT_FALSE(engine.set_modulation_factor(NAN));
}

}  // namespace
}  // namespace speech::velko
