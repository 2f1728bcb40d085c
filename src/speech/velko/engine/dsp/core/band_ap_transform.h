// BandApTransformPiecewiseLinearFrequencyWarping: what a warped frequency axis does to
// aperiodicities, which are known for whole bands only.

#ifndef SPEECH_VELKO_ENGINE_DSP_CORE_BAND_AP_TRANSFORM_H_
#define SPEECH_VELKO_ENGINE_DSP_CORE_BAND_AP_TRANSFORM_H_

#include <Eigen/Core>
#include <vector>

#include "speech/velko/engine/dsp/core/ap_bands.h"

namespace speech::velko {

class BandApTransformPiecewiseLinearFrequencyWarping {
 public:
  explicit BandApTransformPiecewiseLinearFrequencyWarping(int sample_rate) : bands_(sample_rate) {}

  // Logs and returns false when the sample rate has no bands.
  bool Initialize();

  // Gives the matrix that turns the bands' values into those of the warped voice: the share that
  // each former band has in a band. Frequencies move from source_freq[i] to target_freq[i], in Hz,
  // and between these points, 0 Hz and half the sample rate by straight lines. Logs and returns
  // false, with the matrix as it was, when the source frequencies don't ascend.
  bool ComputeTransformMatrix(std::vector<float> source_freq, std::vector<float> target_freq,
                              Eigen::MatrixXf* transform) const;
  // The same for frequencies that are all scaled by a factor.
  bool ComputeTransformMatrix(float factor, Eigen::MatrixXf* transform) const;

 private:
  dsp::me::ApBands bands_;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_DSP_CORE_BAND_AP_TRANSFORM_H_
