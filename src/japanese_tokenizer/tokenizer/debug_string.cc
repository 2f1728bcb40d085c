#include "japanese_tokenizer/tokenizer/debug_string.h"

#include "base/strings/strcat.h"

namespace tovu::tokenizer {
namespace {

std::string DescribeNode(const TokenizerTables& tables, const Lattice& lattice,
                         const LatticeNode& node) {
  const int64_t cost_before = node.prev == nullptr ? 0 : node.prev->cost;
  return StrCat("[con:", node.cost - cost_before - node.wcost, "][lid:", int{node.lid}, "]\"",
                tables.ReadingOf(lattice, node), "\"[wcost:", node.wcost, "][cost:", node.cost,
                "][rid:", int{node.rid}, "]");
}

std::string DescribePath(const TokenizerTables& tables, const Lattice& lattice,
                         const LatticeNode* last) {
  std::string text;
  for (; last != nullptr && last != lattice.bos_node(); last = last->prev) {
    text.insert(0, DescribeNode(tables, lattice, *last));
  }
  return text;
}

bool LeadsThrough(const LatticeNode* last, const LatticeNode* node) {
  while (last != nullptr && last->begin_pos >= node->end_pos) last = last->prev;
  return last == node;
}

}  // namespace

std::string DebugString(const TokenizerTables& tables, const Lattice& lattice,
                        const LatticeNode* displayed) {
  const auto path = [&](const LatticeNode* last) { return DescribePath(tables, lattice, last); };
  std::string text = StrCat("Best path: ", path(lattice.eos_node()), "\n");
  if (displayed == nullptr) return text;
  for (const LatticeNode* node = lattice.eos_node();
       node->prev != nullptr && node->begin_pos >= displayed->end_pos; node = node->prev) {
    for (const LatticeNode* rival = lattice.end_nodes(node->begin_pos); rival != nullptr;
         rival = rival->end_next) {
      if (rival == node->prev || !LeadsThrough(rival, displayed)) continue;
      StrAppend(&text, "The path ", path(rival), " ( + connection cost + wcost: ", node->wcost,
                ")\nwas defeated by the path \n", path(node->prev), " connecting to the node ",
                DescribeNode(tables, lattice, *node), "\n");
    }
  }
  return text;
}

}  // namespace tovu::tokenizer
