#include "speech/velko/engine/dsp/core/piecewise_linear_regression.h"

#include <gmock/gmock.h>

#include "base/testing/captured_log.h"

namespace speech::velko::sigmod {
namespace {

TEST(PiecewiseLinearRegression, BaseMatrixHoldsTheKnotsWeights) {
  Eigen::MatrixXf base;
  ASSERT_TRUE(ConstructPiecewiseLinearRegressionBaseMatrix({0, 1, 2, 3, 4}, {1, 3}, &base));
  Eigen::MatrixXf expected(2, 5);
  expected << 1, 1, 0.5, 0, 0,  //
      0, 0, 0.5, 1, 1;
  EXPECT_EQ(base, expected);
}

TEST(PiecewiseLinearRegression, EveryKnotNeedsTwoPoints) {
  CapturedLog log;
  Eigen::MatrixXf base;
  EXPECT_FALSE(ConstructPiecewiseLinearRegressionBaseMatrix({0, 1, 2, 3, 4}, {1, 3, 3.5}, &base));
  EXPECT_FALSE(ConstructPiecewiseLinearRegressionBaseMatrix({}, {1}, &base));
  EXPECT_THAT(log.text(), testing::HasSubstr("not enough data points"));
}

}  // namespace
}  // namespace speech::velko::sigmod
