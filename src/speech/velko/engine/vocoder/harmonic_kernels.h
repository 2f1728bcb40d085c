// The inner loops of the harmonic vocoder: sums over all harmonics of a voice.

#ifndef SPEECH_VELKO_ENGINE_VOCODER_HARMONIC_KERNELS_H_
#define SPEECH_VELKO_ENGINE_VOCODER_HARMONIC_KERNELS_H_

#include <cstddef>

namespace speech::velko {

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

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_VOCODER_HARMONIC_KERNELS_H_
