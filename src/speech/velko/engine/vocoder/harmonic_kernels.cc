#include "speech/velko/engine/vocoder/harmonic_kernels.h"

#include "speech/velko/engine/dsp/core/cosines.h"

namespace speech::velko {

COSINE_KERNEL
void SumSinusoids(const Sinusoid* sinusoids, size_t count, float modulation_factor, size_t n,
                  float* sum) {
  const Sinusoid first = sinusoids[0];
  for (size_t start = 0; start < n; start += kCosineBlock) {
    float time[kCosineBlock], modulation[kCosineBlock], block[kCosineBlock];
    for (size_t i = 0; i < kCosineBlock; ++i) {
      const float t = time[i] = static_cast<float>(static_cast<int>(start + i));
      const float cosine = CosineOfCycles(first.phase + t * (first.frequency + t * first.chirp));
      modulation[i] = modulation_factor * (1.0f - cosine);
      block[i] = 0.0f;
    }
    for (size_t k = 0; k < count; ++k) {
      const Sinusoid s = sinusoids[k];
      for (size_t i = 0; i < kCosineBlock; ++i) {
        const float t = time[i];
        block[i] += (s.amplitude + t * s.amplitude_step) *
                    (1.0f - (s.noise + t * s.noise_step) * modulation[i]) *
                    CosineOfCycles(s.phase + t * (s.frequency + t * s.chirp));
      }
    }
    for (size_t i = 0; i < kCosineBlock; ++i) sum[start + i] = block[i];
  }
}

}  // namespace speech::velko
