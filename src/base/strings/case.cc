#include "base/strings/case.h"

#include <algorithm>
#include <cstring>

#include "base/strings/ascii.h"
#include "base/strings/memutil.h"

namespace {

void MapToBuffer(char (*map)(char), const char* text, char* buffer, int size) {
  if (size < 1) return;
  char* const end = std::transform(text, text + strnlen(text, size - 1), buffer, map);
  *end = '\0';
}

}  // namespace

Capitalization GetCapitalization(const char* text) {
  bool any_lower = false, any_upper = false, later_upper = false;
  for (; *text != '\0'; ++text) {
    if (ascii_islower(*text)) {
      any_lower = true;
    } else if (ascii_isupper(*text)) {
      later_upper = any_lower || any_upper;
      any_upper = true;
    }
  }
  if (!any_upper) return any_lower ? kAllLowerCase : kNoLetters;
  if (!any_lower) return kAllUpperCase;
  return later_upper ? kMixedCase : kFirstUpperCase;
}

int CaseCompare(StringPiece a, StringPiece b) {
  const int difference = memcasecmp(a.data(), b.data(), std::min(a.size(), b.size()));
  if (difference != 0 || a.size() == b.size()) return difference;
  return a.size() < b.size() ? -1 : 1;
}

void LowerString(char* text) { std::transform(text, text + strlen(text), text, ascii_tolower); }
void LowerString(std::string* text) {
  std::transform(text->begin(), text->end(), text->begin(), ascii_tolower);
}
void UpperString(char* text) { std::transform(text, text + strlen(text), text, ascii_toupper); }
void UpperString(std::string* text) {
  std::transform(text->begin(), text->end(), text->begin(), ascii_toupper);
}

void LowerStringToBuf(const char* text, char* buffer, int size) {
  MapToBuffer(ascii_tolower, text, buffer, size);
}
void UpperStringToBuf(const char* text, char* buffer, int size) {
  MapToBuffer(ascii_toupper, text, buffer, size);
}

void TitlecaseString(std::string* text, StringPiece delimiters) {
  bool raise = true;
  for (char& c : *text) {
    if (raise) c = ascii_toupper(c);
    raise = delimiters.find(c) != StringPiece::npos;
  }
}
