#include "speech/velko/engine/dsp/core/basic.h"

#include <gmock/gmock.h>

#include <cmath>
#include <thread>

#include "base/testing/captured_log.h"

namespace speech::velko::sigmod {
namespace {

using testing::ElementsAre;

TEST(Basic, Integers) {
  EXPECT_EQ(GreatestCommonDivisor(16000, 22050), 50);
  EXPECT_EQ(GreatestCommonDivisor(0, 5), -1);
  EXPECT_EQ(GreatestCommonDivisor(7, -3), -1);

  EXPECT_EQ(UpperPowerOfTwo(0), 1u);
  EXPECT_EQ(UpperPowerOfTwo(1), 1u);
  EXPECT_EQ(UpperPowerOfTwo(1024), 1024u);
  EXPECT_EQ(UpperPowerOfTwo(1025), 2048u);
  EXPECT_EQ(UpperPowerOfTwo(0x80000001), 0u);
}

TEST(Basic, BitStrings) {
  EXPECT_EQ(ToBitString(-2.5f), "1:10000000:01000000000000000000000");
  EXPECT_EQ(ToBitString(5u), "00000000000000000000000000000101");
}

TEST(Basic, SolvesSymmetricTriDiagonalSystems) {
  const double diagonal[] = {4, 5, 6, 7}, off_diagonal[] = {1, -2, 3};
  const double expected[] = {1, -2, 3, 0.5};
  const double rhs[] = {4 * 1 - 2, 1 - 10 - 6, 4 + 18 + 1.5, 9 + 3.5};
  double solution[4];
  SolveLinearSystem_TriDiagonalSymmetric(diagonal, off_diagonal, rhs, solution, 4);
  for (int i = 0; i < 4; ++i) EXPECT_NEAR(solution[i], expected[i], 1e-12);

  SolveLinearSystem_TriDiagonalSymmetric(diagonal, nullptr, rhs, solution, 1);
  EXPECT_DOUBLE_EQ(solution[0], 0.5);
}

TEST(Basic, Fades) {
  std::vector<int16_t> samples = {-100, 100, 100, 100, 100, 100};
  EXPECT_TRUE(ApplyFadeOut(1, 5, &samples));
  EXPECT_THAT(samples, ElementsAre(-100, 100, 75, 50, 25, 0));
  EXPECT_TRUE(ApplyFadeIn(0, 2, &samples));
  EXPECT_THAT(samples, ElementsAre(0, 50, 75, 50, 25, 0));

  CapturedLog log;
  EXPECT_FALSE(ApplyFadeOut(-1, 2, &samples));
  EXPECT_FALSE(ApplyFadeOut(0, 6, &samples));
  EXPECT_FALSE(ApplyFadeOut(2, 2, &samples));
  EXPECT_THAT(samples, ElementsAre(0, 50, 75, 50, 25, 0));
}

TEST(Basic, ChecksBounds) {
  CapturedLog log;
  EXPECT_TRUE(IsVectorWithinBounds({}, 0, 1));
  EXPECT_TRUE(IsVectorWithinBounds({0, 1}, 0, 1));
  EXPECT_FALSE(IsVectorWithinBounds({0.5f, 2}, 0, 1));
  EXPECT_THAT(log.text(),
              testing::HasSubstr("vector[1] = 2.000000 is out of bounds: [ 0.000000 1.000000 ]"));
  EXPECT_FALSE(IsVectorWithinBounds({NAN}, 0, 1));
}

TEST(Basic, MergesPointsOfEqualAbscissa) {
  std::vector<float> x = {0, 1, 1, 2, 3, 3, 3}, y = {5, 2, 4, 9, 1, 2, 6};
  EXPECT_TRUE(FixDuplicateXAxisEntries(&x, &y));
  EXPECT_THAT(x, ElementsAre(0, 1, 2, 3));
  EXPECT_THAT(y, ElementsAre(5, 3, 9, 3));

  CapturedLog log;
  y.pop_back();
  EXPECT_FALSE(FixDuplicateXAxisEntries(&x, &y));
}

TEST(Timer, AddsUpWhatItRan) {
  Timer timer;
  EXPECT_EQ(timer.Stop(), 0.0);
  timer.Start();
  std::this_thread::sleep_for(std::chrono::milliseconds(3));
  timer.Start();
  const double first = timer.Stop();
  EXPECT_GE(first, 3.0);
  EXPECT_EQ(first, std::floor(first));
  EXPECT_EQ(timer.Stop(), first);
}

}  // namespace
}  // namespace speech::velko::sigmod
