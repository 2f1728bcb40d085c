#include "speech/velko/engine/vocoder/harmonic_kernels.h"

// The loader picks the version for the processor, and cannot under the thread sanitizer.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)
#define HARMONIC_KERNEL __attribute__((target_clones("default", "avx2", "avx512f")))
#else
#define HARMONIC_KERNEL
#endif

namespace speech::velko {

HARMONIC_KERNEL
void SumSinusoids(const Sinusoid* sinusoids, size_t count, float modulation_factor, size_t n,
                  float* sum) {
  const Sinusoid first = sinusoids[0];
  for (size_t start = 0; start < n; start += kHarmonicBlock) {
    float time[kHarmonicBlock], modulation[kHarmonicBlock], block[kHarmonicBlock];
    for (size_t i = 0; i < kHarmonicBlock; ++i) {
      const float t = time[i] = static_cast<float>(static_cast<int>(start + i));
      const float cosine = CosineOfCycles(first.phase + t * (first.frequency + t * first.chirp));
      modulation[i] = modulation_factor * (1.0f - cosine);
      block[i] = 0.0f;
    }
    for (size_t k = 0; k < count; ++k) {
      const Sinusoid s = sinusoids[k];
      for (size_t i = 0; i < kHarmonicBlock; ++i) {
        const float t = time[i];
        block[i] += (s.amplitude + t * s.amplitude_step) *
                    (1.0f - (s.noise + t * s.noise_step) * modulation[i]) *
                    CosineOfCycles(s.phase + t * (s.frequency + t * s.chirp));
      }
    }
    for (size_t i = 0; i < kHarmonicBlock; ++i) sum[start + i] = block[i];
  }
}

// Clenshaw's recurrence.
HARMONIC_KERNEL
void SumCosineSeries(const float* coefficients, size_t count, const float* cosines, size_t n,
                     float* sums) {
  for (size_t start = 0; start < n; start += kHarmonicBlock) {
    const float* const x = cosines + start;
    float b1[kHarmonicBlock] = {}, b2[kHarmonicBlock] = {};
    for (size_t m = count; m-- > 1;) {
      for (size_t i = 0; i < kHarmonicBlock; ++i) {
        const float b = coefficients[m] + 2.0f * x[i] * b1[i] - b2[i];
        b2[i] = b1[i];
        b1[i] = b;
      }
    }
    const float first = count == 0 ? 0.0f : coefficients[0];
    for (size_t i = 0; i < kHarmonicBlock; ++i) sums[start + i] = first + x[i] * b1[i] - b2[i];
  }
}

}  // namespace speech::velko
