#include "speech/velko/engine/hmm/core/utterance/linear_spline.h"

#include <gtest/gtest.h>

namespace speech::velko::hmm {
namespace {

TEST(EvaluateLinearSpline, GoesOnBeyondItsKnots) {
  const std::vector<float> x = {0, 10, 20}, y = {0, 1, 3};
  for (const auto& [t, value] : {std::pair(-10, -1.0f),
                                 {0, 0.0f},
                                 {5, 0.5f},
                                 {10, 1.0f},
                                 {15, 2.0f},
                                 {20, 3.0f},
                                 {25, 4.0f}}) {
    EXPECT_FLOAT_EQ(EvaluateLinearSpline(x, y, t), value) << t;
  }
  EXPECT_EQ(EvaluateLinearSpline({5}, {2}, 100), 2);
  EXPECT_EQ(EvaluateLinearSpline({}, {}, 1), 0);
}

}  // namespace
}  // namespace speech::velko::hmm
