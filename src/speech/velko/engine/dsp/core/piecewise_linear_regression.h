// Fits of a curve that is straight between given knots.

#ifndef SPEECH_VELKO_ENGINE_DSP_CORE_PIECEWISE_LINEAR_REGRESSION_H_
#define SPEECH_VELKO_ENGINE_DSP_CORE_PIECEWISE_LINEAR_REGRESSION_H_

#include <Eigen/Core>
#include <vector>

namespace speech::velko::sigmod {

// Row k holds, for every point of data_x, the weight of knot k in the value there: 1 at the knot,
// falling to 0 at its neighbours, and 1 beyond the first and the last. Logs and returns false
// when a knot reaches fewer than two points.
bool ConstructPiecewiseLinearRegressionBaseMatrix(const std::vector<float>& data_x,
                                                  const std::vector<float>& knots,
                                                  Eigen::MatrixXf* base);

// Always logs and returns false: this engine has no estimation, and its callers go on without.
bool PiecewiseLinearRegressionEstimationSecure(const std::vector<float>& data_x,
                                               const std::vector<float>& data_y,
                                               const std::vector<float>& knots,
                                               std::vector<float>* knot_values,
                                               std::vector<float>* fitted_values);

}  // namespace speech::velko::sigmod

#endif  // SPEECH_VELKO_ENGINE_DSP_CORE_PIECEWISE_LINEAR_REGRESSION_H_
