#include "japanese_tokenizer/tokenizer/lattice.h"

namespace tovu {

Lattice::Lattice(StringPiece key)
    : key_(key.ToString()), begin_nodes_(key.size() + 1), end_nodes_(key.size() + 1) {
  LatticeNode* const bos = NewNode(0, 0);
  bos->prev = bos;
  end_nodes_.front() = bos;
  begin_nodes_.back() = NewNode(key.size(), key.size());
}

LatticeNode* Lattice::NewNode(size_t begin, size_t end) {
  LatticeNode& node = nodes_.emplace_back();
  node.begin_pos = static_cast<uint32_t>(begin);
  node.end_pos = static_cast<uint32_t>(end);
  return &node;
}

void Lattice::Insert(LatticeNode* list) {
  LatticeNode** last = &list;
  for (; *last != nullptr; last = &(*last)->begin_next) {
    LatticeNode*& end_nodes = end_nodes_[(*last)->end_pos];
    (*last)->end_next = end_nodes;
    end_nodes = *last;
  }
  if (list == nullptr) return;
  LatticeNode*& begin_nodes = begin_nodes_[list->begin_pos];
  *last = begin_nodes;
  begin_nodes = list;
}

}  // namespace tovu
