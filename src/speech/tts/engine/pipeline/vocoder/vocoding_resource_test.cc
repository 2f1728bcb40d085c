#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <utility>

#include "base/testing/captured_log.h"
#include "base/testing/temp_folder.h"
#include "speech/ardel3/resource/resource.pb.h"
#include "speech/ardel3/resource/resource_builder.h"
#include "speech/tts/engine/dsp/vocoding/vocoding_data.h"

namespace speech::tts {
namespace {

TEST(VocodingResource, ReadsTheDataOfTheVoice) {
  const TempFolder folder;
  folder.Write("good", "output_gain: 0.5");
  folder.Write("damaged", "output_gain");
  folder.Write("palette", "speaker { speaker_id: 'a' } default_speaker_reference: 'x'");

  ardel::ResourceManager resources;
  auto frames = std::make_unique<AcousticFrameConfig>();
  frames->set_dsp_type(PROC_TYPE_SWOP_APR_MGC_LF0);
  for (SpeechParamSpec* spec :
       {frames->mutable_amplitude_spec(), frames->mutable_aperiodicity_spec()}) {
    spec->set_dimensionality(5);
    spec->add_windows();
  }
  resources.Set("frames", std::move(frames));
  resources.Set("no_frames", std::make_unique<AcousticFrameConfig>());

  const std::string good = "acoustic_frame_config_ref: 'frames' lindeth_params { path: 'good' } ";
  const std::pair<std::string, const char*> kCases[] = {
      {"", "Resource '' not defined"},
      {"acoustic_frame_config_ref: 'frames'", "Failed to open lindeth params data resource."},
      {"acoustic_frame_config_ref: 'frames' lindeth_params { path: 'damaged' }",
       "Failed to read lindeth params data resource."},
      {good + "morphing_palette { path: 'missing' }",
       "Failed to open morphing params data resource."},
      {good + "morphing_palette { path: 'damaged' }",
       "Failed to read morphing params data resource."},
      {"acoustic_frame_config_ref: 'no_frames' lindeth_params { path: 'good' }",
       "Failed to initialize VocodingResource"},
      {good + "morphing_palette { path: 'palette' } default_target_speaker_reference: 'a'", ""},
  };
  for (const auto& [params, error] : kCases) {
    const CapturedLog log;
    ardel::ResourceDef def;
    ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(
        "name: 'vocoding' classname: 'Vocoding'"
        "params { [speech.tts.VocodingResourceParams.id] { " +
            params + " } }",
        &def));
    const Res status = ardel::ResourceBuilder::BuildResource(def, {folder.Path("")}, &resources);
    EXPECT_EQ(status.ok() ? "" : status.message(), std::string(error));
  }
  const VocodingData* data = nullptr;
  ASSERT_TRUE(resources.Get("vocoding", &data).ok());
  EXPECT_EQ(data->lindeth_params().output_gain(), 0.5);
  EXPECT_EQ(data->morphing_palette().default_speaker_reference(), "a");
}

}  // namespace
}  // namespace speech::tts
