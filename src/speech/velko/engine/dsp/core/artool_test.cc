#include "speech/velko/engine/dsp/core/artool.h"

#include <gmock/gmock.h>

#include <cmath>
#include <complex>

#include "base/testing/captured_log.h"

namespace speech::velko::sigmod {
namespace {

using testing::DoubleNear;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pointwise;

TEST(LevinsonDurbin, FindsTheReflectionCoefficients) {
  const struct {
    std::vector<double> autocorrelation, reflection;
  } cases[] = {
      {{1, 0.5, 0.25}, {-0.5, 0}},
      {{2, 0.8, -0.3, 0.1}, {-0.4, 0.369048, -0.385562}},
      {{1, 1, 1, 1}, {-1, 0, 0}},  // a constant is predicted perfectly at once
  };
  for (const auto& test : cases) {
    const int order = static_cast<int>(test.reflection.size());
    std::vector<double> polynomial(order + 1), reflection(order);
    EXPECT_TRUE(
        LevinsonDurbin(order, test.autocorrelation.data(), polynomial.data(), reflection.data()));
    EXPECT_THAT(reflection, Pointwise(DoubleNear(1e-6), test.reflection));
    EXPECT_THAT(polynomial, Pointwise(DoubleNear(1e-12), ReflectionCoeffsToPolynomial(reflection)));
  }
}

TEST(LevinsonDurbin, PredictsNothingWithoutEnergy) {
  CapturedLog log;
  for (const double energy : {0.0, -1.0, std::nan("")}) {
    const double autocorrelation[] = {energy, 1, 1};
    std::vector<double> polynomial(3, 7), reflection(2, 7);
    EXPECT_FALSE(LevinsonDurbin(2, autocorrelation, polynomial.data(), reflection.data()));
    EXPECT_THAT(polynomial, ElementsAre(1, 0, 0));
    EXPECT_THAT(reflection, ElementsAre(0, 0));
  }
  EXPECT_THAT(log.text(), HasSubstr("LevinsonDurbin: zero energy"));
}

TEST(AutoCorr, LagsBeyondTheSignalAreZero) {
  EXPECT_THAT(AutoCorr({1, 2, 3}, 4), ElementsAre(14, 8, 3, 0, 0));
}

TEST(ReflectionCoeffsToPolynomial, StepsUp) {
  EXPECT_THAT(ReflectionCoeffsToPolynomial({0.5, -0.3, 0.2, 0.7}),
              Pointwise(DoubleNear(1e-12), std::vector<double>{1, 0.43, -0.391, 0.403, 0.7}));
}

TEST(Spectrum2AutoRegressive, RecoversAFilterFromItsSpectrum) {
  for (const size_t num_intervals : {32, 256, 1024}) {
    const std::vector<double> polynomial = {1, -0.5, 0.3};
    std::vector<float> spectrum;
    for (size_t k = 0; k <= num_intervals; ++k) {
      const std::complex<double> z = std::polar(1.0, M_PI * k / num_intervals);
      spectrum.push_back(3 / std::abs(polynomial[0] + polynomial[1] / z + polynomial[2] / z / z));
    }
    Spectrum2AutoRegressive fit(num_intervals, 4);
    std::vector<float> reflection(4);
    EXPECT_NEAR(fit.DurbinRecursion(spectrum, reflection.data()), 3, 1e-5);
    const std::vector<double> coefficients(reflection.begin(), reflection.end());
    EXPECT_THAT(ReflectionCoeffsToPolynomial(coefficients),
                Pointwise(DoubleNear(1e-5), std::vector<double>{1, -0.5, 0.3, 0, 0}));
  }
}

TEST(Spectrum2AutoRegressive, RefusesOtherSizes) {
  CapturedLog log;
  Spectrum2AutoRegressive fit(512, 1);
  float reflection;
  EXPECT_EQ(fit.DurbinRecursion(std::vector<float>(512, 1), &reflection), 0);
  EXPECT_THAT(log.text(), HasSubstr("Incorrect spectrum size: 512"));
}

TEST(ComputePower, IsTheRootMeanSquare) {
  const double signal[] = {3, 4}, weights[] = {1, 0.5};
  EXPECT_DOUBLE_EQ(ComputePower(signal, 2), std::sqrt(12.5));
  EXPECT_DOUBLE_EQ(ComputePower(weights, 1.5, signal, 2), std::sqrt(17 / 1.5));
  EXPECT_EQ(ComputePower(signal, 0), 0);
}

TEST(RemovePreemphasis, SubtractsTheFormerOutput) {
  std::vector<double> signal = {1, 0, 0};
  RemovePreemphasis(-0.5, &signal);
  EXPECT_THAT(signal, ElementsAre(1, 0.5, 0.25));
}

TEST(PowerScaling, ReachesEachMarksGainAtTheMark) {
  std::vector<double> signal(9, 1);
  PowerScaling({2, 6}, {1, 1}, {1, 2}, &signal);
  EXPECT_THAT(signal, ElementsAre(1, 1, 1, 1.25, 1.5, 1.75, 2, 2, 2));
  PowerScaling({2}, {0}, {1}, &signal);
  EXPECT_THAT(signal, testing::Each(0));
}

}  // namespace
}  // namespace speech::velko::sigmod
