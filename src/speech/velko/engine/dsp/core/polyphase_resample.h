// PolyphaseResample: changes the sample rate of a signal.
//
//   sigmod::PolyphaseResample resampler(true);
//   if (!resampler.SetSamplingRates(22050, 16000)) return false;
//   resampler.ProcessWave(samples, &samples_at_16000);

#ifndef SPEECH_VELKO_ENGINE_DSP_CORE_POLYPHASE_RESAMPLE_H_
#define SPEECH_VELKO_ENGINE_DSP_CORE_POLYPHASE_RESAMPLE_H_

#include <cstddef>
#include <cstdint>
#include <vector>

namespace speech::velko::sigmod {

// The filter keeps frequencies up to 125 Hz below half the lower rate. It works on whole numbers:
// a sample of the output costs fir_length_ products, 1033 of them at 16000 Hz.
class PolyphaseResample {
 public:
  // A wide accumulator takes 64 bits, and what leaves the range is clipped. Otherwise sums have 32
  // bits and wrap: for signals well below full scale, at twice the speed.
  explicit PolyphaseResample(bool wide_accumulator) : wide_accumulator_(wide_accumulator) {}

  // In Hz. Logs and returns false when the input rate is above 63000, or the rates have no simple
  // ratio. This computes the filter for all places where a new sample may fall between two old
  // ones, which is worth keeping: it takes about as long as to filter half a second.
  bool SetSamplingRates(int input_rate, int output_rate);

  // Resamples a whole signal. Without accepted rates they return false, and no samples.
  bool ProcessWave(const std::vector<int16_t>& input, std::vector<int16_t>* output) const;
  // The same for a signal of any level.
  bool ProcessWaveFloatingArithmetic(const std::vector<double>& input,
                                     std::vector<double>* output) const;

 private:
  std::vector<int32_t> Filter(const std::vector<int32_t>& padded) const;

  const bool wide_accumulator_;
  int fir_length_ = 0;
  int up_sample_factor_ = 0;  // output rate / input rate, as a fraction
  int down_sample_factor_ = 0;
  // For each place between two input samples where an output sample may fall, in steps of
  // 1 / up_sample_factor_: the weights of the fir_length_ samples around it. 65536 stands for 1.
  std::vector<int32_t> coefficients_;
};

}  // namespace speech::velko::sigmod

#endif  // SPEECH_VELKO_ENGINE_DSP_CORE_POLYPHASE_RESAMPLE_H_
