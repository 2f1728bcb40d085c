// Finds the cheapest ways through a lattice.

#ifndef JAPANESE_TOKENIZER_TOKENIZER_BEST_PATH_H_
#define JAPANESE_TOKENIZER_TOKENIZER_BEST_PATH_H_

#include "japanese_tokenizer/tokenizer/connector.h"
#include "japanese_tokenizer/tokenizer/lattice.h"

namespace tovu {

// Gives each node its best predecessor and its cost: those of all words up to it and of the
// connections between them. Inside a chain nothing costs anything, but its first word.
void Viterbi(const Connector& connector, Lattice* lattice);

}  // namespace tovu

#endif  // JAPANESE_TOKENIZER_TOKENIZER_BEST_PATH_H_
