#include "japanese_tokenizer/tokenizer/fixed_reading.h"

#include <deque>
#include <map>

#include "japanese_tokenizer/tokenizer/node_list_builder.h"
#include "japanese_tokenizer/tokenizer/reverse_dictionary_codec.h"

namespace tovu::tokenizer {
namespace {

// Words that are read as the beginning of a reading.
struct Spelling {
  LatticeNode* last;  // null for no words
  size_t length;      // of what is read
  int64_t cost;
  const Spelling* before;  // without the last word
};

class ReadingSpeller {
 public:
  ReadingSpeller(const TokenizerTables& tables, StringPiece reading, Lattice* lattice)
      : tables_(tables), reading_(reading), lattice_(lattice) {}

  // The cheapest words that fill a part of the text and have the whole reading, or null.
  const Spelling* Spell(size_t begin, size_t end);

 private:
  // The cheapest ways to go on with a word, by their lengths.
  std::map<size_t, Spelling> Continue(const std::vector<const Spelling*>& spellings,
                                      LatticeNode* word) const;

  const TokenizerTables& tables_;
  const StringPiece reading_;
  Lattice* const lattice_;
  std::deque<Spelling> spellings_;
};

const Spelling* ReadingSpeller::Spell(size_t begin, size_t end) {
  std::vector<std::vector<const Spelling*>> by_end(end - begin + 1);
  by_end[0] = {&spellings_.emplace_back(Spelling{nullptr, 0, 0, nullptr})};
  const StringPiece text = StringPiece(lattice_->key()).substr(0, end);
  for (size_t pos = begin; pos < end; ++pos) {
    if (by_end[pos - begin].empty()) continue;
    NodeListBuilder words(pos, lattice_);
    tables_.dictionary.LookupPrefix(text.substr(pos), &words);
    for (LatticeNode* word = words.nodes(); word != nullptr; word = word->begin_next) {
      for (const auto& [length, spelling] : Continue(by_end[pos - begin], word)) {
        by_end[word->end_pos - begin].push_back(&spellings_.emplace_back(spelling));
      }
    }
  }
  const Spelling* best = nullptr;
  for (const Spelling* spelling : by_end.back()) {
    // Of equal ones the last, as between all words.
    if (spelling->length == reading_.size() && (best == nullptr || spelling->cost <= best->cost)) {
      best = spelling;
    }
  }
  return best;
}

std::map<size_t, Spelling> ReadingSpeller::Continue(const std::vector<const Spelling*>& spellings,
                                                    LatticeNode* word) const {
  std::map<size_t, Spelling> cheapest;
  const std::string word_reading = tables_.ReadingOf(*lattice_, *word);
  const StringPiece plain_reading = RemovePronunciationType(word_reading);
  for (const Spelling* before : spellings) {
    if (!reading_.substr(before->length).starts_with(plain_reading)) continue;
    const size_t length = before->length + plain_reading.size();
    int64_t cost = before->cost + word->wcost;
    if (before->last != nullptr) {
      cost += tables_.connector.GetTransitionCost(before->last->rid, word->lid);
    }
    const auto known = cheapest.find(length);
    if (known == cheapest.end() || cost < known->second.cost) {
      cheapest[length] = {word, length, cost, before};
    }
  }
  return cheapest;
}

}  // namespace

void InsertNodesForReading(const TokenizerTables& tables, size_t begin, size_t end,
                           StringPiece reading, Lattice* lattice) {
  ReadingSpeller speller(tables, reading, lattice);
  const Spelling* spelling = speller.Spell(begin, end);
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
