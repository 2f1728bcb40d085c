#include "speech/velko/engine/hmm/synthesizer/lmge/lmge.h"

#include <gmock/gmock.h>

#include <fstream>

#include "base/testing/captured_log.h"
#include "base/testing/temp_folder.h"
#include "speech/velko/engine/hmm/dsp/track_alignment.h"
#include "speech/velko/engine/hmm/synthesizer/hmm_wave_gen.h"
#include "speech/velko/engine/hmm/testing/vowel_voice.h"

namespace speech::velko::hmm {
namespace {

using testing::HasSubstr;

constexpr int kOrder = 25, kNumBands = 5;

// A vowel of 309 frames between silences of 40, and a recording that is slower and sounds
// different.
class LmgeTest : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(LoadVoice(VowelVoiceFile(true), &voice_));
    output_.utterance = std::make_shared<LinguisticUtterance>();
    const std::pair<const char*, float> units[] = {
        {"x-sil+a", 0.4f}, {"sil-a+sil", 3.09f}, {"a-sil+x", 0.4f}};
    for (const auto& [label, recorded_duration] : units) {
      LinguisticItem* const unit = AddPhone(label, output_.utterance.get());
      unit->add("uf")->set("val_duration", recorded_duration);
    }
    output_.utterance->specification_stream.head()->next()->add("uf")->set("duration_factor",
                                                                           100.0f);
    std::vector<float> spectrum = MelCepstrum(kVowels[2], {60, 90, 150}, 2);
    for (float& number : spectrum) number += 0.5f;
    spectrum_.resize(2 * 389, kOrder);
    me_.resize(2 * 389, kNumBands);
    for (int i = 0; i < spectrum_.num_frames(); ++i) {
      spectrum_.FrameIn(spectrum, i);
      me_.FrameIn(std::vector<float>(kNumBands, -59), i);
    }
    for (Track* const track : {&spectrum_, &me_}) speech::velko::dsp::ApplyDeltas(track);
    TreeMap* const recording = output_.utterance->sentence_controls.add("lmge");
    recording->set("spectrum", static_cast<void*>(&spectrum_));
    recording->set("me", static_cast<void*>(&me_));
  }

  bool Generate(const std::string& config) {
    TreeMap settings;
    EXPECT_TRUE(TreeMap::StringToTreeMap(
        "hybrid_type \"tarnel\" ; engine_sample_rate 16000 ; lmge.swop_frame_shift 80 ; "
        "lmge.s_l 0.0 ; lmge.s_m 0.5 ; lmge.s_u 1.0 ; lmge.cepstral_warping \"time\" ; "
        "hmms.save_gen_params true ; hmms.excitation_type \"ap_server\" ; " +
            config,
        &settings));
    HmmWaveGen wave_gen(voice_, HmmWaveGen::kHmm);
    return wave_gen.Initialize(settings) && wave_gen.GenerateProsody(&output_);
  }

  // How far the middle of the vowel is from the recording.
  float Distance(const Track& track, const Track& recording) const {
    float sum = 0;
    for (int c = 0; c < track.num_channels(); ++c) {
      sum += std::abs(track.value(200, c) - recording.value(400, c));
    }
    return sum;
  }

  HmmVoice voice_;
  SynthesisOutput output_;
  Track spectrum_, me_;
};

TEST_F(LmgeTest, ComesCloserWithEachIteration) {
  const TempFolder folder;
  float distance = 0, me_distance = 0;
  for (const std::string iterations : {"0", "1", "3"}) {
    ASSERT_TRUE(Generate("lmge.iterations " + iterations + " ; lmge_diag_file \"" +
                         folder.Path("diags") + "\" ;"));
    const float last_distance = distance, last_me_distance = me_distance;
    distance = Distance(*output_.mcep_track, spectrum_);
    me_distance = Distance(*output_.me_track, me_);
    if (iterations == "0") continue;
    EXPECT_LT(distance, 0.6f * last_distance) << iterations;
    EXPECT_LT(me_distance, 0.6f * last_me_distance) << iterations;
  }
  EXPECT_NEAR(output_.f0_track->value(200, 0), 125, 0.01);
  std::ifstream file(folder.Path("diags"));
  std::string line;
  int num_lines = 0;
  while (std::getline(file, line)) {
    EXPECT_THAT(line, HasSubstr("(k = " + std::to_string(num_lines++) + ") "));
    EXPECT_EQ(std::count(line.begin(), line.end(), 'e'), 3) << line;
    EXPECT_EQ(std::count(line.begin(), line.end(), '.'), 3) << line;
  }
  EXPECT_EQ(num_lines, 3 * kOrder);
}

TEST_F(LmgeTest, RefusesWhatDoesntFit) {
  Track short_track, narrow_track;
  short_track.resize(3, 3 * kNumBands);
  narrow_track.resize(2 * 389, kNumBands);
  const struct {
    const char* config;
    const Track* me;
    const char* message;
  } cases[] = {
      {"lmge.cepstral_warping \"none\" ;", &me_, "cepstral_warping\") == \"time\""},
      {"lmge.s_m 1.0 ;", &me_, "Invalid weights"},
      {"lmge.iterations -1 ;", &me_, "num_iterations_"},
      {"lmge.use_join_cost true ;", &me_, "Failed to process LMGE weight function"},
      {"", &short_track, "me_->num_frames()"},
      {"", &narrow_track, "me_->num_channels()"},
      {"", nullptr, "The recording has no \"me\""},
  };
  for (const auto& test : cases) {
    output_.utterance->sentence_controls.add("lmge")->set(
        "me", static_cast<void*>(const_cast<Track*>(test.me)));
    CapturedLog log;
    EXPECT_FALSE(Generate(test.config));
    EXPECT_THAT(log.text(), HasSubstr(test.message));
  }
}

}  // namespace
}  // namespace speech::velko::hmm
