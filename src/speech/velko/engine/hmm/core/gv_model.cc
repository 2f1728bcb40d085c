// A model in a file: its dimension in 4 bytes, then the means and the variances in 8 bytes each.

#include "speech/velko/engine/hmm/core/gv_model.h"

#include <algorithm>
#include <cmath>

#include "speech/velko/engine/common/core/file_utils.h"
#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/hmm/core/io_section_tags.h"

namespace speech::velko::hmm {

using speech::tts::FileResource;

namespace gv {
namespace {

bool AreNear(const std::vector<double>& a, const std::vector<double>& b, float tolerance) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [=](double x, double y) { return !(std::abs(x - y) > tolerance); });
}

}  // namespace

bool Model::Load(FileResource* file) {
  uint32_t dimension;
  if (file->SafeRead(&dimension, 1) != 1 || dimension > 65535) return false;
  mean_.resize(dimension);
  variance_.resize(dimension);
  return file->SafeRead(mean_.data(), dimension) == dimension &&
         file->SafeRead(variance_.data(), dimension) == dimension;
}

bool Model::Save(FileResource* file) const {
  const auto dimension = static_cast<uint32_t>(mean_.size());
  return file->write(&dimension, 4, 1) == 1 &&
         (dimension == 0 || (file->write(mean_.data(), 8, dimension) == dimension &&
                             file->write(variance_.data(), 8, dimension) == dimension));
}

bool Model::Equals(const Model& other, float tolerance) const {
  return AreNear(mean_, other.mean_, tolerance) && AreNear(variance_, other.variance_, tolerance);
}

}  // namespace gv

bool LoadGlobalVariance(FileResource* file, const std::vector<ModelType>& model_types,
                        GvModels* models) {
  const int64_t start = file->Tell();
  if (file_utils::GetToken(file) != MakeOpenTag(SectionNames::kTagGv)) {
    return file->Seek(FileResource::kSeekSet, start);
  }
  for (const ModelType type : model_types) {
    if (type == ModelType::kDur) continue;
    auto model = std::make_shared<gv::Model>();
    if (!ReadOpenTag(file, ModelType2Str(type)) || !model->Load(file) ||
        !ReadCloseTag(file, ModelType2Str(type))) {
      LOG_ERROR("Failed to load GV model for \"%s\"", ModelType2Str(type).c_str());
      return false;
    }
    (*models)[type] = std::move(model);
  }
  return ReadCloseTag(file, SectionNames::kTagGv);
}

bool SaveGlobalVariance(const GvModels& models, const std::vector<ModelType>& model_types,
                        FileResource* file) {
  if (models.empty()) return true;
  WriteTextTag(file, MakeOpenTag(SectionNames::kTagGv));
  for (const ModelType type : model_types) {
    if (type == ModelType::kDur) continue;
    const auto model = models.find(type);
    if (model == models.end()) return false;
    WriteTextTag(file, MakeOpenTag(ModelType2Str(type)));
    if (!model->second->Save(file)) return false;
    WriteTextTag(file, MakeCloseTag(ModelType2Str(type)));
  }
  WriteTextTag(file, MakeCloseTag(SectionNames::kTagGv));
  return true;
}

}  // namespace speech::velko::hmm
