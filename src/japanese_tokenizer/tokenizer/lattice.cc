#include "japanese_tokenizer/tokenizer/lattice.h"

#include <algorithm>

#include "japanese_tokenizer/base/util.h"
#include "speech/portable/compat/logging.h"

namespace tovu {

void Lattice::SetKey(StringPiece key) {
  key_ = key.ToString();
  nodes_.clear();
  begin_nodes_.assign(key_.size() + 1, nullptr);
  end_nodes_.assign(key_.size() + 1, nullptr);
  LatticeNode* const bos = NewNode(0, 0);
  bos->prev = bos;
  end_nodes_.front() = bos;
  AddEnd();
}

void Lattice::AddEnd() { begin_nodes_.back() = NewNode(key_.size(), key_.size()); }

void Lattice::ShrinkKey(size_t size) {
  CHECK_LE(size, key_.size());
  key_.resize(size);
  begin_nodes_.resize(size + 1);
  end_nodes_.resize(size + 1);
  for (LatticeNode*& first : begin_nodes_) {
    for (LatticeNode** node = &first; *node != nullptr;) {
      if ((*node)->end_pos > size) {
        *node = (*node)->begin_next;
      } else {
        node = &(*node)->begin_next;
      }
    }
  }
  AddEnd();
}

void Lattice::AddSuffix(StringPiece suffix) {
  begin_nodes_.back() = nullptr;
  suffix.AppendToString(&key_);
  begin_nodes_.resize(key_.size() + 1);
  end_nodes_.resize(key_.size() + 1);
  AddEnd();
}

void Lattice::UpdateKey(StringPiece key) {
  constexpr size_t kMaxNodes = 8192;  // removed ones are only freed by SetKey()
  size_t kept = 0;
  for (size_t length; kept < key.size(); kept += length) {
    length = Util::OneCharLen(key.data() + kept);
    if (StringPiece(key_).substr(kept, length) != key.substr(kept, length)) break;
  }
  kept = std::min(kept, key.size());
  if (kept > key_.size() / 2 && nodes_.size() <= kMaxNodes) {
    ShrinkKey(kept);
    AddSuffix(key.substr(kept));
  } else {
    SetKey(key);
  }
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
