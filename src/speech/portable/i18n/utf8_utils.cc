#include "speech/portable/i18n/utf8_utils.h"

#include <google/protobuf/stubs/common.h>

#include <algorithm>

#include "speech/portable/compat/logging.h"
#include "speech/portable/i18n/utf8_internal.h"

namespace speech {

bool Utf8Utils::IsStructurallyValid(const char* text, int len) {
  return google::protobuf::internal::IsStructurallyValidUTF8(text, len);
}

bool Utf8Utils::IsASCII7BIT(const char* text, int text_len) {
  CHECK_GE(text_len, 0);
  if (text_len == 0) return true;
  CHECK(text != NULL);
  return std::all_of(text, text + text_len, [](char c) { return (c & 0x80) == 0; });
}

const char* Utf8Utils::BackUpOneUTF8Character(const char* start, const char* end) {
  if (end <= start) return end;
  do --end;
  while (end > start && IsTrailByte(*end));
  return end;
}

void Utf8Utils::SplitIntoCharacters(const std::string& s, std::vector<std::string>* out) {
  out->clear();
  for (const char c : s) {
    if (out->empty() || !IsTrailByte(c)) out->emplace_back();
    out->back() += c;
  }
}

bool Utf8Utils::Latin1ToLower(std::string* s) {
  static const auto* const to_lower = GetLatin1ToLowerFst().release();
  return ApplyByteMappingFst(s, to_lower);
}

}  // namespace speech
