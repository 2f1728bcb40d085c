#include "speech/velko/engine/voice_conversion/frequency_warp_and_weight.h"

#include "speech/portable/compat/logging.h"

namespace speech::velko {

bool IsValid(const FrequencyWarpAndWeightTransform& transform) {
  const int num_source_freq = transform.source_frequency_size();
  const int num_target_freq = transform.target_frequency_size();
  const int bias_size = transform.frequency_weighting_size();
  SOFT_CHECK_CMP(num_source_freq, 0, >);
  SOFT_CHECK_CMP(num_target_freq, 0, >);
  SOFT_CHECK_CMP(num_source_freq, num_target_freq, ==);
  SOFT_CHECK_CMP(bias_size, 0, >);
  return true;
}

}  // namespace speech::velko
