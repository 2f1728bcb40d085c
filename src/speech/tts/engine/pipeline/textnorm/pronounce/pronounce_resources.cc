// What pronounces words, as resources.

#include <memory>
#include <string>

#include "base/strings/strcat.h"
#include "speech/ardel3/core/object_registry.h"
#include "speech/tts/engine/phonology/base/phonology.h"
#include "speech/tts/engine/pipeline/core/data_source.h"
#include "speech/tts/engine/pipeline/resources/g2p_fst_resource_params.pb.h"
#include "speech/tts/engine/pipeline/resources/resource_builders.h"
#include "speech/tts/engine/textnorm/pronounce/g2p_fst.h"

namespace speech::tts {
namespace {

class G2pFstResourceBuilder : public CompoundResource<G2pFstResourceParams, G2pFst> {
  Res Init(const G2pFstResourceParams& params, const ardel::ResourceManager& resources,
           const std::string& data_dir, std::unique_ptr<G2pFst>* out) const override {
    const Phonology* phonology = nullptr;
    const Res status = resources.Get(params.phonology_ref(), &phonology);
    if (!status.ok()) return status;
    const std::string path = StrCat("\"", params.data_source().path(), "\"");
    const auto file = DataSource::Create(data_dir, params.data_source());
    if (file == nullptr) {
      return Res(TTS_INITIALIZATION_ERROR, StrCat("Cannot open ", path, " for reading"));
    }
    *out = std::make_unique<G2pFst>();
    if (!(*out)->Setup(phonology->definitions())) {
      return Res(TTS_INITIALIZATION_ERROR, "Failed to initialize G2P");
    }
    if (!(*out)->Load(file.get())) {
      return Res(TTS_INITIALIZATION_ERROR, "Failed to load G2P from " + path);
    }
    return Res();
  }
};
REGISTER_CLASS(G2pFstResourceBuilder);

}  // namespace
}  // namespace speech::tts
