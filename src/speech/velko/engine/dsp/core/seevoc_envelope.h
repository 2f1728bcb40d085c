// The spectral envelope of a voice: the smooth curve through the peaks of its harmonics (SEEVOC,
// the spectral envelope estimation vocoder).

#ifndef SPEECH_VELKO_ENGINE_DSP_CORE_SEEVOC_ENVELOPE_H_
#define SPEECH_VELKO_ENGINE_DSP_CORE_SEEVOC_ENVELOPE_H_

#include <vector>

namespace speech::velko::sigmod {

// Measures the samples from `first` to `last`, 257 to 1024 of them, whose pitch period in samples
// is known. They should hold three periods.
//
// Gives the mean power, and the natural logarithm of the amplitude in 512 or 1024 even steps from
// 0 Hz to half the sample rate: that of a harmonic a cos(wt) is ln(a / 4). Returns false, with the
// cause as a debug message, when the frame doesn't look like a voice of this pitch; the power of a
// frame within the signal is known all the same.
bool ComputeSeevocSpectralEnvelope(const std::vector<float>& signal, int first, int last,
                                   float period, float sample_rate, float* power,
                                   std::vector<float>* envelope);

}  // namespace speech::velko::sigmod

#endif  // SPEECH_VELKO_ENGINE_DSP_CORE_SEEVOC_ENVELOPE_H_
