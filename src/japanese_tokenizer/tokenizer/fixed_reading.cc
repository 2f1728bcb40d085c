#include "japanese_tokenizer/tokenizer/fixed_reading.h"

#include <deque>
#include <map>

#include "japanese_tokenizer/tokenizer/node_list_builder.h"
#include "japanese_tokenizer/tokenizer/reverse_dictionary_codec.h"

namespace tovu::tokenizer {
namespace {

// Words that are read as the beginning of the reading.
struct Spelling {
  LatticeNode* last;
  size_t length;  // of what is read
  int64_t cost;
  const Spelling* before;  // without the last word
};

// The cheapest way to spell the whole reading, or null. `spellings` keeps it.
const Spelling* FindSpelling(const TokenizerTables& tables, size_t begin, size_t end,
                             StringPiece reading, Lattice* lattice,
                             std::deque<Spelling>* spellings) {
  std::vector<std::vector<const Spelling*>> by_end(end - begin + 1);
  by_end[0] = {&spellings->emplace_back(Spelling{nullptr, 0, 0, nullptr})};
  const StringPiece text = StringPiece(lattice->key()).substr(0, end);
  for (size_t pos = begin; pos < end; ++pos) {
    const std::vector<const Spelling*>& all_before = by_end[pos - begin];
    if (all_before.empty()) continue;
    NodeListBuilder words(pos, lattice);
    tables.dictionary.LookupPrefix(text.substr(pos), &words);
    for (LatticeNode* word = words.nodes(); word != nullptr; word = word->begin_next) {
      const std::string word_reading = tables.ReadingOf(*lattice, *word);
      const StringPiece plain_reading = RemovePronunciationType(word_reading);
      std::map<size_t, Spelling> cheapest;  // by length
      for (const Spelling* before : all_before) {
        if (!reading.substr(before->length).starts_with(plain_reading)) continue;
        const int connection = before->last == nullptr ? 0
                                                       : tables.connector.GetTransitionCost(
                                                             before->last->rid, word->lid);
        const Spelling spelling = {word, before->length + plain_reading.size(),
                                   before->cost + connection + word->wcost, before};
        Spelling& known = cheapest.emplace(spelling.length, spelling).first->second;
        if (spelling.cost < known.cost) known = spelling;
      }
      for (const auto& [length, spelling] : cheapest) {
        by_end[word->end_pos - begin].push_back(&spellings->emplace_back(spelling));
      }
    }
  }
  const Spelling* best = nullptr;
  for (const Spelling* spelling : by_end.back()) {
    // Of equal ones the last, as between all words.
    if (spelling->length == reading.size() && (best == nullptr || spelling->cost <= best->cost)) {
      best = spelling;
    }
  }
  return best;
}

}  // namespace

void InsertNodesForReading(const TokenizerTables& tables, size_t begin, size_t end,
                           StringPiece reading, Lattice* lattice) {
  std::deque<Spelling> spellings;
  const Spelling* spelling = FindSpelling(tables, begin, end, reading, lattice, &spellings);
  if (spelling == nullptr) {
    LatticeNode* const node = lattice->NewNode(begin, end);
    node->reading = reading;
    node->lid = node->rid = tables.data.pos_of(EmbeddedDataSet::kFixedReading);
    lattice->Insert(node);
    return;
  }
  for (; spelling->last != nullptr; spelling = spelling->before) {
    LatticeNode* const node = spelling->last;
    node->begin_next = nullptr;
    if (spelling->before->last != nullptr) Lattice::Chain(spelling->before->last, node);
    lattice->Insert(node);
  }
}

}  // namespace tovu::tokenizer
