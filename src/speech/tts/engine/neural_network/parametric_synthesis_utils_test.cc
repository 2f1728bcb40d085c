#include "speech/tts/engine/neural_network/parametric_synthesis_utils.h"

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include <utility>
#include <vector>

#include "base/testing/captured_log.h"

namespace speech::tts {
namespace {

Utterance WithDurations(const std::vector<std::vector<float>>& units) {
  Utterance utterance;
  auto* input = utterance.mutable_parametric_synthesis_data()->mutable_input();
  for (const auto& durations : units) {
    Specification* spec = input->add_target_spec();
    for (const float duration : durations) spec->add_durations(duration);
  }
  return utterance;
}

TEST(ParametricSynthesisUtils, CountsFrames) {
  const std::pair<float, int> kCases[] = {
      {0.1, 20}, {0.0012, 1}, {0.0124, 2}, {0.0125, 3}, {1e30, 120000}, {0, 1}, {-0.01, 1},
  };
  const CapturedLog log;
  for (const auto& [duration, num_frames] : kCases) {
    EXPECT_EQ(ParametricSynthesisUtils(0.005).NumFrames(duration), num_frames) << duration;
  }
  EXPECT_EQ(ParametricSynthesisUtils(0).NumFrames(0.1), 1);
  EXPECT_EQ(log.text(),
            "ERROR: Overwriting num frames to minimum required=1 (ignoring duration=0, "
            "frame_shift=0.005)\n"
            "ERROR: Overwriting num frames to minimum required=1 (ignoring duration=-0.01, "
            "frame_shift=0.005)\n"
            "ERROR: Overwriting num frames to minimum required=1 (ignoring duration=0.1, "
            "frame_shift=0)\n");
}

TEST(ParametricSynthesisUtils, GivesUnitsTheirFrames) {
  Utterance utterance = WithDurations({{1}, {1, 2}, {3}});
  EXPECT_TRUE(ParametricSynthesisUtils(1).AddFrame(&utterance));
  const ParametricSynthesisData& data = utterance.parametric_synthesis_data();
  ASSERT_EQ(data.output_size(), 1);
  const int kParents[] = {0, 1, 1, 1, 2, 2, 2};
  ASSERT_EQ(data.output(0).frame_size(), 7);
  for (int i = 0; i < 7; ++i) {
    EXPECT_EQ(data.output(0).frame(i).links().own_index(), i);
    EXPECT_EQ(data.output(0).frame(i).links().parent(), kParents[i]);
  }
  const std::pair<int, int> kChildren[] = {{0, 0}, {1, 3}, {4, 6}};
  for (int i = 0; i < 3; ++i) {
    const Links& links = data.input().target_spec(i).links();
    EXPECT_EQ(std::make_pair(links.first_child(), links.last_child()), kChildren[i]);
  }
}

TEST(ParametricSynthesisUtils, AddsFramesToAllUnitsOrNone) {
  const CapturedLog log;
  Utterance with_frames = WithDurations({{1}});
  with_frames.mutable_parametric_synthesis_data()->add_output();
  const std::vector<std::vector<float>> too_long(9, {1e9});
  for (Utterance utterance : {with_frames, WithDurations({{1}, {}}), WithDurations(too_long)}) {
    const std::string before = utterance.SerializeAsString();
    EXPECT_FALSE(ParametricSynthesisUtils(1).AddFrame(&utterance));
    EXPECT_EQ(utterance.SerializeAsString(), before);
  }
  EXPECT_EQ(log.text(),
            "ERROR: condition failed: utterance->parametric_synthesis_data().output_size() (1) == "
            "0 (0).\n"
            "ERROR: condition failed: spec_helper.Get(s).durations_size() (0) > 0 (0).\n"
            "ERROR: condition failed: total (1080000) < kMaxFrames (1000000).\n");
}

TEST(ParametricSynthesisUtils, ChecksConfigurations) {
  const std::pair<const char*, const char*> kCases[] = {
      {"", ""},
      {"voicing_spec { dimensionality: 1 windows {} }", ""},
      {"amplitude_spec { dimensionality: 120 windows {} windows {} windows {} }", ""},
      {"amplitude_spec { dimensionality: 121 windows {} windows {} windows {} }",
       "condition failed: s.dimensionality() % s.windows_size() (1) == 0 (0).\n"
       "ERROR: Error: !(IsValidSpeechParamSpec(f.amplitude_spec()))"},
      {"aperiodicity_spec { dimensionality: -1 windows {} }",
       "condition failed: s.dimensionality() (-1) >= 0 (0).\n"
       "ERROR: Error: !(IsValidSpeechParamSpec(f.aperiodicity_spec()))"},
      {"log_f0_spec { dimensionality: 1 }",
       "condition failed: s.windows_size() (0) > 0 (0).\n"
       "ERROR: Error: !(IsValidSpeechParamSpec(f.log_f0_spec()))"},
  };
  for (const auto& [text, error] : kCases) {
    const CapturedLog log;
    AcousticFrameConfig config;
    ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(text, &config));
    EXPECT_EQ(ParametricSynthesisUtils::IsValid(config), *error == '\0') << text;
    EXPECT_EQ(log.text(), *error == '\0' ? "" : "ERROR: " + std::string(error) + "\n");
  }
}

}  // namespace
}  // namespace speech::tts
