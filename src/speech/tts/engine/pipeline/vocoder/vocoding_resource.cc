#include <memory>
#include <string>

#include "speech/ardel3/core/object_registry.h"
#include "speech/tts/engine/dsp/vocoding/vocoding_data.h"
#include "speech/tts/engine/pipeline/core/data_source.h"
#include "speech/tts/engine/pipeline/resources/resource_builders.h"
#include "speech/tts/engine/pipeline/vocoder/vocoding_resource_params.pb.h"

namespace speech::tts {
namespace {

// Reads a data file of the vocoder. `kind` names it in messages.
Res ReadFile(const std::string& data_dir, const DataSourceParams& params, const std::string& kind,
             google::protobuf::Message* message) {
  const std::unique_ptr<FileResource> file = DataSource::Create(data_dir, params);
  if (file == nullptr) {
    return Res(TTS_INITIALIZATION_ERROR, "Failed to open " + kind + " params data resource.");
  }
  if (!ReadProtoFromFileResource(file.get(), message)) {
    return Res(TTS_INITIALIZATION_ERROR, "Failed to read " + kind + " params data resource.");
  }
  return Res();
}

class VocodingResourceBuilder : public CompoundResource<VocodingResourceParams, VocodingData> {
  Res Init(const VocodingResourceParams& params, const ardel::ResourceManager& resources,
           const std::string& data_dir, std::unique_ptr<VocodingData>* out) const override {
    const AcousticFrameConfig* frame_config = nullptr;
    Res status = resources.Get(params.acoustic_frame_config_ref(), &frame_config);
    if (!status.ok()) return status;
    velko::LindethParams lindeth_params;
    status = ReadFile(data_dir, params.lindeth_params(), "lindeth", &lindeth_params);
    if (!status.ok()) return status;
    velko::SpeechMorphingTransformPalette palette;
    if (params.has_morphing_palette()) {
      status = ReadFile(data_dir, params.morphing_palette(), "morphing", &palette);
      if (!status.ok()) return status;
      if (params.has_default_target_speaker_reference()) {
        palette.set_default_speaker_reference(params.default_target_speaker_reference());
      }
    }
    auto data = std::make_unique<VocodingData>();
    if (!data->Init(*frame_config, lindeth_params, palette)) {
      return Res(TTS_INITIALIZATION_ERROR, "Failed to initialize VocodingResource");
    }
    *out = std::move(data);
    return Res();
  }
};
REGISTER_CLASS(VocodingResourceBuilder);

}  // namespace
}  // namespace speech::tts
