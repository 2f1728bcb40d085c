#include "speech/velko/engine/unit_selection/dsp/frame_factors.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::Field;
using testing::FloatEq;
using testing::Ge;
using testing::HasSubstr;
using testing::Le;

class FrameFactorsTest : public testing::Test {
 protected:
  FrameFactorsTest() {
    unit_.sampling_rate = 16000;
    unit_.pitchmarks = {40, 80, 400};
  }
  bool Initialize() { return frame_factors_.Initialize(factors_, unit_); }

  UnitAudio unit_;
  ModificationFactors factors_;
  FrameFactors frame_factors_;
};

TEST_F(FrameFactorsTest, FollowTheListsOverTime) {
  factors_.f0 = {1, 2};
  factors_.dur = {12};
  factors_.power = {0.1f};
  ASSERT_TRUE(Initialize());
  EXPECT_THAT(frame_factors_.f0, ElementsAre(FloatEq(1.5), FloatEq(2), FloatEq(2)));
  EXPECT_THAT(frame_factors_.dur, ElementsAre(12, 12, 12));
  EXPECT_THAT(frame_factors_.power, ElementsAre(0.1f, 0.1f, 0.1f));
  EXPECT_TRUE(frame_factors_.pulse_effects.empty());

  factors_ = {};
  ASSERT_TRUE(Initialize());
  EXPECT_THAT(frame_factors_.dur, ElementsAre(1, 1, 1));
}

TEST_F(FrameFactorsTest, RefuseWhatIsOutOfBounds) {
  const struct {
    std::vector<float> ModificationFactors::*list;
    std::vector<float> values;
    const char* message;
  } cases[] = {
      {&ModificationFactors::power, {1, 0.1f}, "factor: power[1] = 0.100000 is out of bounds"},
      {&ModificationFactors::f0, {1, 12}, "factor: f0[1]"},
      {&ModificationFactors::f0, {0}, "factor: f0[0]"},
      {&ModificationFactors::dur, {INFINITY}, "factor: dur[0]"},
      {&ModificationFactors::dur, {NAN}, "factor: dur[0]"},
      {&ModificationFactors::secpulse, {0, 0.6f}, "`secpulse` is out of bounds"},
      {&ModificationFactors::jitter, {-0.1f}, "`jitter` is out of bounds"},
      {&ModificationFactors::shimmer, {0.6f}, "`shimmer` is out of bounds"},
  };
  for (const auto& test : cases) {
    factors_ = {};
    factors_.*test.list = test.values;
    CapturedLog log;
    EXPECT_FALSE(Initialize());
    EXPECT_THAT(log.text(), HasSubstr(test.message));
  }
}

TEST_F(FrameFactorsTest, VaryPulsesTheSameWayEveryTime) {
  factors_.secpulse = {0.2f};
  factors_.jitter = {0.1f, 0.1f};
  ASSERT_TRUE(Initialize());
  const std::vector<PulseEffect> effects = frame_factors_.pulse_effects;
  EXPECT_THAT(effects, Each(Field(&PulseEffect::delay, AllOf(Ge(0.05f), Le(0.15f)))));
  EXPECT_THAT(effects, Each(Field(&PulseEffect::amplitude, AllOf(Ge(0.4f), Le(0.6f)))));
  EXPECT_THAT(effects, Each(Field(&PulseEffect::jitter, AllOf(Ge(0.09f), Le(0.11f)))));
  EXPECT_THAT(effects, Each(Field(&PulseEffect::shimmer, 0)));
  EXPECT_NE(effects[0].jitter, effects[1].jitter);
  ASSERT_TRUE(Initialize());
  EXPECT_EQ(frame_factors_.pulse_effects[2].amplitude, effects[2].amplitude);
}

}  // namespace
}  // namespace speech::velko
