#include "speech/velko/engine/dsp/core/band_ap_transform.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(BandApTransform, SharesOfTheWarpedBands) {
  BandApTransformPiecewiseLinearFrequencyWarping warping(16000);
  ASSERT_TRUE(warping.Initialize());
  Eigen::MatrixXf expected(5, 5), transform;
  const auto expect_near = [&] {
    EXPECT_LT((transform - expected).cwiseAbs().maxCoeff(), 1e-3) << transform;
  };
  expected.setIdentity();
  ASSERT_TRUE(warping.ComputeTransformMatrix(1, &transform));
  expect_near();
  ASSERT_TRUE(warping.ComputeTransformMatrix({}, {}, &transform));
  expect_near();

  expected << 1, 0, 0, 0, 0, .25, .75, 0, 0, 0, 0, .25, .75, 0, 0, 0, 0, .5, .5, 0, 0, 0, 0, .75,
      .25;
  ASSERT_TRUE(warping.ComputeTransformMatrix(1.25f, &transform));
  expect_near();
  expected << 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0;
  ASSERT_TRUE(warping.ComputeTransformMatrix(2, &transform));
  expect_near();
  // Up to 4000 Hz as above, then back to the top.
  expected.row(3) << 0, 0, 0, 1, 0;
  expected.row(4) << 0, 0, 0, 0, 1;
  ASSERT_TRUE(warping.ComputeTransformMatrix({0, 1000, 2000}, {0, 2000, 4000}, &transform));
}

TEST(BandApTransform, RefusesWhatIsNoWarping) {
  CapturedLog log;
  BandApTransformPiecewiseLinearFrequencyWarping warping(16000);
  ASSERT_TRUE(warping.Initialize());
  const Eigen::MatrixXf former = Eigen::MatrixXf::Constant(1, 1, 7);
  Eigen::MatrixXf transform = former;
  EXPECT_FALSE(warping.ComputeTransformMatrix({1000}, {}, &transform));
  EXPECT_THAT(log.text(), testing::HasSubstr("Error: !(source_freq.size() == target_freq.size())"));
  EXPECT_FALSE(warping.ComputeTransformMatrix({2000, 1000}, {1000, 2000}, &transform));
  EXPECT_FALSE(warping.ComputeTransformMatrix({9000}, {1000}, &transform));
  for (const float factor : {0.0f, -1.0f, INFINITY, NAN}) {
    EXPECT_FALSE(warping.ComputeTransformMatrix(factor, &transform));
  }
  EXPECT_EQ(transform, former);
  EXPECT_FALSE(BandApTransformPiecewiseLinearFrequencyWarping(44100).Initialize());
}

}  // namespace
}  // namespace speech::velko
