// Words for a part of a text whose reading a caller knows.

#ifndef JAPANESE_TOKENIZER_TOKENIZER_FIXED_READING_H_
#define JAPANESE_TOKENIZER_TOKENIZER_FIXED_READING_H_

#include "japanese_tokenizer/tokenizer/lattice.h"
#include "japanese_tokenizer/tokenizer/tokenizer_tables.h"

namespace tovu::tokenizer {

// Inserts the cheapest words of the dictionary that are read so together, whatever their accents,
// as a chain. If there are none, as for a reading with an accent, it is one word. The reading must
// outlive the lattice.
void InsertNodesForReading(const TokenizerTables& tables, size_t begin, size_t end,
                           StringPiece reading, Lattice* lattice);

}  // namespace tovu::tokenizer

#endif  // JAPANESE_TOKENIZER_TOKENIZER_FIXED_READING_H_
