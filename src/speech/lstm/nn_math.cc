#include "speech/lstm/nn_math.h"

namespace nn {

// Four columns at a time: `result` is then read and written a quarter as often, and more
// columns gain nothing.
NN_KERNEL void AddProduct(const float* __restrict matrix, size_t stride, size_t rows,
                          size_t columns, const float* __restrict vector,
                          float* __restrict result) {
  size_t c = 0;
  for (; c + 4 <= columns; c += 4) {
    const float* column = matrix + c * stride;
    const float v0 = vector[c], v1 = vector[c + 1], v2 = vector[c + 2], v3 = vector[c + 3];
    for (size_t r = 0; r < rows; ++r) {
      result[r] = result[r] + column[r] * v0 + column[r + stride] * v1 +
                  column[r + 2 * stride] * v2 + column[r + 3 * stride] * v3;
    }
  }
  for (; c < columns; ++c) {
    for (size_t r = 0; r < rows; ++r) result[r] += matrix[c * stride + r] * vector[c];
  }
}

}  // namespace nn
