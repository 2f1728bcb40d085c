#include "speech/velko/engine/ling_arch/diphone_boundary_calculator.h"

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

bool DiphoneBoundaryCalculator::CheckBoundaryTime(float phoneme_start, float phoneme_end,
                                                  const float* state_boundaries, int n) {
  if (n < 1) {
    if (phoneme_end > phoneme_start) return true;
    LOG_ERROR("phoneme_end <= phoneme_start (%f > %f)", phoneme_end, phoneme_start);
    return false;
  }
  bool rising = true;
  if (phoneme_start >= state_boundaries[0]) {
    LOG_ERROR("state_boundaries[0] <= phoneme_start (%f <= %f)", state_boundaries[0],
              phoneme_start);
    rising = false;
  }
  for (int i = 1; i < n; ++i) {
    if (state_boundaries[i - 1] >= state_boundaries[i]) {
      LOG_ERROR("state_boundaries[%d] <= state_boundaries[%d] (%f <= %f)", i, i - 1,
                state_boundaries[i], state_boundaries[i - 1]);
      rising = false;
    }
  }
  if (state_boundaries[n - 1] >= phoneme_end) {
    LOG_ERROR("phoneme_end <= state_boundaries[%d] (%f <= %f)", n - 1, phoneme_end,
              state_boundaries[n - 1]);
    rising = false;
  }
  return rising;
}

bool DiphoneBoundaryCalculator::RunInternal(float phoneme_start, float phoneme_end,
                                            bool use_state_boundaries,
                                            const float* state_boundaries, int n, float* boundary) {
  if (!CheckBoundaryTime(phoneme_start, phoneme_end, state_boundaries, n)) return false;
  float start = phoneme_start, end = phoneme_end;
  if (use_state_boundaries && n > 0) {
    const int middle = n / 2;
    if (middle > 0) start = state_boundaries[middle - 1];
    end = state_boundaries[middle];
  }
  *boundary = (start + end) * 0.5f;
  return true;
}

}  // namespace speech::velko
