// NumberUtil: numbers in Japanese text.

#ifndef JAPANESE_TOKENIZER_BASE_NUMBER_UTIL_H_
#define JAPANESE_TOKENIZER_BASE_NUMBER_UTIL_H_

#include "base/strings/string_piece.h"

namespace tovu {

class NumberUtil {
 public:
  // Whether the text has digits, of either width, and nothing else.
  static bool IsArabicNumber(StringPiece text);
};

}  // namespace tovu

#endif  // JAPANESE_TOKENIZER_BASE_NUMBER_UTIL_H_
