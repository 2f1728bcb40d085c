#include "speech/velko/engine/hmm/core/voice/hmm_voice.h"

#include <algorithm>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/hmm/decision_trees/compact/compact_decision_tree_registry.h"
#include "speech/velko/engine/hmm/decision_trees/regular_decision_tree_registry.h"
#include "speech/velko/engine/vocoder/lindeth.h"

namespace speech::velko::hmm {
namespace {

// Whether each model has an equal one in the other voice.
template <typename Map>
bool HasEquals(const Map& models, const Map& others, float tolerance) {
  return std::all_of(models.begin(), models.end(), [&](const auto& entry) {
    const auto other = others.find(entry.first);
    return other != others.end() && entry.second->Equals(*other->second, tolerance);
  });
}

}  // namespace

HmmVoice::HmmVoice() = default;
HmmVoice::~HmmVoice() = default;

bool HmmVoice::CompressFrom(const HmmVoice& source, CompressionType compression_type) {
  if (source.compression_type_ != CompressionType::kStandard ||
      compression_type == CompressionType::kStandard) {
    LOG_ERROR("Can't convert a voice from \"%s\" to \"%s\"",
              CompressionTypeToString(source.compression_type_),
              CompressionTypeToString(compression_type));
    return false;
  }
  compression_type_ = compression_type;
  header_ = source.header_;
  model_types_ = source.model_types_;
  owns_data_ = false;
  windows_ = source.windows_;
  gv_models_ = source.gv_models_;
  if (!regression_class_mapping_.CopyFrom(source.regression_class_mapping_)) {
    LOG_ERROR("Failed to copy adaptation regression class mapping!");
    return false;
  }
  LOG_INFO("Compression format: %s", CompressionTypeToString(compression_type));
  pools_ = std::make_unique<PdfPools>(compression_type);
  pools_->CompressFrom(*source.pools_);
  auto trees = std::make_unique<CompactDecisionTreeRegistry>();
  const bool is_compiled =
      trees->Compile(static_cast<const RegularDecisionTreeRegistry&>(*source.trees_));
  trees_ = std::move(trees);
  return is_compiled;
}

bool HmmVoice::IsEquivalent(const HmmVoice& other, float tolerance) const {
  const Header &a = header_, &b = other.header_;
  const struct {
    bool differs;
    const char* message;
  } kDifferences[] = {
      {a.checksum != b.checksum, "Checksum values differ"},
      {compression_type_ != other.compression_type_, "Compression types differ"},
      {a.voice_type != b.voice_type, "Voice types differ"},
      {a.sample_rate != b.sample_rate, "Sample rates differ"},
      {a.frame_period != b.frame_period, "Frame periods differ"},
      {a.frequency_warping != b.frequency_warping, "Frequency warping factors differ"},
      {a.mgc_gamma_stage != b.mgc_gamma_stage, "Gamma stage factors differ"},
      {owns_data_ != other.owns_data_, "Data owner differs"},
      {!HasEquals(windows_, other.windows_, tolerance), "Dynamic window differs"},
      {!HasEquals(gv_models_, other.gv_models_, tolerance), "GV models differ"},
      {!regression_class_mapping_.Equals(other.regression_class_mapping_),
       "Adaptation regression class mappings differ!"},
  };
  for (const auto& difference : kDifferences) {
    if (!difference.differs) continue;
    LOG_INFO("%s", difference.message);
    Logger::Info("Configurations are not equivalent");
    return false;
  }
  Logger::Warn("Trees are not being evaluated");
  if (pools_->Equal(*other.pools_, tolerance)) return true;
  Logger::Info("Pdfs are not equivalent");
  return false;
}

bool HmmVoice::InitializePrerequisiteData() {
  prerequisite_data_ = std::make_unique<LindethPrerequisiteData>();
  return prerequisite_data_->Initialize(static_cast<float>(header_.sample_rate));
}

}  // namespace speech::velko::hmm
