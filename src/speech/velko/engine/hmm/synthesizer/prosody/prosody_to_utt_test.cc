#include "speech/velko/engine/hmm/synthesizer/prosody/prosody_to_utt.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko::hmm {
namespace {

MultiSpaceModel Model(const std::string& name, const std::vector<uint32_t>& durations) {
  MultiSpaceModel model;
  model.name = name;
  for (const uint32_t duration : durations) model.states.emplace_back().duration = duration;
  return model;
}

TEST(ProsodyToUtt, TellsEachUnitHowItIsSpoken) {
  UtteranceHmm utterance_hmm;
  utterance_hmm.models = {Model("a^b-k+o=x", {2, 1, 2}), Model("k^o-x+y", {1, 0, 1, 1, 1})};
  const std::vector<float> f0s = {110, 90, 120, 180, 0, 1, 2, 3, 4};
  Track track;
  track.resize(f0s.size(), 1);
  for (size_t i = 0; i < f0s.size(); ++i) track.value(i, 0) = f0s[i];
  LinguisticUtterance utterance;
  LinguisticItem* const first = utterance.specification_stream.Append();
  LinguisticItem* const second = utterance.specification_stream.Append();
  first->add("uf")->set("val_f0_mid", 130.0f);

  ASSERT_TRUE(ProsodyToUtt(SynthParams(), utterance_hmm, track, &utterance));
  const Val &a = (*first)["uf"], &b = (*second)["uf"];
  EXPECT_EQ(a["unit_name"].sval(), "k");
  EXPECT_FLOAT_EQ(a["duration"].fval(), 0.025f);
  EXPECT_EQ(a["f0_first"].fval(), 100);
  EXPECT_EQ(a["f0_leftmid"].fval(), 100);
  EXPECT_EQ(a["f0_mid"].fval(), 120);
  EXPECT_EQ(a["f0_rightmid"].fval(), 120);
  EXPECT_EQ(a["f0_last"].fval(), 90);
  EXPECT_EQ(a["val_f0_mid"].fval(), 130);
  EXPECT_EQ(b["unit_name"].sval(), "x");
  EXPECT_EQ(b["f0_first"].fval(), 1);
  EXPECT_TRUE(std::isnan(b["f0_leftmid"].fval()));
  EXPECT_EQ(b["f0_mid"].fval(), 2);
  EXPECT_EQ(b["f0_rightmid"].fval(), 3);
  EXPECT_EQ(b["f0_last"].fval(), 4);

  utterance_hmm.models = {Model("k", {1, 1})};
  CapturedLog log;
  EXPECT_FALSE(ProsodyToUtt(SynthParams(), utterance_hmm, track, &utterance));
  EXPECT_THAT(log.text(), testing::HasSubstr("Invalid number of states, 5 or 3 are supported"));
}

}  // namespace
}  // namespace speech::velko::hmm
