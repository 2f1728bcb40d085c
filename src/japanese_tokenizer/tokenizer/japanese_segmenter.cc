#include "japanese_tokenizer/tokenizer/japanese_segmenter.h"

#include <algorithm>
#include <utility>

#include "japanese_tokenizer/tokenizer/best_path.h"
#include "japanese_tokenizer/tokenizer/lattice_builder.h"
#include "japanese_tokenizer/tokenizer/result_nodes.h"

namespace tovu::tts {

using tokenizer::BestPathIterator;
using tokenizer::SegmentationConstraint;
using tokenizer::TokenizerTables;

bool JapaneseSegmenter::Init(const char* data, size_t size) {
  auto tables = std::make_unique<TokenizerTables>();
  if (!tables->Init({data, size})) tables = nullptr;
  tables_ = std::move(tables);
  return tables_ != nullptr;
}

bool JapaneseSegmenter::Parse(StringPiece text,
                              const std::vector<SegmentationConstraint>& constraints,
                              std::vector<tokenizer::Node>* nodes) const {
  if (tables_ == nullptr || text.empty()) return false;
  Lattice lattice(text);
  if (!MakeLattice(*tables_, constraints, &lattice)) return false;
  Viterbi(tables_->connector, &lattice);
  if (lattice.eos_node()->prev == nullptr) return false;
  std::vector<const LatticeNode*> path;
  for (const LatticeNode* node = lattice.eos_node()->prev; node != lattice.bos_node();
       node = node->prev) {
    path.push_back(node);
  }
  std::reverse(path.begin(), path.end());
  *nodes = MakeResultNodes(*tables_, lattice, path, constraints);
  return true;
}

std::unique_ptr<BestPathIterator> JapaneseSegmenter::ParseNBest(
    StringPiece text, const std::vector<SegmentationConstraint>& constraints) const {
  if (tables_ == nullptr) return nullptr;
  auto paths = std::make_unique<BestPathIterator>(*tables_, text, constraints);
  return paths->Done() ? nullptr : std::move(paths);
}

}  // namespace tovu::tts
