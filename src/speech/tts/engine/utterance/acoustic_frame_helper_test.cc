#include "speech/tts/engine/utterance/acoustic_frame_helper.h"

#include <gtest/gtest.h>

#include <utility>

namespace speech::tts {
namespace {

TEST(AcousticFrameHelperTest, AppendsFramesToOneOutput) {
  Utterance utterance;
  utterance.mutable_parametric_synthesis_data()->add_output();
  utterance.mutable_parametric_synthesis_data()->add_output();
  AcousticFrameHelper helper(&utterance, 1);
  EXPECT_TRUE(helper.Empty());
  helper.AppendWithoutLinks(2);
  helper.AppendWithoutLinks(-3);
  helper.AppendWithLinks(4);
  EXPECT_FALSE(helper.GetVocoderParam(1).voiced());
  helper.GetMutableVocoderParam(2)->set_log_f0(5);
  EXPECT_EQ(AcousticFrameHelper(std::as_const(utterance), 1).GetVocoderParam(2).log_f0(), 5);
  EXPECT_EQ(utterance.ShortDebugString(),
            "parametric_synthesis_data { output { } output { frame { links { own_index: 0 } } "
            "frame { links { own_index: 1 } } "
            "frame { links { own_index: 2 parent: 4 } vocoder_param { log_f0: 5 } } } }");
}

TEST(AcousticFrameHelperTest, NeedsAnOutput) {
  Utterance utterance;
  EXPECT_EXIT(AcousticFrameHelper(&utterance, 0), testing::ExitedWithCode(1),
              "FATAL: output_index 0 out of range.");
  EXPECT_EXIT(AcousticFrameHelper(nullptr, 0), testing::ExitedWithCode(1),
              "FATAL: utterance is NULL.");
}

}  // namespace
}  // namespace speech::tts
