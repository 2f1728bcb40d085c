#include "japanese_tokenizer/dictionary/character_codes.h"

namespace tovu::dictionary {
namespace {

// What the first byte says of the other characters' codes.
enum : uint8_t {
  kLatin1 = 0xfc,       // the low byte follows
  kLowByteZero = 0xfd,  // the high byte follows
  kTwoBytes = 0xfe,
  kLongest = 0xff,  // the highest byte follows, with flags, and then those that aren't 0
};
constexpr uint8_t kMiddleByteZero = 0x80, kLastByteZero = 0x40;

}  // namespace

void CompactCode::Encode(StringPiece text, std::string* output) const {
  for (ConstChar32Iterator it(text); !it.Done(); it.Next()) {
    const char32 c = it.Get();
    const uint8_t high = c >> 16, middle = c >> 8, low = c;
    const auto append = [output](std::initializer_list<int> bytes) {
      output->append(bytes.begin(), bytes.end());
    };
    if (U'ぁ' <= c && c <= U'ゔ') {
      append({hiragana + static_cast<int>(c - U'ぁ')});
    } else if (U'ァ' <= c && c <= U'ー') {
      append({katakana + static_cast<int>(c - U'ァ')});
    } else if (c < 0x100) {
      append({kLatin1, low});
    } else if (c < 0x10000 && low == 0) {
      append({kLowByteZero, middle});
    } else if (0x4e00 <= c && c < 0x9800) {
      append({kanji + (middle - 0x4e), low});
    } else if (0x10000 <= c && c < 0x110000) {
      append(
          {kLongest, high | (middle == 0 ? kMiddleByteZero : 0) | (low == 0 ? kLastByteZero : 0)});
      if (middle != 0) append({middle});
      if (low != 0) append({low});
    } else {
      append({kTwoBytes, middle, low});
    }
  }
}

void CompactCode::Decode(StringPiece code, std::string* output) const {
  const auto next = [&code] {
    if (code.empty()) return 0u;
    const unsigned byte = static_cast<uint8_t>(code[0]);
    code.remove_prefix(1);
    return byte;
  };
  while (!code.empty()) {
    const unsigned first = next();
    char32 c;
    if (hiragana <= first && first <= hiragana + (U'ゔ' - U'ぁ')) {
      c = U'ぁ' + first - hiragana;
    } else if (katakana <= first && first <= katakana + (U'ー' - U'ァ')) {
      c = U'ァ' + first - katakana;
    } else if (first == kLatin1) {
      c = next();
    } else if (first == kLowByteZero) {
      c = next() << 8;
    } else if (first == kTwoBytes) {
      c = next() << 8;
      c |= next();
    } else if (first == kLongest) {
      const unsigned flags = next();
      c = (flags & 0x1f) << 16;
      if ((flags & kMiddleByteZero) == 0) c |= next() << 8;
      if ((flags & kLastByteZero) == 0) c |= next();
    } else {
      c = (0x4e + static_cast<uint8_t>(first - kanji)) << 8;
      c |= next();
    }
    Util::UCS4ToUTF8Append(c, output);
  }
}

void SwapCharacters(std::initializer_list<SwappedRange> ranges, StringPiece text,
                    std::string* output) {
  for (ConstChar32Iterator it(text); !it.Done(); it.Next()) {
    char32 c = it.Get();
    for (const auto [first, last, offset] : ranges) {
      if (first <= c && c <= last) {
        c -= offset;
        break;
      }
      if (first - offset <= c && c <= last - offset) {
        c += offset;
        break;
      }
    }
    Util::UCS4ToUTF8Append(c, output);
  }
}

}  // namespace tovu::dictionary
