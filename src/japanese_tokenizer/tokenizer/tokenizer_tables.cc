#include "japanese_tokenizer/tokenizer/tokenizer_tables.h"

#include <algorithm>

#include "japanese_tokenizer/tokenizer/reverse_dictionary_codec.h"
#include "speech/portable/compat/logging.h"

namespace tovu::tokenizer {

bool TokenizerTables::Init(StringPiece blob) {
  if (!DeserializeEmbeddedDataSet(blob, &data)) {
    LOG(ERROR) << "The tokenizer's data are damaged.";
    return false;
  }
  if (!connector.Init(data.connection_image)) return false;
  const size_t num_pos = std::min(data.pos_strings.size(), connector.num_pos());
  for (const auto rule : {EmbeddedDataSet::kFixedReading, EmbeddedDataSet::kNumber,
                          EmbeddedDataSet::kKanjiNumber, EmbeddedDataSet::kCounterSuffix}) {
    SOFT_CHECK_MSG(data.pos_of(rule) < num_pos, "The tokenizer lacks a part of speech.");
  }
  return dictionary.Init(std::make_unique<ReverseDictionaryCodec>(), data.dictionary_image,
                         num_pos);
}

std::string TokenizerTables::ReadingOf(const Lattice& lattice, const LatticeNode& node) const {
  return node.reading.empty() ? dictionary.GetValue(lattice.TextOf(node), node.value)
                              : node.reading.ToString();
}

}  // namespace tovu::tokenizer
