#include "speech/velko/engine/unit_selection/core/fast_voice_data.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/ling_arch/builder/phon_pos.h"
#include "speech/velko/engine/unit_selection/core/model_features.h"

namespace speech::velko {
namespace {

// Reads a configuration, and remembers whether something was missing.
class Reader {
 public:
  float Number(const TreeMap& tree, const std::string& path) {
    return Has(tree, path) ? tree.dot_val(path)->fval() : 0.0f;
  }
  const TreeMap& Tree(const TreeMap& tree, const std::string& path) {
    static const TreeMap* const empty = new TreeMap;
    return Has(tree, path) ? tree.dot_val(path)->tmval() : *empty;
  }
  bool is_complete() const { return is_complete_; }

 private:
  bool Has(const TreeMap& tree, const std::string& path) {
    if (tree.dot_contains(path)) return true;
    LOG_ERROR("Feature '%s' not defined!", path.c_str());
    is_complete_ = false;
    return false;
  }

  bool is_complete_ = true;
};

TableWeights ReadTable(const TreeMap& tree, const LinguisticAttributes::Mapping& mapping,
                       Reader* reader) {
  TableWeights weights;
  weights.scale = reader->Number(tree, "scale");
  const TreeMap& costs = reader->Tree(tree, "sub");
  if (const Val* const weight = costs.Find("default")) weights.default_weight = weight->fval();
  weights.num_values = mapping.size();
  weights.table.assign(mapping.size() * mapping.size(), weights.default_weight);
  for (const auto& [key, weight] : costs.entries()) {
    if (key == "default") continue;
    const int wanted = mapping.get_index(string_utils::before(key, '_'));
    const int found = mapping.get_index(string_utils::after(key, '_'));
    if (wanted < 0 || found < 0) continue;  // the mapping has logged it
    weights.table[wanted * mapping.size() + found] = weight.fval();
  }
  return weights;
}

// The patterns are written "i11-v%c**-v".
PhonPosWeights ReadPhonPos(const TreeMap& tree, Reader* reader) {
  PhonPosWeights weights;
  weights.scale = reader->Number(tree, "scale");
  for (const auto& [key, weight] : reader->Tree(tree, "sub").entries()) {
    if (key == "default") continue;
    const std::string wanted = string_utils::before(key, '%');
    const std::string found = string_utils::after(key, '%');
    PhonPosWeights::Pattern pattern = {};
    pattern.weight = weight.fval();
    // What can't be read has been logged, and counts as silence.
    ParsePhonPos(string_utils::before(wanted, '-'), &pattern.wanted_left);
    ParsePhonPos(string_utils::after(wanted, '-'), &pattern.wanted_right);
    ParsePhonPos(string_utils::before(found, '-'), &pattern.found_left);
    ParsePhonPos(string_utils::after(found, '-'), &pattern.found_right);
    weights.patterns.push_back(pattern);
  }
  return weights;
}

TargetWeightsModel ReadModelWeights(const TreeMap& tree, const LinguisticAttributes& attributes,
                                    Reader* reader) {
  TargetWeightsModel weights;
  for (size_t i = 0; i < weights.features.size(); ++i) {
    const ModelFeature& feature = kModelFeatures[i];
    if (feature.cost == ModelFeature::kTable) {
      weights.features[i] =
          ReadTable(reader->Tree(tree, feature.name), feature.MappingOf(attributes), reader);
    } else if (feature.cost == ModelFeature::kConstant) {
      weights.features[i].scale = 1.0f;
      weights.features[i].default_weight =
          reader->Number(tree, std::string(feature.name) + ".scale");
    }
  }
  weights.phon_pos = ReadPhonPos(reader->Tree(tree, kPhonPosFeature), reader);
  return weights;
}

TargetWeightsUnit ReadUnitWeights(const TreeMap& tree, Reader* reader) {
  TargetWeightsUnit weights;
  weights.f0 = reader->Number(tree, "f0.scale");
  weights.vowel_f0 = reader->Number(tree, "vowel_f0.scale");
  weights.sonorant_f0 = reader->Number(tree, "sonorant_f0.scale");
  weights.duration = reader->Number(tree, "dur.scale");
  weights.vowel_duration = reader->Number(tree, "vowel_dur.scale");
  weights.duration_threshold = reader->Number(tree, "threshold_ddur.scale");
  return weights;
}

JoinWeightsUnit ReadJoinWeights(const TreeMap& tree, const LinguisticAttributes& attributes,
                                Reader* reader) {
  JoinWeightsUnit weights;
  weights.join_add = reader->Number(tree, "join_add");
  const float f0_scale = reader->Number(tree, "unit.f0.scale");
  const float mfc_scale = reader->Number(tree, "unit.mfc.scale");
  weights.f0 = f0_scale * reader->Number(tree, "unit.f0.sub.f0");
  weights.obstruent_f0 = f0_scale * reader->Number(tree, "unit.f0.sub.obstruent_f0");
  weights.mfc = mfc_scale * reader->Number(tree, "unit.mfc.sub.mfc");
  weights.obstruent_mfc = mfc_scale * reader->Number(tree, "unit.mfc.sub.obstruent_mfc");

  for (size_t i = 0; i < attributes.phone_mapping.size(); ++i) {
    const std::string manner = attributes.Manner(attributes.phone_mapping.get_name(i));
    if (manner.empty() || weights.base_type.count(manner) > 0) continue;
    weights.base_type[manner] = reader->Number(tree, "base_type." + manner);
  }
  return weights;
}

}  // namespace

bool FastVoiceData::Init(const TreeMap& configuration, const LinguisticAttributes* attributes) {
  this->attributes = attributes;
  if (!configuration.TreeMapContains("join_function")) {
    LOG_ERROR("Join function details not specified");
    return false;
  }
  Reader reader;
  join = ReadJoinWeights(configuration["join_function"].tmval(), *attributes, &reader);

  const Val* const method = configuration.Find("target_cost_method");
  if (method == nullptr) {
    LOG_ERROR("Feature 'target_cost_method' not defined!");
    return false;
  }
  if (method->sval() == "torvanelo") {
    if (!configuration.TreeMapContains("target_weights")) {
      LOG_ERROR("Target weights details not specified");
      return false;
    }
    if (configuration.TreeMapContains("target_function")) {
      LOG_WARN("Torvanelo should not have any target_function defined in the engine config file.");
    }
    return reader.is_complete();
  }
  target_distance_scale = reader.Number(configuration, "target_distance_scale");
  model =
      ReadModelWeights(reader.Tree(configuration, "target_function.model"), *attributes, &reader);
  if (configuration.flag("unit_scoring")) {
    unit = ReadUnitWeights(reader.Tree(configuration, "target_function.unit"), &reader);
  }
  return reader.is_complete();
}

}  // namespace speech::velko
