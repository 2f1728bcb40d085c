#include "speech/velko/engine/hybrid/voice_factory.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(VoiceFactory, ChoosesAVoiceOrSaysWhyNot) {
  const struct {
    const char *synthesis, *prosody, *target_cost, *set;
    const char* result;  // the kind of voice or a part of the message
  } cases[] = {
      {"unit_selection", "", "manhattan", "D", "D"},
      {"unit_selection", "hmm", "manhattan", "DI", "DI"},
      {"hmm", "unit_selection", "torvanelo", "D", "D"},
      {"hmm", "unit_selection", "", "X", "Feature set 'X' unsupported for Vimbo"},
      {"unit_selection", "", "manhattan", "", "Feature set '' unsupported for Manhattan"},
      {"unit_selection", "", "torvanelo", "D", "Torvanelo is currently not supported"},
      {"unit_selection", "", "x", "D", "Target cost method 'x' unsupported"},
      {"hmm", "", "manhattan", "D", "Invalid prosody method '' for HMM"},
      {"tarnel", "", "manhattan", "D", "Torvanelo is currently not supported"},
      {"embedded_hmm", "", "manhattan", "D", "Synthesis method 'embedded_hmm' unsupported"},
  };
  for (const auto& test : cases) {
    TreeMap configuration;
    configuration.set("synthesis_method", test.synthesis);
    configuration.set("prosody_method", test.prosody);
    configuration.set("target_cost_method", test.target_cost);
    configuration.set("cost_function_set", test.set);
    const CapturedLog log;
    const auto voice = VoiceFactory::Manufacture(configuration);
    const std::string result = voice == nullptr                          ? log.text()
                               : voice->kind() == UnitSelectionVoice::kD ? "D"
                                                                         : "DI";
    EXPECT_NE(result.find(test.result), std::string::npos) << result;
    EXPECT_EQ(voice == nullptr, std::string(test.result).size() > 2);
  }
}

TEST(VoiceFactory, MakesVoicesOfTextForOneTargetCost) {
  const CapturedLog log;
  TreeMap configuration;
  configuration.set("target_cost_method", "manhattan");
  EXPECT_NE(VoiceFactory::ManufactureFlexible(configuration), nullptr);
  configuration.set("target_cost_method", "torvanelo");
  EXPECT_EQ(VoiceFactory::ManufactureFlexible(configuration), nullptr);
}

}  // namespace
}  // namespace speech::velko
