#include "speech/velko/engine/dsp/core/fft.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/dsp/core/random_fraction.h"

namespace speech::velko::dsp {
namespace {

template <typename T>
class Fft : public testing::Test {
 protected:
  using Numbers = std::vector<cmplx<T>>;

  Numbers RandomNumbers(size_t n) {
    Numbers numbers(n);
    for (cmplx<T>& x : numbers) x = {random_() - T(0.5), random_() - T(0.5)};
    return numbers;
  }

  // The sum of x[j] exp(-2 pi i j k / n).
  static cmplx<double> Sum(const Numbers& x, size_t k) {
    cmplx<double> sum = {0, 0};
    for (size_t j = 0; j < x.size(); ++j) {
      const double angle = -2 * M_PI * (j * k % x.size()) / x.size();
      sum = sum + cmplx<double>{x[j].re, x[j].im} * cmplx<double>{std::cos(angle), std::sin(angle)};
    }
    return sum;
  }

  static void ExpectNear(cmplx<T> x, cmplx<double> expected, size_t n) {
    const double tolerance = std::is_same_v<T, float> ? 2e-6 : 8e-15;
    ASSERT_NEAR(x.re, expected.re, tolerance * std::sqrt(n)) << n;
    ASSERT_NEAR(x.im, expected.im, tolerance * std::sqrt(n)) << n;
  }

  RandomFraction random_;
};
using Types = testing::Types<float, double>;
TYPED_TEST_SUITE(Fft, Types);

TYPED_TEST(Fft, AllSizes) {
  for (size_t n = 2; n <= 16384; n *= 2) {
    const auto x = this->RandomNumbers(n);
    auto data = x;
    ASSERT_TRUE(FFT(&data, n));
    for (size_t k = 0; k < n; k += 1 + n / 64) this->ExpectNear(data[k], this->Sum(x, k), n);
    ASSERT_TRUE(IFFT(&data, n));
    for (size_t j = 0; j < n; ++j) this->ExpectNear(data[j], {x[j].re, x[j].im}, 1);
  }
}

TYPED_TEST(Fft, RealValues) {
  for (size_t n = 4; n <= 16384; n *= 2) {
    auto complex = this->RandomNumbers(n);
    std::vector<TypeParam> x(n), y(n);
    for (size_t j = 0; j < n; ++j) {
      x[j] = complex[j].re;
      complex[j].im = 0;
    }
    ASSERT_TRUE(FFT(&complex, n));

    auto work = x;
    std::vector<cmplx<TypeParam>> spectrum(n / 2);
    RealFFT(work.data(), n, spectrum.data());
    this->ExpectNear(spectrum[0], {complex[0].re, complex[n / 2].re}, n);
    for (size_t k = 1; k < n / 2; ++k) {
      this->ExpectNear(spectrum[k], {complex[k].re, complex[k].im}, n);
    }
    RealIFFT(spectrum.data(), n, y.data());
    for (size_t j = 0; j < n; ++j) this->ExpectNear({y[j], 0}, {x[j], 0}, 1);
  }
}

TEST(FFT, AddsZerosAndRefusesMoreThanItsSize) {
  std::vector<cmplx<float>> data(3, {1, 0});
  ASSERT_TRUE(FFT(&data, 8));
  ASSERT_EQ(data.size(), 8u);
  EXPECT_FLOAT_EQ(data[0].re, 3);
  EXPECT_NEAR(data[4].re, 1, 1e-6);

  CapturedLog log;
  for (const size_t n : {0, 1, 4, 12}) {
    EXPECT_FALSE(FFT(&data, n)) << n;
    EXPECT_FALSE(IFFT(&data, n)) << n;
    EXPECT_EQ(data.size(), 8u);
    EXPECT_FLOAT_EQ(data[0].re, 3);
  }
  EXPECT_THAT(log.text(), testing::HasSubstr("FFT: data size > size"));
}

}  // namespace
}  // namespace speech::velko::dsp
