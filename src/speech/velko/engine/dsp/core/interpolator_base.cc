#include "speech/velko/engine/dsp/core/interpolator_base.h"

#include <cmath>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko::sigmod {
namespace {

template <typename T>
bool CheckIncreasing(const T* x_data, size_t num_points) {
  if (num_points == 0) {
    LOG_ERROR("InterpolatorBase::Initialize: no points");
    return false;
  }
  const int last = static_cast<int>(num_points) - 1;
  for (int i = 0; i < last; ++i) {
    if (x_data[i] >= x_data[i + 1]) {
      LOG_ERROR(
          "InterpolatorBase::Initialize: xData are not ordered or contain equal values "
          "(X[%d] <= X[%d]) (%.5e <= %.5e)",
          i + 1, i, static_cast<double>(x_data[i + 1]), static_cast<double>(x_data[i]));
      return false;
    }
    if (std::isnan(x_data[i])) {
      LOG(ERROR) << "NaN found in x_data[" << i << "]";
      return false;
    }
  }
  if (std::isnan(x_data[last])) {
    LOG(ERROR) << "NaN found in last element of x_data: x_data[" << last << "]";
    return false;
  }
  return true;
}

}  // namespace

bool CheckAbscissae(const float* x_data, size_t num_points) {
  return CheckIncreasing(x_data, num_points);
}
bool CheckAbscissae(const double* x_data, size_t num_points) {
  return CheckIncreasing(x_data, num_points);
}

}  // namespace speech::velko::sigmod
