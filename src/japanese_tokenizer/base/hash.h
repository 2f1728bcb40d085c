// Hash: the fingerprints that name the sections of a dictionary image. Their values never change.

#ifndef JAPANESE_TOKENIZER_BASE_HASH_H_
#define JAPANESE_TOKENIZER_BASE_HASH_H_

#include <cstdint>

#include "base/strings/string_piece.h"

namespace tovu {

class Hash {
 public:
  static uint32_t Fingerprint32(StringPiece text) {
    return Fingerprint32WithSeed(text, 0xfd12deff);
  }
  static uint32_t Fingerprint32WithSeed(StringPiece text, uint32_t seed);

  // Never 0 or 1.
  static uint64_t Fingerprint(StringPiece text) { return FingerprintWithSeed(text, 36397); }
  static uint64_t FingerprintWithSeed(StringPiece text, uint32_t seed);
};

}  // namespace tovu

#endif  // JAPANESE_TOKENIZER_BASE_HASH_H_
