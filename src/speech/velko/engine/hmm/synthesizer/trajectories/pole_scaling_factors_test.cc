#include "speech/velko/engine/hmm/synthesizer/trajectories/pole_scaling_factors.h"

#include <gmock/gmock.h>

#include <fstream>

#include "base/testing/captured_log.h"
#include "base/testing/temp_folder.h"

namespace speech::velko::hmm {
namespace {

MultiSpaceModel Model(const std::string& label) {
  MultiSpaceModel model;
  model.name = label;
  model.states.resize(3);
  model.states[1].duration = 1;
  model.states[2].duration = 2;
  return model;
}

TEST(PoleScalingFactors, AValueForEachFrame) {
  const TempFolder folder;
  const std::string path = folder.Path("factors");
  std::ofstream(path) << "{abcdefa-b+c -> 1}=0.75,0.8 and more\n"
                         "{abcdefa-b+c -> 2}=0.25\n"
                         "\n"
                         "a comment\n"
                         "{abcdefa-b+c -> 2}=0.5\n"
                         "{abcdefa-b+c -> -1}=3\n"
                         "{abcdefa-b+c -> 2000000000}=3\n"
                         "{abcdefb-c+d -> 1}=nan\n"
                         "{abcdefb-c+d -> 2}\n"
                         "{abcdefx-sil+y -> 1}=3\n"
                         "{";
  CapturedLog log;
  PoleScalingMcepPostfilterPreProcessor factors;
  ASSERT_TRUE(factors.Initialise(path));
  EXPECT_THAT(log.text(), testing::HasSubstr("Invalid value (nan) in b-c+d  1"));
  UtteranceHmm utterance;
  utterance.models = {Model("xa-b+c=d"), Model("xb-c+d"), Model("xx-sil+y=z"), Model("xc-d+e=f"),
                      Model("")};
  EXPECT_THAT(factors.Compute(utterance),
              testing::ElementsAre(0.75f, 0.5f, 0.5f, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
  EXPECT_THAT(log.text(), testing::HasSubstr("No scale coefficients found for model 'c-d+e'"));
  EXPECT_THAT(log.text(), testing::Not(testing::HasSubstr("sil")));
  EXPECT_FALSE(factors.Initialise(folder.Path("missing")));
}

}  // namespace
}  // namespace speech::velko::hmm
