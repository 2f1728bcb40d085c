// The inner loops of the harmonic vocoder: sums over all harmonics of a voice.
//
// They work on blocks of kHarmonicBlock values, so their arrays have a length that PaddedSize()
// gives, whatever the last values hold.

#ifndef SPEECH_VELKO_ENGINE_VOCODER_HARMONIC_KERNELS_H_
#define SPEECH_VELKO_ENGINE_VOCODER_HARMONIC_KERNELS_H_

#include <cmath>
#include <cstddef>

namespace speech::velko {

constexpr size_t kHarmonicBlock = 16;
constexpr size_t PaddedSize(size_t n) {
  return (n + kHarmonicBlock - 1) / kHarmonicBlock * kHarmonicBlock;
}

// The cosine of 2 pi x, within 1e-6. x must lie between -2^21 and 2^21. There is no branch and no
// table in it, so a loop over it runs on several values at once.
inline float CosineOfCycles(float x) {
  constexpr float kShiftFractionOut = 12582912.0f;  // 1.5 * 2^23: adding it rounds to an integer
  const float fraction = x - ((x + kShiftFractionOut) - kShiftFractionOut);
  const float y = 0.25f - std::fabs(fraction);  // cos(2 pi x) = sin(2 pi y)
  const float y2 = y * y;
  return y * (6.283164f + y2 * (-41.337142f + y2 * (81.340769f + y2 * -70.993433f)));
}

// A sinusoid over time t in samples. Phases are in cycles:
//
//   (amplitude + t amplitude_step) (1 - (noise + t noise_step) m)
//       cos(2 pi (phase + t (frequency + t chirp)))
//
// where m, the modulation, goes up and down with the first sinusoid: from 0 at its peaks to twice
// the modulation factor in between.
struct Sinusoid {
  float phase, frequency, chirp;
  float amplitude, amplitude_step;
  float noise, noise_step;
};

// sum[t] = the sum of all sinusoids, of which there is at least one, for t from 0 to n - 1.
void SumSinusoids(const Sinusoid* sinusoids, size_t count, float modulation_factor, size_t n,
                  float* sum);

// sums[k] = the sum of coefficients[m] cos(m w[k]), where cosines[k] = cos(w[k]), for k from 0 to
// n - 1.
void SumCosineSeries(const float* coefficients, size_t count, const float* cosines, size_t n,
                     float* sums);

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_VOCODER_HARMONIC_KERNELS_H_
