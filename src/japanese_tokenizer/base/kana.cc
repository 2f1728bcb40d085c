// The kana conversions of Util.

#include <algorithm>

#include "base/strings/util.h"
#include "japanese_tokenizer/base/util.h"

namespace tovu {
namespace {

// Moves the characters from `first` to `last` by an offset.
std::string Shift(StringPiece text, char32 first, char32 last, int offset) {
  std::string shifted;
  shifted.reserve(text.size());
  while (!text.empty()) {
    size_t length;
    const char32 c = Util::UTF8ToUCS4(text.begin(), text.end(), &length);
    if (first <= c && c <= last) {
      Util::UCS4ToUTF8Append(c + offset, &shifted);
    } else {
      length = std::min(Util::OneCharLen(text.data()), text.size());
      shifted.append(text.data(), length);
    }
    text.remove_prefix(length);
  }
  return shifted;
}

}  // namespace

void Util::HiraganaToKatakana(StringPiece input, std::string* output) {
  NormalizeVoicedSoundMark(input, output);
  *output = Shift(*output, U'ぁ', U'ゔ', U'ァ' - U'ぁ');
}

void Util::KatakanaToHiragana(StringPiece input, std::string* output) {
  *output = Shift(input, U'ァ', U'ヴ', U'ぁ' - U'ァ');
}

void Util::NormalizeVoicedSoundMark(StringPiece input, std::string* output) {
  *output = StringReplace(input, "う゛", "ゔ", true);
}

}  // namespace tovu
