#include "speech/velko/engine/common/core/wave_data.h"

#include <cstdlib>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

bool WaveData::Equals(const WaveData& other, int tolerance) const {
  if (samples_.size() != other.samples_.size()) {
    LOG_ERROR("Different number of samples");
    return false;
  }
  if (sample_rate_ != other.sample_rate_) {
    LOG_ERROR("Different sample rate");
    return false;
  }
  for (size_t i = 0; i < samples_.size(); ++i) {
    if (std::abs(samples_[i] - other.samples_[i]) > tolerance) {
      LOG_ERROR("Sample %d differs", static_cast<int>(i));
      return false;
    }
  }
  return true;
}

}  // namespace speech::velko
