// Util: text for the Japanese tokenizer: UTF-8, lists of features, kana.
//
// Other than speech::tts::UnicodeUtils, it stops where text isn't UTF-8, and takes text with a
// length instead of a closing NUL.

#ifndef JAPANESE_TOKENIZER_BASE_UTIL_H_
#define JAPANESE_TOKENIZER_BASE_UTIL_H_

#include <cstddef>
#include <string>
#include <vector>

#include "base/strings/string_piece.h"

namespace tovu {

using char32 = char32_t;

class Util {
 public:
  // The length of a character as its first byte tells it, 1 to 4.
  static size_t OneCharLen(const char* p);

  // The first character, and its length. Both are 0 where no character begins, as at the end.
  // Surrogates count as characters, and so do the forms of 5 and 6 bytes.
  static char32 UTF8ToUCS4(const char* begin, const char* end, size_t* mblen);

  // Nothing for U+0000.
  static void UCS4ToUTF8Append(char32 c, std::string* output);
  static void UCS4ToUTF8(char32 c, std::string* output);

  static void StripWhiteSpaces(StringPiece input, std::string* output);

  // The fields of a line, without blanks before them. In double quotes a field may hold commas,
  // and quotes written twice.
  static void SplitCSV(StringPiece input, std::vector<std::string>* output);

  // Other characters stay, the katakana from ヵ on among them.
  static void HiraganaToKatakana(StringPiece input, std::string* output);
  static void KatakanaToHiragana(StringPiece input, std::string* output);
  // う and its mark become one character.
  static void NormalizeVoicedSoundMark(StringPiece input, std::string* output);
};

// Takes one character after the other off a text, up to its end or to what isn't UTF-8.
class ConstChar32Iterator {
 public:
  explicit ConstChar32Iterator(StringPiece text) : rest_(text) { Next(); }

  bool Done() const { return length_ == 0; }
  char32 Get() const { return c_; }
  void Next() {
    rest_.remove_prefix(length_);
    c_ = Util::UTF8ToUCS4(rest_.begin(), rest_.end(), &length_);
  }

 private:
  StringPiece rest_;  // begins with the current character
  char32 c_ = 0;
  size_t length_ = 0;
};

namespace tts {

using util = Util;  // the name that the front end knows

}  // namespace tts
}  // namespace tovu

#endif  // JAPANESE_TOKENIZER_BASE_UTIL_H_
