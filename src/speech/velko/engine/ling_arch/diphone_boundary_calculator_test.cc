#include "speech/velko/engine/ling_arch/diphone_boundary_calculator.h"

#include <gmock/gmock.h>

#include <vector>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

using testing::AllOf;
using testing::HasSubstr;

TEST(DiphoneBoundaryCalculator, HalvesThePhonemeOrItsMiddleState) {
  const struct {
    std::vector<float> states;
    float with_states;
  } cases[] = {
      {{}, 2}, {{1}, 0.5f}, {{1, 2, 3}, 1.5f}, {{0.5f, 1, 2, 3}, 1.5f}, {{1, 2, 3, 3.5f}, 2.5f}};
  for (const auto& test : cases) {
    float boundary = -1;
    EXPECT_TRUE(DiphoneBoundaryCalculator::Run(0, 4, true, test.states, &boundary));
    EXPECT_EQ(boundary, test.with_states);
    EXPECT_TRUE(DiphoneBoundaryCalculator::Run(0, 4, false, test.states, &boundary));
    EXPECT_EQ(boundary, 2);
  }
}

TEST(DiphoneBoundaryCalculator, RefusesTimesThatDoNotRise) {
  const CapturedLog log;
  float boundary = -1;
  const auto run = [&boundary](const std::vector<float>& states, float end) {
    return DiphoneBoundaryCalculator::Run(0, end, false, states, &boundary);
  };
  EXPECT_FALSE(run({}, 0));
  EXPECT_FALSE(run({0, 2, 1, 4}, 4));
  EXPECT_EQ(boundary, -1);
  EXPECT_THAT(log.text(),
              AllOf(HasSubstr("phoneme_end <= phoneme_start (0.000000 > 0.000000)"),
                    HasSubstr("state_boundaries[0] <= phoneme_start (0.000000 <= 0.000000)"),
                    HasSubstr("state_boundaries[2] <= state_boundaries[1] (1.000000 <= 2.000000)"),
                    HasSubstr("phoneme_end <= state_boundaries[3] (4.000000 <= 4.000000)")));
}

}  // namespace
}  // namespace speech::velko
