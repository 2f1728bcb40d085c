#include "speech/velko/engine/dsp/core/cosines.h"

namespace speech::velko {

// Clenshaw's recurrence.
COSINE_KERNEL
void SumCosineSeries(const float* coefficients, size_t count, const float* cosines, size_t n,
                     float* sums) {
  for (size_t start = 0; start < n; start += kCosineBlock) {
    const float* const x = cosines + start;
    float b1[kCosineBlock] = {}, b2[kCosineBlock] = {};
    for (size_t m = count; m-- > 1;) {
      for (size_t i = 0; i < kCosineBlock; ++i) {
        const float b = coefficients[m] + 2.0f * x[i] * b1[i] - b2[i];
        b2[i] = b1[i];
        b1[i] = b;
      }
    }
    const float first = count == 0 ? 0.0f : coefficients[0];
    for (size_t i = 0; i < kCosineBlock; ++i) sums[start + i] = first + x[i] * b1[i] - b2[i];
  }
}

}  // namespace speech::velko
