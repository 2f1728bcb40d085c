#include "speech/velko/engine/dsp/core/piecewise_linear_regression.h"

#include <algorithm>

#include "speech/portable/compat/logging.h"
#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko::sigmod {

bool ConstructPiecewiseLinearRegressionBaseMatrix(const std::vector<float>& data_x,
                                                  const std::vector<float>& knots,
                                                  Eigen::MatrixXf* base) {
  base->resize(knots.size(), data_x.size());
  for (size_t k = 0; k < knots.size(); ++k) {
    const bool is_first = k == 0, is_last = k + 1 == knots.size();
    int reached = 0;
    for (size_t j = 0; j < data_x.size(); ++j) {
      const float x = data_x[j];
      const float left = is_first ? data_x.front() : knots[k - 1];
      const float right = is_last ? data_x.back() : knots[k + 1];
      float weight = 1.0f;
      if (x <= knots[k]) {
        if (!is_first) weight = std::max(0.0f, (x - left) / (knots[k] - left));
      } else {
        if (!is_last) weight = std::max(0.0f, (right - x) / (right - knots[k]));
      }
      (*base)(k, j) = weight;
      reached += left < x && x <= right;
    }
    if (reached < 2) {
      LOG_ERROR("not enough data points to estimate piecewise linear regression matrix");
      return false;
    }
  }
  return true;
}

bool PiecewiseLinearRegressionEstimationSecure(const std::vector<float>& data_x,
                                               const std::vector<float>& data_y,
                                               const std::vector<float>&, std::vector<float>*,
                                               std::vector<float>*) {
  SOFT_CHECK_CMP(data_x.size(), data_y.size(), ==);
  LOG_ERROR("piecewise linear regression is not supported in Android - yet...");
  return false;
}

}  // namespace speech::velko::sigmod
