#include "base/fast_math.h"

#include <cmath>

const FastMathDClass FastMathDInstance;
const FastMathClass FastMathInstance;

FastMathDClass::FastMathDClass() {
  constexpr double kLog2E = 1.4426950408889634;
  for (int i = 0; i < 128; ++i) {
    log2_[i] = std::log(1.0 + i / 128.0) * kLog2E;
    const double rise = std::log(1.0 + (i + 1) / 128.0) * kLog2E - log2_[i];
    log2_slope13_[i] = std::ldexp(rise, -13);
    log2_slope44_[i] = std::ldexp(rise, -44);
    exp2_[i] = std::pow(2.0, i / 128.0);
    exp2_mantissa20_[i] = static_cast<uint32_t>(std::ldexp(exp2_[i] - 1.0, 20));
  }
  exp2_chord_slope_ = std::ldexp(std::pow(2.0, 1.0 / 128.0) - 1.0, -31);
}

FastMathClass::FastMathClass() {
  for (int i = 0; i < 128; ++i) {
    exp2_mantissa23_[i] = static_cast<uint32_t>(std::ldexp(std::pow(2.0, i / 128.0) - 1.0, 23));
  }
  for (int j = 0; j < 256; ++j) {
    exp2_fine_[j] = static_cast<float>(std::pow(2.0, std::ldexp(j, -15)));
  }
}
