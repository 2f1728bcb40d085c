#include "speech/velko/engine/vocoder/speech_morphing.h"

#include <gmock/gmock.h>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/dsp/core/basic.h"

namespace speech::velko {
namespace {

FrequencyWarpAndWeightTransforms Transforms(double linear_factor) {
  FrequencyWarpAndWeightTransforms transforms;
  transforms.mutable_prosody()->add_source_f0_mean(4.5);
  transforms.mutable_prosody()->add_target_f0_mean(5);
  transforms.mutable_prosody()->add_target_f0_std(1);
  FrequencyWarpAndWeightTransform* const global = transforms.mutable_global();
  global->set_linear_factor(linear_factor);
  global->add_source_frequency(1);
  global->add_target_frequency(1.5);
  global->add_frequency_weighting(0.25);
  return transforms;
}

TEST(SpeechMorphing, MapsTargetToSource) {
  MelFrequencyWarper warper;
  ASSERT_TRUE(warper.Initialize(16000));
  struct {
    double linear_factor;
    float target, source;
  } const cases[] = {{1, 1.5f, 1},      {1, 0.75f, 0.5f}, {1, kPi, kPi}, {2, 1.5f, 0.5f},
                     {2, kPi, kPi / 2}, {0.5f, 0.75f, 1}, {0.5f, 2, kPi}};
  for (const auto& test : cases) {
    SpeechMorphing morphing;
    ASSERT_TRUE(morphing.Initialize(warper, Transforms(test.linear_factor)));
    EXPECT_NEAR(morphing.Source(test.target), test.source, 1e-5);
    EXPECT_EQ(morphing.log_f0_shift(), 0.5f);
    EXPECT_THAT(morphing.bias_mcep(), testing::ElementsAre(0.25f));
    if (test.target == 0.75f && test.linear_factor == 1) continue;  // not a breakpoint
    EXPECT_NEAR(morphing.WarpedSource(warper.Warp(test.target)), warper.Warp(test.source), 1e-5);
  }
  SpeechMorphing none;
  EXPECT_FLOAT_EQ(none.Source(1.25f), 1.25f);
  EXPECT_FLOAT_EQ(none.WarpedSource(1.25f), 1.25f);
}

TEST(SpeechMorphing, RefusesIncompleteTransforms) {
  using Message = FrequencyWarpAndWeightTransforms;
  struct {
    void (*damage)(Message*);
    const char* message;
  } const cases[] = {
      {[](Message* t) { t->clear_global(); }, "transforms.has_global()"},
      {[](Message* t) { t->mutable_global()->clear_linear_factor(); }, "has_linear_factor()"},
      {[](Message* t) { t->mutable_global()->add_target_frequency(2); },
       "num_source_freq (1) == num_target_freq (2)"},
      {[](Message* t) { t->mutable_global()->clear_source_frequency(); },
       "num_source_freq (0) > 0 (0)"},
      {[](Message* t) { t->mutable_global()->clear_frequency_weighting(); },
       "bias_size (0) > 0 (0)"},
      {[](Message* t) { t->mutable_global()->set_target_frequency(0, 4); }, "xData"},
      {[](Message* t) { t->mutable_prosody()->clear_source_f0_mean(); }, "source_f0_mean"},
      {[](Message* t) { t->mutable_prosody()->clear_target_f0_mean(); }, "target_f0_mean"},
      {[](Message* t) { t->mutable_prosody()->clear_target_f0_std(); }, "target_f0_std"},
      {[](Message* t) { t->clear_prosody(); }, "transforms.has_prosody()"},
  };
  MelFrequencyWarper warper;
  ASSERT_TRUE(warper.Initialize(16000));
  for (const auto& test : cases) {
    CapturedLog log;
    Message transforms = Transforms(1);
    test.damage(&transforms);
    SpeechMorphing morphing;
    EXPECT_FALSE(morphing.Initialize(warper, transforms));
    EXPECT_THAT(log.text(), testing::HasSubstr(test.message));
  }
}

}  // namespace
}  // namespace speech::velko
