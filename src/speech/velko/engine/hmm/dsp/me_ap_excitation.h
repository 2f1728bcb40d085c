// MeApExcitation: an excitation of pulses and noise, mixed for every frequency as the voice's
// aperiodicities say.
//
//   MeApExcitation excitation(16000, 80);
//   if (!excitation.Init()) return false;
//   for (size_t i = 0; i < f0s.size(); ++i) {
//     excitation.GenerateFrame(f0s, aperiodicities, false, samples);
//   }

#ifndef SPEECH_VELKO_ENGINE_HMM_DSP_ME_AP_EXCITATION_H_
#define SPEECH_VELKO_ENGINE_HMM_DSP_ME_AP_EXCITATION_H_

#include <cstddef>
#include <optional>
#include <vector>

#include "speech/velko/engine/dsp/core/fft.h"
#include "speech/velko/engine/hmm/dsp/aperiodicity.h"

namespace speech::velko::dsp::me {

// The aperiodicities of all frames, one row after the other.
struct AperiodicityRows {
  const float* data;
  size_t row_size;
  ApType type;
};

// For one utterance.
class MeApExcitation {
 public:
  // A frame lasts frame_period samples.
  MeApExcitation(int sample_rate, int frame_period)
      : sample_rate_(sample_rate), frame_period_(frame_period), bands_(sample_rate) {}
  MeApExcitation(const MeApExcitation&) = delete;
  MeApExcitation& operator=(const MeApExcitation&) = delete;

  // Logs and returns false unless the sample rate is 16000 or 22050.
  bool Init();

  // Gives the next frame_period samples. f0s has the pitch of every frame in Hz, 0 for unvoiced.
  // A silent frame has no pulses, and hardly any noise.
  //
  // Pulses begin before their time, so the frames come late by one: the first comes twice, and
  // call i, counted from 0, gives frame i - 1. It takes the aperiodicities up to those of frame i.
  void GenerateFrame(const std::vector<float>& f0s, const AperiodicityRows& aperiodicities,
                     bool is_silent, float* samples);

 private:
  size_t FrameAt(double position, const std::vector<float>& f0s) const;
  float Period(float f0) const;
  void AddPulse(double position, float period, const float* aperiodicity, ApType type);
  void MakePulse(int length);
  void MakeNoiseBurst(int length);

  const int sample_rate_;
  const int frame_period_;
  ApBands bands_;
  std::optional<AperiodicityConverter> converter_;
  std::vector<float> window_;             // of a pulse's waveform, whose middle is its centre
  std::vector<cmplx<float>> dispersion_;  // of the pulses

  // From the start of the frame that comes next.
  size_t frame_ = 0;
  bool is_first_ = true;
  double position_ = 0.0;      // of the next pulse
  std::vector<float> pulses_;  // the sum of all pulses so far

  // Kept for their memory.
  std::vector<float> signal_;
  std::vector<cmplx<float>> pulse_, noise_;
};

}  // namespace speech::velko::dsp::me

#endif  // SPEECH_VELKO_ENGINE_HMM_DSP_ME_AP_EXCITATION_H_
