#include "nlp/fst/binary16.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

using speech::Binary16;

TEST(Binary16, FromFloat) {
  const struct {
    float value;
    uint16_t half;
  } cases[] = {
      {0, 0},
      {-0.0f, 0x8000},
      {1, 0x3c00},
      {-2, 0xc000},
      {1.0009765625f, 0x3c01},
      {1.0004f, 0x3c00},
      {0.1f, 0x2e66},
      {3.14159274f, 0x4248},
      {65504, 0x7bff},
      {65519, 0x7bff},
      {65535.99f, 0x7bff},
      {65536, 0x7c00},
      {-1e30f, 0xfc00},
      {0x1p-14f, 0x0400},
      {0x1.8p-15f, 0x0300},
      {1e-5f, 0x00a7},
      {0x1p-24f, 0x0001},
      {0x1p-25f, 0},
      {-0x1p-30f, 0x8000},
      {0x1p-50f, 0},
      {-std::numeric_limits<float>::denorm_min(), 0x8000},
      {std::numeric_limits<float>::infinity(), 0x7c00},
      {std::numeric_limits<float>::quiet_NaN(), 0x7e00},
  };
  for (const auto& c : cases) EXPECT_EQ(Binary16::FromFloat(c.value), c.half) << c.value;
}

TEST(Binary16, ToFloatOfEveryHalf) {
  for (int half = 0; half < 0x10000; ++half) {
    const float value = Binary16::ToFloat(half);
    // Where functions return floats in x87 registers, NaN gets this bit on the way.
    const int quiet = std::isnan(value) ? 0x200 : 0;
    ASSERT_EQ(Binary16::FromFloat(value) | quiet, half | quiet);

    const int exponent = half >> 10 & 0x1f, fraction = half & 0x3ff;
    const float sign = half & 0x8000 ? -1 : 1;
    const float fast = Binary16::ToFloatFast(half);
    if (exponent == 31) {
      EXPECT_TRUE(fraction == 0 ? value == sign * INFINITY : std::isnan(value)) << half;
      EXPECT_TRUE(fraction == 0 ? fast == value : std::isnan(fast)) << half;
    } else if (exponent == 0) {
      EXPECT_EQ(value, sign * std::ldexp(fraction, -24)) << half;
      EXPECT_TRUE(fast == 0 && std::signbit(fast) == (sign < 0)) << half;
    } else {
      EXPECT_EQ(value, sign * std::ldexp(1024 + fraction, exponent - 25)) << half;
      EXPECT_EQ(fast, value) << half;
    }
  }
}

}  // namespace
