#include "speech/velko/engine/dsp/core/mcep_converter.h"

#include <Eigen/LU>
#include <cmath>

#include "speech/portable/compat/logging.h"
#include "speech/velko/engine/dsp/core/allpass_warping.h"

namespace speech::velko {

// With C the cosines cos(m w~) of the warped frequencies w~, and V the diagonal of the slopes
// dw~/dw, the weighted least-squares inverse of C is (C' V C)^-1 C' V.
bool McepConverter::Initialize(int freq_size, int mcep_size, float alpha) {
  SOFT_CHECK_CMP(freq_size, 1, >);
  SOFT_CHECK_CMP(freq_size, 1 << 14, <=);
  SOFT_CHECK_CMP(mcep_size, 0, >);
  cc_lm_.resize(freq_size, mcep_size);
  Eigen::VectorXf slopes(freq_size);
  for (int k = 0; k < freq_size; ++k) {
    const float frequency = static_cast<float>(M_PI / (freq_size - 1)) * k;
    const float warped = AllpassWarp(frequency, alpha);
    for (int m = 0; m < mcep_size; ++m) cc_lm_(k, m) = std::cos(warped * m);
    slopes(k) = (1 - alpha * alpha) / (1 + alpha * alpha - 2 * alpha * std::cos(frequency));
  }
  const Eigen::MatrixXf weighted = cc_lm_.transpose() * slopes.asDiagonal();
  const Eigen::MatrixXf gram = weighted * cc_lm_;
  cc_ml_ = gram.cast<double>().inverse().cast<float>() * weighted;

  const Eigen::MatrixXf identity = Eigen::MatrixXf::Identity(mcep_size, mcep_size);
  const float error = (cc_ml_ * cc_lm_ - identity).cwiseAbs().maxCoeff<Eigen::PropagateNaN>();
  SOFT_CHECK_CMP_MSG(error, 0.01f, <=,
                     freq_size << " frequencies are too few for " << mcep_size << " coefficients");
  return true;
}

}  // namespace speech::velko
