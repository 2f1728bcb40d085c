// Between a log spectrum and its mel-cepstrum.

#ifndef SPEECH_VELKO_ENGINE_DSP_CORE_MCEP_CONVERTER_H_
#define SPEECH_VELKO_ENGINE_DSP_CORE_MCEP_CONVERTER_H_

#include <Eigen/Core>
#include <vector>

namespace speech::velko {

// The matrix from mel-cepstra of this size to the log spectrum at some frequencies, in radians.
Eigen::MatrixXf McepToLogSpectrum(const std::vector<float>& frequencies, int mcep_size,
                                  float alpha);

// The matrix back, to the mel-cepstrum that comes nearest to any log spectrum. What it misses
// counts evenly over the warped frequency axis, if the frequencies are evenly spaced. Fails, and
// logs why, when they are too few to tell the coefficients apart.
bool LogSpectrumToMcep(const std::vector<float>& frequencies, int mcep_size, float alpha,
                       Eigen::MatrixXf* matrix);

// Both matrices. The log spectrum is sampled at freq_size frequencies
// from 0 to half the sample rate, evenly spaced; alpha is the warping of the mel-cepstrum.
class McepConverter {
 public:
  // Fails, and logs why, when the grid is too coarse to tell mcep_size coefficients apart.
  bool Initialize(int freq_size, int mcep_size, float alpha);

  // From the mel-cepstrum to the log spectrum.
  const Eigen::MatrixXf& cc_lm() const { return cc_lm_; }
  // Back.
  const Eigen::MatrixXf& cc_ml() const { return cc_ml_; }

 private:
  Eigen::MatrixXf cc_lm_;
  Eigen::MatrixXf cc_ml_;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_DSP_CORE_MCEP_CONVERTER_H_
