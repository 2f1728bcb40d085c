#include "speech/velko/engine/dsp/core/allpass_warping.h"

#include <cmath>

#include "speech/portable/compat/logging.h"
#include "speech/velko/engine/dsp/core/basic.h"
#include "speech/velko/engine/dsp/core/interpolator_base.h"

namespace speech::velko {
namespace {

// The power of the envelope at a frequency.
float Power(float alpha, const std::vector<float>& mcep, float frequency) {
  const float warped = AllpassWarp(frequency, alpha);
  float log_amplitude = 0.0f;
  for (size_t m = 0; m < mcep.size(); ++m) log_amplitude += mcep[m] * std::cos(m * warped);
  return std::exp(2.0f * log_amplitude);
}

}  // namespace

float AllpassDelayElementFrequencyWarpingFactor(float sample_rate) {
  static constexpr float kFrequencies[] = {8000, 10000, 12000, 16000, 22050};
  static constexpr float kWarpFactors[] = {0.31f, 0.35f, 0.37f, 0.42f, 0.46f};
  sigmod::InterpolatorLinear<float> table;
  table.Initialize(kFrequencies, kWarpFactors, std::size(kFrequencies));
  return table.Interpolate(sample_rate);
}

float AllpassWarp(float frequency, float alpha) {
  const double a = 1 - alpha * alpha, b = 1 + alpha * alpha, c = 2 * alpha, w = frequency;
  return std::fabs(static_cast<float>(std::atan2(a * std::sin(w), b * std::cos(w) - c)));
}

// The pole of the best first-order fit is the first autocorrelation of the power spectrum.
float EstimateMcepPreemphasisFactor(float alpha, const std::vector<float>& mcep) {
  constexpr int kFrequencies = 32;
  float r0 = 0.0f, r1 = 0.0f;
  for (int k = 0; k < kFrequencies; ++k) {
    const float frequency = (k + 0.5f) * kPi / kFrequencies;
    const float power = Power(alpha, mcep, frequency);
    r0 += power;
    r1 += power * std::cos(frequency);
  }
  return r1 / r0;
}

std::vector<float> McepPreemphasis(float alpha, float b, int size) {
  std::vector<float> mcep(size);
  if (size > 0) mcep[0] = std::log((1 - b) / (1 - alpha * b));
  const float q = (b - alpha) / (1 - alpha * b);
  float q_power = 1.0f, alpha_power = 1.0f;
  for (int m = 1; m < size; ++m) {
    q_power *= q;
    alpha_power *= -alpha;
    mcep[m] = (q_power - alpha_power) / m;
  }
  return mcep;
}

bool McepPowerRatio(float alpha, const std::vector<float>& mcep_1, const std::vector<float>& mcep_2,
                    float* ratio) {
  SOFT_CHECK(mcep_1.size() == mcep_2.size());
  constexpr int kFrequencies = 64;
  float power_1 = 0.0f, power_2 = 0.0f;
  for (int k = 0; k < kFrequencies; ++k) {
    const float frequency = (k + 0.5f) * kPi / kFrequencies;
    power_1 += Power(alpha, mcep_1, frequency);
    power_2 += Power(alpha, mcep_2, frequency);
  }
  *ratio = power_1 / power_2;
  return true;
}

}  // namespace speech::velko
