// PulseExcitation: pulses in voiced frames, noise in the others. Pulses alone buzz, so the high
// frequencies of voiced frames may turn to noise, too.

#ifndef SPEECH_VELKO_ENGINE_HMM_DSP_PULSE_EXCITATION_H_
#define SPEECH_VELKO_ENGINE_HMM_DSP_PULSE_EXCITATION_H_

#include <cstddef>
#include <cstdint>

#include "speech/velko/engine/hmm/dsp/excitation.h"

namespace speech::velko::hmm::dsp {

// Noise with mean 0 and variance 1, always the same.
class GaussianNoise {
 public:
  float operator()();

 private:
  float Fraction();  // from -1 to 1

  uint32_t state_ = 1;
  bool has_second_ = false;
  float second_ = 0.0f;  // values are made in pairs
};

// Both have a mean power of 1. The period glides from that of the last frame to that of this one,
// so the first voiced frame after noise is noise, too.
class PulseExcitation : public Excitation {
 public:
  // At half_noise_frequency, half the power of voiced frames is noise; below it less, above it
  // more. 0 is for pulses alone.
  PulseExcitation(int sample_rate, int frame_period, float half_noise_frequency = 0.0f);

  void GenerateFrame(const SpeechParameters& parameters, float* samples) override {
    Generate(parameters.f0s[frame_++], samples);
  }
  void Generate(float f0, float* samples);

 private:
  float MixWithNoise(float pulse);

  const int sample_rate_;
  const int frame_period_;
  const float low_pass_factor_;  // 0 for no noise
  size_t frame_ = 0;
  float period_ = -1.0f;  // at the end of the last frame: 0 for noise, -1 before the first frame
  float phase_ = 0.0f;    // samples since the last pulse
  float low_pass_state_ = 0.0f;
  GaussianNoise noise_;
};

}  // namespace speech::velko::hmm::dsp

#endif  // SPEECH_VELKO_ENGINE_HMM_DSP_PULSE_EXCITATION_H_
