#include <gmock/gmock.h>

#include <cmath>
#include <random>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/dsp/core/interpolator_base.h"
#include "speech/velko/engine/dsp/core/interpolator_splines.h"

namespace speech::velko::sigmod {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(Interpolator, FindsTheIntervalWhateverTheOrderOfTheQueries) {
  std::vector<float> x, y;
  for (int i = 0; i < 20; ++i) {
    x.push_back(i * i);
    y.push_back(i % 2 == 0 ? i : -i);
  }
  InterpolatorLinear<float> curve;
  ASSERT_TRUE(curve.Initialize(x, y));
  std::minstd_rand random(1);
  for (int n = 0; n < 2000; ++n) {
    const float at = static_cast<float>(random() % 4000) / 10 - 20;
    size_t low = 0;
    while (low + 2 < x.size() && x[low + 1] < at) ++low;
    const float share = std::clamp((at - x[low]) / (x[low + 1] - x[low]), 0.0f, 1.0f);
    ASSERT_NEAR(curve.Interpolate(at), y[low] + share * (y[low + 1] - y[low]), 1e-4) << at;
  }
}

TEST(Interpolator, SmallTables) {
  const std::vector<float> x = {3}, y = {7};
  InterpolatorLinear<float> curve;
  EXPECT_EQ(curve.Interpolate(1), 0);
  EXPECT_TRUE(curve.Initialize(x, y));
  EXPECT_EQ(curve.Interpolate(1), 7);
  EXPECT_EQ(curve.Interpolate(NAN), 7);
}

TEST(Interpolator, RefusesBadTablesButKeepsThem) {
  struct {
    std::vector<float> x;
    const char* message;
  } const cases[] = {
      {{0, 0, 1}, "contain equal values (X[1] <= X[0]) (0.00000e+00 <= 0.00000e+00)"},
      {{0, NAN, 2}, "NaN found in x_data[1]"},
      {{0, 1, NAN}, "NaN found in last element of x_data: x_data[2]"},
      {{}, "no points"},
      {{1, 2}, "condition failed: x_data.size() (2) == y_data.size() ("},
  };
  const std::vector<float> y = {10, 20, 30};
  for (const auto& test : cases) {
    CapturedLog log;
    InterpolatorLinear<float> curve;
    const std::vector<float> no_y;
    EXPECT_FALSE(curve.Initialize(test.x, test.x.empty() ? no_y : y));
    EXPECT_THAT(log.text(), HasSubstr(test.message));
  }
  CapturedLog log;
  InterpolatorLinear<float> curve;
  const std::vector<float> x = {0, 2, 2};
  EXPECT_FALSE(curve.Initialize(x, y));
  EXPECT_EQ(curve.Interpolate(1), 15);
}

TEST(Interpolator, VoicemodHoldsAnEighthAtEachEnd) {
  const std::vector<float> x = {0, 8}, y = {0, 1};
  InterpolatorVoicemod<float> curve;
  ASSERT_TRUE(curve.Initialize(x, y));
  EXPECT_EQ(curve.Interpolate(1), 0);
  EXPECT_FLOAT_EQ(curve.Interpolate(2.5), 0.25);
  EXPECT_FLOAT_EQ(curve.Interpolate(4), 0.5);
  EXPECT_EQ(curve.Interpolate(7), 1);
}

TEST(Interpolator, SamplesAGrid) {
  std::vector<float> output(3);
  EXPECT_TRUE((Interpolate<float, InterpolatorLinear<float>>({0, 1}, {0, 2}, 0, 0.5, &output)));
  EXPECT_THAT(output, ElementsAre(0, 1, 2));
  CapturedLog log;
  EXPECT_FALSE((Interpolate<float, InterpolatorVoicemod<float>>({0, 1}, {0}, 0, 0.5, &output)));
  EXPECT_THAT(output, ElementsAre(0, 1, 2));
}

TEST(Interpolator, EvenlySpacedPoints) {
  const float y[] = {1, 3, -1};
  const std::pair<float, float> cases[] = {{-1, 1},    {0.5f, 2}, {1, 3},
                                           {1.75f, 0}, {2, -1},   {9, -1}};
  for (const auto& [x, expected] : cases) EXPECT_EQ(InterpolateEvenly(y, 3, x), expected) << x;
  EXPECT_EQ(InterpolateEvenly(y, 1, 0.5f), 1);
}

TEST(InterpolatorSplines, IsSmoothAndNatural) {
  const std::vector<float> x = {0, 1, 2}, y = {0, 1, 0};
  InterpolatorSplines curve;
  ASSERT_TRUE(curve.Initialize(x, y));
  EXPECT_THAT(curve.spline_coefficients(), ElementsAre(0, -1.5, 0));
  EXPECT_FLOAT_EQ(curve.Interpolate(0.5), 0.6875);
  EXPECT_FLOAT_EQ(curve.Interpolate(1), 1);

  // Uneven points: slope and curvature are the same on both sides of each.
  const std::vector<float> x2 = {0, 1, 3, 4, 7}, y2 = {1, 3, -2, 0, 5};
  ASSERT_TRUE(curve.Initialize(x2, y2));
  const double h = 1.0 / 64;
  for (int j = 1; j < 4; ++j) {
    const auto at = [&](double offset) {
      return static_cast<double>(curve.Interpolate(static_cast<float>(x2[j] + offset)));
    };
    const double left = (3 * at(0) - 4 * at(-h) + at(-2 * h)) / (2 * h);
    const double right = (-3 * at(0) + 4 * at(h) - at(2 * h)) / (2 * h);
    EXPECT_NEAR(left, right, 0.01) << j;
    EXPECT_NEAR((at(-h) - 2 * at(0) + at(h)) / (h * h) / 2, curve.spline_coefficients()[j], 0.05);
  }
}

TEST(InterpolatorSplines, JoinsTwoPointsByALine) {
  CapturedLog log;
  const std::vector<float> x = {0, 1}, y = {0, 2};
  InterpolatorSplines curve;
  EXPECT_FALSE(curve.Initialize(x, y));
  EXPECT_THAT(log.text(), HasSubstr("insufficient number of points (2) for splines interpolation. "
                                    "At least 3 are needed. x_data = { 0.000000 1.000000 }, "
                                    "y_data = { 0.000000 2.000000 }"));
  EXPECT_EQ(curve.Interpolate(0.5), 1);
}

}  // namespace
}  // namespace speech::velko::sigmod
