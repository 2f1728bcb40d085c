#include "speech/tts/engine/utterance/voice_mod_helper.h"

#include <gtest/gtest.h>

#include <cmath>

namespace speech::tts {
namespace {

TEST(VoiceModHelperTest, AppliesThePauseAndThenTheScale) {
  Utterance utterance;
  Word* pause = utterance.mutable_linguistic()->add_words();
  pause->set_pause_length(0.5);
  pause->mutable_voice_mod()->set_dur_scale(2);
  Word* high = utterance.mutable_linguistic()->add_words();
  high->mutable_voice_mod()->set_f0_scale(1.5);

  const VoiceModHelper scaled(utterance, true);
  const VoiceModHelper unscaled(utterance, false);
  EXPECT_EQ(scaled.ModifyDuration(0.2f, 0), 1);
  EXPECT_EQ(unscaled.ModifyDuration(0.2f, 0), 0.5);
  EXPECT_EQ(scaled.ModifyDuration(0.2f, 1), 0.2f);
  EXPECT_EQ(scaled.F0Scale(0), 1);
  EXPECT_EQ(scaled.F0Scale(1), 1.5);

  float duration = 0;
  EXPECT_FALSE(scaled.PauseDuration(1, &duration));
  EXPECT_TRUE(std::isnan(duration));
}

}  // namespace
}  // namespace speech::tts
