#include "japanese_tokenizer/base/util.h"

#include <algorithm>
#include <cstdint>

#include "base/strings/strip.h"

namespace tovu {
namespace {

// They tell the length of a character, and are none in ASCII.
int LeadingOnes(char first) { return __builtin_clz(~(static_cast<uint8_t>(first) << 24)); }

}  // namespace

size_t Util::OneCharLen(const char* p) {
  const int ones = LeadingOnes(*p);
  return ones < 2 ? 1 : std::min(ones, 4);
}

char32 Util::UTF8ToUCS4(const char* begin, const char* end, size_t* mblen) {
  *mblen = 0;
  if (begin == end) return 0;
  const int length = LeadingOnes(*begin);
  if (length == 0) {
    *mblen = 1;
    return *begin;
  }
  if (length == 1 || length > 6 || length > end - begin) return 0;
  char32 c = static_cast<uint8_t>(*begin) & (0x7f >> length);
  for (int i = 1; i < length; ++i) {
    if ((begin[i] & 0xc0) != 0x80) return 0;
    c = c << 6 | (begin[i] & 0x3f);
  }
  const char32 first_of_length = length == 2 ? 0x80 : 1 << (5 * length - 4);
  if (c < first_of_length) return 0;
  *mblen = length;
  return c;
}

void Util::UCS4ToUTF8Append(char32 c, std::string* output) {
  if (c == 0) return;
  if (c < 0x80) {
    output->push_back(static_cast<char>(c));
    return;
  }
  int length = 2;
  while (length < 6 && c >> (5 * length + 1) != 0) ++length;
  output->push_back(static_cast<char>(0xff00 >> length | c >> (6 * (length - 1))));
  for (int i = length - 2; i >= 0; --i) {
    output->push_back(static_cast<char>(0x80 | (c >> (6 * i) & 0x3f)));
  }
}

void Util::UCS4ToUTF8(char32 c, std::string* output) {
  output->clear();
  UCS4ToUTF8Append(c, output);
}

void Util::StripWhiteSpaces(StringPiece input, std::string* output) {
  *output = WithoutSpaceAround(input).ToString();
}

void Util::SplitCSV(StringPiece input, std::vector<std::string>* output) {
  output->clear();
  for (size_t i = 0; i < input.size(); ++i) {
    i = std::min(input.find_first_not_of(" \t", i), input.size());
    std::string field;
    const bool is_quoted = i < input.size() && input[i] == '"';
    if (is_quoted) {
      for (++i; i < input.size(); ++i) {
        if (input[i] == '"' && (++i == input.size() || input[i] != '"')) break;
        field += input[i];
      }
    }
    const size_t comma = std::min(input.find(',', i), input.size());
    if (!is_quoted) field = input.substr(i, comma - i).ToString();
    output->push_back(field.c_str());  // up to a NUL
    if (!is_quoted && comma + 1 == input.size()) output->emplace_back();
    i = comma;
  }
}

}  // namespace tovu
