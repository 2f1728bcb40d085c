#include "speech/velko/engine/hmm/core/utterance/utterance_hmm.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"

namespace speech::velko::hmm {
namespace {

using testing::ElementsAre;

MultiSpaceModel Model(const std::vector<OneDimPdf>& durs) {
  MultiSpaceModel model;
  for (const OneDimPdf& dur : durs) model.states.emplace_back().dur = dur;
  return model;
}

MultiSpaceModel Lasting(const std::vector<uint32_t>& durations) {
  MultiSpaceModel model;
  for (const uint32_t duration : durations) model.states.emplace_back().duration = duration;
  return model;
}

std::vector<uint32_t> Durations(const MultiSpaceModel& model) {
  std::vector<uint32_t> durations;
  for (const MultiSpaceState& state : model.states) durations.push_back(state.duration);
  return durations;
}

TEST(MultiSpaceModel, CarriesWhatRoundingLeavesOver) {
  const std::vector<OneDimPdf> short_states(5, {1.4f, 1.0f});
  MultiSpaceModel first = Model(short_states), second = Model(short_states);
  float remainder = 0.0f;
  ASSERT_TRUE(first.SetupDuration({}, nullptr, false, &remainder));
  EXPECT_THAT(Durations(first), ElementsAre(1, 2, 1, 2, 1));
  ASSERT_TRUE(second.SetupDuration({}, nullptr, false, &remainder));
  EXPECT_THAT(Durations(second), ElementsAre(1, 2, 1, 2, 1));
  EXPECT_NEAR(remainder, 0.0f, 1e-5);

  MultiSpaceModel model = Lasting({10, 20, 30});
  ASSERT_TRUE(model.set_total_dur(40, &remainder));
  EXPECT_THAT(Durations(model), ElementsAre(7, 13, 20));
}

TEST(MultiSpaceModel, StretchesStatesByTheirVariance) {
  const std::vector<OneDimPdf> durs = {{5.0f, 2.0f}, {5.0f, 0.001f}, {5.0f, 25.0f}};
  TreeMap prosody;
  prosody.set("duration_factor", -1);
  const struct {
    float dur_factor;
    const TreeMap* prosody;
    bool ignore;
    std::vector<uint32_t> durations;
  } cases[] = {{2.0f, nullptr, false, {9, 5, 25}},
               {-2.0f, nullptr, false, {1, 5, 1}},
               {-6.0f, nullptr, false, {5, 5, 5}},
               {2.0f, &prosody, false, {3, 5, 1}},
               {2.0f, &prosody, true, {5, 5, 5}}};
  for (const auto& test : cases) {
    SynthParams params;
    params.dur_factor = test.dur_factor;
    MultiSpaceModel model = Model(durs);
    float remainder = 0.0f;
    ASSERT_TRUE(model.SetupDuration(params, test.prosody, test.ignore, &remainder));
    EXPECT_EQ(Durations(model), test.durations) << test.dur_factor;
  }
}

TEST(MultiSpaceModel, CopiesDurations) {
  const SynthParams params;  // 200 frames a second
  TreeMap times, length;
  times.set("state_starts", std::vector<float>{0.0f, 0.05f, 0.12f});
  times.set("state_ends", std::vector<float>{0.05f, 0.12f, 0.2f});
  length.set("val_duration", 0.5f);

  MultiSpaceModel model = Lasting({10, 15, 25});
  model.copycat_type = kProsodyControlF0;
  EXPECT_TRUE(model.CopyDurations(params, times));
  EXPECT_THAT(Durations(model), ElementsAre(10, 15, 25));
  model.copycat_type = kProsodyControlF0AndDuration;
  EXPECT_TRUE(model.CopyDurations(params, length));
  EXPECT_THAT(Durations(model), ElementsAre(20, 30, 50));
  EXPECT_TRUE(model.CopyDurations(params, times));
  EXPECT_THAT(Durations(model), ElementsAre(10, 14, 16));
}

TEST(MultiSpaceModel, RefusesImpossibleDurations) {
  const CapturedLog log;
  float remainder = 0.0f;
  for (const float mean : {-1.0f, 1e9f, INFINITY, NAN}) {
    MultiSpaceModel model = Model({{mean, 1.0f}});
    EXPECT_FALSE(model.SetupDuration({}, nullptr, false, &remainder)) << mean;
    model.states[0].duration = 5;
    EXPECT_FALSE(model.set_total_dur(mean, &remainder)) << mean;

    model.copycat_type = kProsodyControlDuration;
    TreeMap prosody;
    prosody.set("val_duration", mean);
    EXPECT_FALSE(model.CopyDurations({}, prosody)) << mean;
    prosody.set("state_starts", std::vector<float>{0.0f});
    EXPECT_FALSE(model.CopyDurations({}, prosody)) << mean;
    prosody.set("state_ends", std::vector<float>{mean});
    EXPECT_FALSE(model.CopyDurations({}, prosody)) << mean;
  }
  EXPECT_FALSE(Model({{2001.0f, 1.0f}}).SetupDuration({}, nullptr, false, &remainder));
  EXPECT_EQ(remainder, 0.0f);
}

TEST(MultiSpaceModel, TakesOverDensitiesOnlyOfItsKind) {
  const CapturedLog log;
  MultiSpaceModel model = Lasting({1, 2});
  MultiSpaceModel other = Lasting({3, 4});
  other.states[1].mcp = SharedPdf({{1.0f, 2.0f}});
  EXPECT_TRUE(model.CopyModelsFrom(other));
  EXPECT_EQ(model.states[1].mcp[0].variance, 2.0f);
  EXPECT_THAT(Durations(model), ElementsAre(1, 2));
  EXPECT_FALSE(model.CopyModelsFrom(Lasting({1})));
}

}  // namespace
}  // namespace speech::velko::hmm
