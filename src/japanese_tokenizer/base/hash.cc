// Bob Jenkins' hash of 1996, "lookup2".

#include "japanese_tokenizer/base/hash.h"

namespace tovu {
namespace {

void Mix(uint32_t& a, uint32_t& b, uint32_t& c) {
  a = (a - b - c) ^ c >> 13;
  b = (b - c - a) ^ a << 8;
  c = (c - a - b) ^ b >> 13;
  a = (a - b - c) ^ c >> 12;
  b = (b - c - a) ^ a << 16;
  c = (c - a - b) ^ b >> 5;
  a = (a - b - c) ^ c >> 3;
  b = (b - c - a) ^ a << 10;
  c = (c - a - b) ^ b >> 15;
}

// Up to four bytes, the lowest first; those beyond the end are 0.
uint32_t Word(StringPiece text, size_t position, int num_bytes = 4) {
  uint32_t word = 0;
  for (int i = 0; i < num_bytes && position + i < text.size(); ++i) {
    word |= uint32_t{static_cast<uint8_t>(text[position + i])} << 8 * i;
  }
  return word;
}

}  // namespace

uint32_t Hash::Fingerprint32WithSeed(StringPiece text, uint32_t seed) {
  uint32_t a = 0x9e3779b9, b = a, c = seed;
  size_t i = 0;
  for (; text.size() - i >= 12; i += 12) {
    a += Word(text, i);
    b += Word(text, i + 4);
    c += Word(text, i + 8);
    Mix(a, b, c);
  }
  // The last bytes; the lowest of c holds the length.
  a += Word(text, i);
  b += Word(text, i + 4);
  c += static_cast<uint32_t>(text.size()) + (Word(text, i + 8, 3) << 8);
  Mix(a, b, c);
  return c;
}

uint64_t Hash::FingerprintWithSeed(StringPiece text, uint32_t seed) {
  uint32_t high = Fingerprint32WithSeed(text, seed);
  uint32_t low = Fingerprint32WithSeed(text, 39703);
  if (high == 0 && low < 2) {
    high ^= 0x130f9bef;
    low ^= 0x94a0a928;
  }
  return uint64_t{high} << 32 | low;
}

}  // namespace tovu
