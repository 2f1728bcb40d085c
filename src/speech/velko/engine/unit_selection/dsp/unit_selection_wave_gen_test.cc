#include "speech/velko/engine/unit_selection/dsp/unit_selection_wave_gen.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/unit_selection/audio/testing/recorded_units.h"

namespace speech::velko {
namespace {

using testing::Each;
using testing::HasSubstr;

const std::vector<int32_t> kMarks = UnevenMarks(60, 100);

class UnitSelectionWaveGenTest : public testing::Test {
 protected:
  static SynthesisOutput Output() {
    SynthesisOutput output;
    output.utterance = std::make_shared<LinguisticUtterance>();
    return output;
  }

  const RecordedSpeech speech_ = Hum(kMarks, kMarks.back() + 100, 31300);
  const RecordedVoice voice_{{speech_}};
  TreeMap params_;
  const UnitSelectionWaveGen generator_{&params_, nullptr, &voice_.audio()};
};

TEST_F(UnitSelectionWaveGenTest, GivesTheRecordingBackFromNeighbouringUnits) {
  ASSERT_GT(*std::max_element(speech_.samples.begin(), speech_.samples.end()), 32000);
  SynthesisOutput output = Output();
  const int first = 3;
  int next = first;
  std::vector<int> joints;
  for (const int length : {4, 1, 7, 12, 2, 20, 5}) {
    AppendUnit(next, (length + 1) / 2, length, output.utterance.get());
    next += length;
    joints.push_back(next);
  }
  ASSERT_TRUE(generator_.Generate(&output));

  const std::vector<int16_t>& samples = output.wave->data()->samples();
  EXPECT_EQ(output.wave->data()->sample_rate(), 16000);
  const int start = kMarks[first - 1];
  ASSERT_EQ(samples.size(), kMarks[next] - start + 1);
  size_t joint = 0;
  for (int i = kMarks[first]; i <= kMarks[next - 1]; ++i) {
    if (i > kMarks[joints[joint]]) ++joint;
    const int period = kMarks[joints[joint]] - kMarks[joints[joint] - 1];
    const int expected = speech_.samples[i];
    ASSERT_LE(std::abs(samples[i - start] - expected), std::abs(expected) / (period + 1) + 2) << i;
  }
  const LinguisticItem& last = *output.utterance->specification_stream.tail();
  EXPECT_FLOAT_EQ(last["end"].fval(), samples.size() / 16000.0f);
  EXPECT_FLOAT_EQ(last["mid"].fval(), (kMarks[next - 3] - start + 1) / 16000.0f);
}

TEST_F(UnitSelectionWaveGenTest, GivesPhonemesTheirTimes) {
  for (const char* unit_type : {"phone", "diphone"}) {
    params_.set("unit_type", unit_type);
    SynthesisOutput output = Output();
    for (const int start : {3, 13}) {
      LinguisticItem* const phoneme = output.utterance->phoneme_stream.Append();
      phoneme->last_daughter(AppendUnit(start, 5, 10, output.utterance.get()));
    }
    ASSERT_TRUE(generator_.Generate(&output));
    const LinguisticItem& first = *output.utterance->phoneme_stream.head();
    const LinguisticItem& unit = *first.first_daughter();
    // A diphone ends in the middle of the next phoneme.
    EXPECT_EQ(first["end"].fval(), unit_type == std::string("phone")
                                       ? unit["end"].fval()
                                       : (*unit.next())["mid"].fval());
  }
}

TEST_F(UnitSelectionWaveGenTest, TakesGainAndCompressionFromTheSentenceFirst) {
  const auto peak = [this](SynthesisOutput output) {
    AppendUnit(2, 2, 5, output.utterance.get());
    EXPECT_TRUE(generator_.Generate(&output));
    const auto& samples = output.wave->data()->samples();
    return *std::max_element(samples.begin(), samples.end());
  };
  const int original = peak(Output());
  params_.set("output_gain", 2.0f);
  EXPECT_EQ(peak(Output()), 32767);
  SynthesisOutput output = Output();
  output.utterance->sentence_controls.set("output_gain", 0.5f);
  EXPECT_EQ(peak(std::move(output)), original / 2);

  params_.set("dynamic_range_compression_type", "linear");
  EXPECT_LT(peak(Output()), 32767);
  params_.set("dynamic_range_compression_type", "loud");
  CapturedLog log;
  EXPECT_EQ(peak(Output()), 32767);
  EXPECT_THAT(log.text(), HasSubstr("`loud` is not supported"));
}

TEST_F(UnitSelectionWaveGenTest, SmoothsNoJointThatIsSmooth) {
  const auto speak = [this] {
    SynthesisOutput output = Output();
    for (const int start : {3, 8, 13, 18}) {
      LinguisticItem* const item = AppendUnit(start, 3, 5, output.utterance.get());
      for (const char* name :
           {"val_f0_first", "val_f0_last", "val_duration_left", "val_duration_right"}) {
        item->add("path_0")->set(name, 1);
      }
      item->add("path_0")->add("selected")->set("join_cost", 0);
    }
    EXPECT_TRUE(generator_.Generate(&output));
    return output.wave->data()->samples();
  };
  const std::vector<int16_t> plain = speak();
  for (const char* what : {"spectral", "prosodic", "pitch", "duration"}) {
    params_.add("joint_smoothing")->set("use_" + std::string(what) + "_joint_smoothing", true);
  }
  EXPECT_EQ(speak(), plain);
}

TEST_F(UnitSelectionWaveGenTest, EvensOutDurationsAtJoints) {
  const auto end_times = [this] {
    SynthesisOutput output = Output();
    LinguisticItem* const long_unit = AppendUnit(3, 3, 33, output.utterance.get());
    LinguisticItem* const short_unit = AppendUnit(36, 12, 16, output.utterance.get());
    long_unit->add("path_0")->set("val_duration_right", 200);
    short_unit->add("path_0")->set("val_duration_left", 70);
    EXPECT_TRUE(generator_.Generate(&output));
    return std::make_pair((*long_unit)["end"].fval(), (*short_unit)["end"].fval());
  };
  const auto plain = end_times();
  params_.add("joint_smoothing")->set("use_prosodic_joint_smoothing", true);
  params_.add("joint_smoothing")->set("use_duration_joint_smoothing", true);
  const auto smooth = end_times();
  EXPECT_LT(smooth.first, plain.first - 0.01f);
  EXPECT_GT(smooth.second - smooth.first, plain.second - plain.first + 0.004f);
}

TEST_F(UnitSelectionWaveGenTest, ChangesPitchAndDuration) {
  const auto speak = [this](const char* name, float factor) {
    SynthesisOutput output = Output();
    for (const int start : {3, 13, 23, 33}) {
      LinguisticItem* const item = AppendUnit(start, 5, 10, output.utterance.get());
      if (factor != 1) item->add("voicemod_factors")->set(name, std::vector<float>{factor, factor});
    }
    EXPECT_TRUE(generator_.Generate(&output));
    return output.wave->data()->samples();
  };
  const auto period = [](const std::vector<int16_t>& samples) {
    int best = 0;
    double best_sum = 0;
    for (int lag = 50; lag < 150; ++lag) {
      double sum = 0;
      for (size_t i = 500; i < 3500; ++i) sum += samples[i] * samples[i + lag];
      if (sum > best_sum) {
        best_sum = sum;
        best = lag;
      }
    }
    return best;
  };
  const std::vector<int16_t> plain = speak("f0", 1);
  EXPECT_NEAR(period(plain), 100, 3);
  EXPECT_NEAR(period(speak("f0", 1.25f)), 80, 3);
  const double slower = speak("dur", 1.5f).size();
  EXPECT_NEAR(slower / plain.size(), 1.5, 0.05);
}

TEST_F(UnitSelectionWaveGenTest, MakesPauses) {
  SynthesisOutput output = Output();
  LinguisticItem* const first = AppendUnit(2, 5, 10, output.utterance.get());
  LinguisticItem* const second = AppendUnit(12, 5, 10, output.utterance.get());
  first->add("voicemod_command")->add("pause_duration")->set("right", 0.2f);
  second->add("voicemod_command")->add("pause_duration")->set("left", 0.2f);
  ASSERT_TRUE(generator_.Generate(&output));
  const float first_middle = (*first)["mid"].fval(), second_middle = (*second)["mid"].fval();
  EXPECT_NEAR(second_middle - first_middle, 0.4f, 0.02f);
  const auto& samples = output.wave->data()->samples();
  const std::vector<int16_t> between(
      samples.begin() + static_cast<int>(16000 * (first_middle + 0.04f)),
      samples.begin() + static_cast<int>(16000 * (second_middle - 0.04f)));
  EXPECT_THAT(between, Each(0));
}

TEST_F(UnitSelectionWaveGenTest, SpeaksThePathThatIsAskedFor) {
  SynthesisOutput output = Output();
  LinguisticItem* const item = AppendUnit(2, 2, 5, output.utterance.get());
  item->add("path_1")->DeepCopy((*item)["path_0"].tmval());
  item->add("path_1")->set("num_pm_to_end", 9);
  const auto size = [&] {
    EXPECT_TRUE(generator_.Generate(&output));
    return output.wave->data()->samples().size();
  };
  const size_t short_one = kMarks[7] - kMarks[1] + 1, long_one = kMarks[11] - kMarks[1] + 1;
  EXPECT_EQ(size(), short_one);
  output.path_id = 1;
  EXPECT_EQ(size(), long_one);
  item->set("nbest_use_path", 0);
  EXPECT_EQ(size(), short_one);
}

TEST_F(UnitSelectionWaveGenTest, ReportsUnitsThatCannotBeRead) {
  for (const int num_good : {0, 1, 3}) {
    SynthesisOutput output = Output();
    for (int i = 0; i < num_good; ++i) AppendUnit(2, 2, 5, output.utterance.get());
    output.utterance->specification_stream.Append();  // the search found nothing for it
    AppendUnit(2, 2, 5, output.utterance.get());
    CapturedLog log;
    EXPECT_FALSE(generator_.Generate(&output));
    EXPECT_EQ(output.wave, nullptr);
    EXPECT_THAT(log.text(), HasSubstr("it has no path_0"));
  }
}

TEST_F(UnitSelectionWaveGenTest, SaysNothingWithoutUnits) {
  SynthesisOutput output = Output();
  ASSERT_TRUE(generator_.Generate(&output));
  EXPECT_TRUE(output.wave->data()->samples().empty());
}

}  // namespace
}  // namespace speech::velko
