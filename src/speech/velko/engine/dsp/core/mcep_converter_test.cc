#include "speech/velko/engine/dsp/core/mcep_converter.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(McepConverter, MapsLogSpectraToMelCepstraAndBack) {
  constexpr int kFrequencies = 513, kCoefficients = 80;
  constexpr double kAlpha = 0.42;
  McepConverter converter;
  ASSERT_TRUE(converter.Initialize(kFrequencies, kCoefficients, kAlpha));

  Eigen::VectorXf mcep(kCoefficients), spectrum(kFrequencies);
  for (int m = 0; m < kCoefficients; ++m) mcep(m) = std::cos(2.0f * m) / (1 + m);
  for (int k = 0; k < kFrequencies; ++k) {
    const double w = M_PI * k / (kFrequencies - 1);
    const double warped = w + 2 * std::atan(kAlpha * std::sin(w) / (1 - kAlpha * std::cos(w)));
    double sum = 0;
    for (int m = 0; m < kCoefficients; ++m) sum += mcep(m) * std::cos(m * warped);
    spectrum(k) = static_cast<float>(sum);
  }
  EXPECT_LT((converter.cc_lm() * mcep - spectrum).cwiseAbs().maxCoeff(), 1e-4);
  EXPECT_LT((converter.cc_ml() * spectrum - mcep).cwiseAbs().maxCoeff(), 1e-4);
}

TEST(McepConverter, RefusesImpossibleGrids) {
  struct {
    int frequencies, coefficients;
    bool accepted;
  } const cases[] = {{257, 80, true},  {180, 80, true}, {160, 80, false},
                     {129, 80, false}, {60, 80, false}, {25, 10, true},
                     {1, 1, false},    {2, 0, false},   {100000000, 80, false}};
  for (const auto& test : cases) {
    CapturedLog log;
    McepConverter converter;
    EXPECT_EQ(converter.Initialize(test.frequencies, test.coefficients, 0.42f), test.accepted)
        << test.frequencies << " " << log.text();
    EXPECT_EQ(log.records().empty(), test.accepted);
  }
}

}  // namespace
}  // namespace speech::velko
