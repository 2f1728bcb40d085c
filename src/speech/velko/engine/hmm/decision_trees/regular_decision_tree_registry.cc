#include "speech/velko/engine/hmm/decision_trees/regular_decision_tree_registry.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/hmm/core/io_section_tags.h"
#include "speech/velko/engine/hmm/decision_trees/hts_text.h"

namespace speech::velko::hmm {
namespace {

bool HasPdfIdsUpTo(size_t num_pdfs, const RegularTreeNode& node) {
  if (node.IsLeaf()) return node.pdf_id >= 1 && static_cast<size_t>(node.pdf_id) <= num_pdfs;
  return HasPdfIdsUpTo(num_pdfs, *node.yes()) && HasPdfIdsUpTo(num_pdfs, *node.no());
}

}  // namespace

bool RegularDecisionTreeRegistry::Load(speech::tts::FileResource* file,
                                       const std::vector<ModelType>& model_types) {
  if (!ReadOpenTag(file, SectionNames::kTagTrees)) return false;
  for (const ModelType type : model_types) {
    const std::string name = ModelType2Str(type);
    if (!ReadOpenTag(file, name)) return false;
    if (!LoadHts(file, MakeCloseTag(name), &sets_[type])) {
      LOG_ERROR("Failed to load regular tree \"%s\"", name.c_str());
      return false;
    }
  }
  if (!ReadCloseTag(file, SectionNames::kTagTrees)) return false;
  NumberPatterns();
  query_data_.Initialize(patterns_);
  return true;
}

// Compiled trees store these numbers.
void RegularDecisionTreeRegistry::NumberPatterns() {
  StringHashMap<uint32_t> numbers;
  for (auto& [type, set] : sets_) {
    const auto& questions = set.questions.questions_list();
    for (auto question = questions.rbegin(); question != questions.rend(); ++question) {
      std::vector<uint32_t> ids;
      for (const std::string& pattern : (*question)->patterns()) {
        const auto [number, is_new] = numbers.emplace(pattern, patterns_.size());
        if (is_new) patterns_.push_back(pattern);
        ids.push_back(number->second);
      }
      (*question)->set_pattern_ids(std::move(ids));
    }
  }
}

bool RegularDecisionTreeRegistry::Save(speech::tts::FileResource* file,
                                       const std::vector<ModelType>& model_types) const {
  file->fprintf("%s\n", MakeOpenTag(SectionNames::kTagTrees).c_str());
  for (const ModelType type : model_types) {
    const std::string name = ModelType2Str(type);
    const auto set = sets_.find(type);
    if (set == sets_.end()) {
      LOG_ERROR("There are no trees for \"%s\"", name.c_str());
      return false;
    }
    file->fprintf("%s\n", MakeOpenTag(name).c_str());
    if (!SaveHts(file, set->second, /*with_streams=*/true)) return false;
    file->fprintf("%s\n", MakeCloseTag(name).c_str());
  }
  file->fprintf("%s\n", MakeCloseTag(SectionNames::kTagTrees).c_str());
  return true;
}

size_t RegularDecisionTreeRegistry::NumTrees(ModelType type) const {
  const auto set = sets_.find(type);
  return set == sets_.end() ? 0 : set->second.trees.size();
}

bool RegularDecisionTreeRegistry::FindPdfId(ModelType type, const std::string& label, size_t state,
                                            const FastSpecQuery_by_Quelan* query,
                                            uint32_t* pdf_id) const {
  const auto set = sets_.find(type);
  const PattMatchPredictee phone(label, query == nullptr ? nullptr : &query->answers());
  return set != sets_.end() && set->second.FindPdfId(phone, state, pdf_id);
}

bool RegularDecisionTreeRegistry::HasPdfIdsUpTo(size_t num_pdfs, ModelType type,
                                                size_t state) const {
  if (state >= NumTrees(type)) return false;
  const auto* root = sets_.at(type).trees[state]->root();
  return hmm::HasPdfIdsUpTo(num_pdfs, *static_cast<const RegularTreeNode*>(root));
}

}  // namespace speech::velko::hmm
