#include "speech/tts/engine/pipeline/specification/add_specification_resource.h"

#include <memory>
#include <string>

#include "speech/ardel3/core/object_registry.h"
#include "speech/tts/engine/hmm/labels/hmm_label_generator.h"
#include "speech/tts/engine/pipeline/core/data_source.h"
#include "speech/tts/engine/pipeline/resources/resource_builders.h"
#include "speech/tts/engine/pipeline/specification/add_specification_resource_params.pb.h"

namespace speech::tts {
namespace {

template <typename Resource>
class AddSpecificationBuilder : public CompoundResource<AddSpecificationResourceParams, Resource> {
  Res Init(const AddSpecificationResourceParams& params, const ardel::ResourceManager& resources,
           const std::string& data_dir, std::unique_ptr<Resource>* out) const override {
    const Phonology* phonology = nullptr;
    const Res status = resources.Get(params.phonology_ref(), &phonology);
    if (!status.ok()) return status;
    const std::unique_ptr<FileResource> file = DataSource::Create(data_dir, params.data_source());
    if (file == nullptr) {
      return Res(TTS_INITIALIZATION_ERROR, "Failed to open feature set source");
    }

    FeatureSet feature_set;
    std::optional<HmmFeatures> hmm_features;
    if (params.feature_set_type() == AddSpecificationResourceParams::HMM) {
      hmm_features.emplace();
      if (!ReadProtoFromFileResource(file.get(), &*hmm_features)) {
        return Res(TTS_INITIALIZATION_ERROR, "Failed to load HMM features set");
      }
      if (!HmmLabelGenerator::ToFeatureSet(*hmm_features, &feature_set)) {
        return Res(TTS_INITIALIZATION_ERROR, "Failed to convert HMM features");
      }
    } else if (!ReadProtoFromFileResource(file.get(), &feature_set)) {
      return Res(TTS_INITIALIZATION_ERROR, "Failed to load feature set");
    }
    *out = std::make_unique<Resource>(Resource{AddSpecification(*phonology, feature_set),
                                               params.specification_type(), hmm_features});
    return Res();
  }
};

using AddSpecificationResourceResourceBuilder = AddSpecificationBuilder<AddSpecificationResource>;
REGISTER_CLASS(AddSpecificationResourceResourceBuilder);

using Velko2AddSpecificationResourceResourceBuilder =
    AddSpecificationBuilder<Velko2AddSpecificationResource>;
REGISTER_CLASS(Velko2AddSpecificationResourceResourceBuilder);

}  // namespace
}  // namespace speech::tts
