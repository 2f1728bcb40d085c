#include "base/strings/search.h"

#include <algorithm>
#include <cstring>

#include "base/strings/ascii.h"
#include "base/strings/memutil.h"
#include "speech/portable/compat/logging.h"

namespace {

constexpr size_t npos = StringPiece::npos;

size_t Size(const char* text) { return text == nullptr ? 0 : strlen(text); }

const char* NextAlnum(const char* text) {
  while (*text != '\0' && !ascii_isalnum(*text)) ++text;
  return text;
}

// Whether the text starts with the letters and digits of the needle.
bool StartsWithAlnum(const char* text, const char* needle) {
  for (;; ++text, ++needle) {
    needle = NextAlnum(needle);
    if (*needle == '\0') return true;
    text = NextAlnum(text);
    if (ascii_tolower(*text) != ascii_tolower(*needle)) return false;
  }
}

using Comparison = int(const char*, const char*, size_t);

int CompareBytes(const char* a, const char* b, size_t n) { return memcmp(a, b, n); }

const char* FindPrefix(const char* text, int text_size, const char* prefix, int prefix_size,
                       Comparison compare) {
  const bool is_there = prefix_size <= text_size && compare(text, prefix, prefix_size) == 0;
  return is_there ? text + prefix_size : nullptr;
}

const char* FindSuffix(const char* text, int text_size, const char* suffix, int suffix_size,
                       Comparison compare) {
  if (suffix_size > text_size) return nullptr;
  const char* const start = text + text_size - suffix_size;
  return compare(start, suffix, suffix_size) == 0 ? start : nullptr;
}

}  // namespace

const char* strnstr(const char* haystack, const char* needle, size_t length) {
  return memmatch(haystack, strnlen(haystack, length), needle, strlen(needle));
}

const char* gstrcasestr(const char* haystack, const char* needle) {
  return gstrncasestr(haystack, needle, npos);
}

const char* gstrncasestr(const char* haystack, const char* needle, size_t length) {
  return int_memmatch<false>(haystack, strnlen(haystack, length), needle, strlen(needle));
}

const char* gstrncasestr_split(const char* text, const char* prefix, char separator,
                               const char* suffix, size_t length) {
  const size_t prefix_size = Size(prefix), suffix_size = Size(suffix);
  length = strnlen(text, length);
  if (prefix_size + suffix_size >= length) return nullptr;
  const char* const end = text + length - suffix_size;
  for (const char* place = text + prefix_size;; ++place) {
    place = std::find(place, end, separator);
    if (place == end) return nullptr;
    if (memcasecmp(place + 1, suffix, suffix_size) == 0 &&
        memcasecmp(place - prefix_size, prefix, prefix_size) == 0) {
      return place - prefix_size;
    }
  }
}

const char* strcasestr_alnum(const char* haystack, const char* needle) {
  if (*NextAlnum(needle) == '\0') return haystack;
  for (const char* start = NextAlnum(haystack); *start != '\0'; start = NextAlnum(start + 1)) {
    if (StartsWithAlnum(start, needle)) return start;
  }
  return nullptr;
}

const char* strstr_delimited(const char* haystack, const char* needle, char delimiter) {
  if (haystack == nullptr || needle == nullptr) return nullptr;
  const size_t size = strlen(needle);
  if (size == 0) return haystack;
  for (const char* field = haystack; field != nullptr; field = strchr(field, delimiter)) {
    while (*field == delimiter && *field != '\0') ++field;
    if (*field == '\0') return nullptr;
    if (strncmp(field, needle, size) == 0 && (field[size] == delimiter || field[size] == '\0')) {
      return field;
    }
  }
  return nullptr;
}

const char* strnprefix(const char* text, int text_size, const char* prefix, int prefix_size) {
  return FindPrefix(text, text_size, prefix, prefix_size, CompareBytes);
}
const char* strncaseprefix(const char* text, int text_size, const char* prefix, int prefix_size) {
  return FindPrefix(text, text_size, prefix, prefix_size, memcasecmp);
}
const char* strnsuffix(const char* text, int text_size, const char* suffix, int suffix_size) {
  return FindSuffix(text, text_size, suffix, suffix_size, CompareBytes);
}
const char* strncasesuffix(const char* text, int text_size, const char* suffix, int suffix_size) {
  return FindSuffix(text, text_size, suffix, suffix_size, memcasecmp);
}
const char* strcasesuffix(const char* text, const char* suffix) {
  return strncasesuffix(text, static_cast<int>(strlen(text)), suffix,
                        static_cast<int>(strlen(suffix)));
}

const char* strchrnth(const char* text, char c, int n) {
  if (text == nullptr || n <= 0) return text;
  const size_t position = FindNth(text, c, n);
  return position == npos ? nullptr : text + position;
}

const char* AdjustedLastPos(const char* text, char separator, int n) {
  if (text == nullptr) return nullptr;
  const char* const nth = n > 0 ? strchrnth(text, separator, n) : nullptr;
  return nth != nullptr ? nth : strrchr(text, separator);
}

size_t FindNth(StringPiece text, char c, int n) {
  size_t position = npos;
  for (int i = 0; i < n && (i == 0 || position != npos); ++i) position = text.find(c, position + 1);
  return position;
}

size_t ReverseFindNth(StringPiece text, char c, int n) {
  size_t position = n < 1 ? npos : text.rfind(c);
  for (int i = 1; i < n && position != npos; ++i) {
    position = position == 0 ? npos : text.rfind(c, position - 1);
  }
  return position;
}

int CountSubstring(StringPiece text, StringPiece substring) {
  CHECK(substring.length() > 0);
  int count = 0;
  for (size_t place = text.find(substring); place != npos;
       place = text.find(substring, place + 1)) {
    ++count;
  }
  return count;
}

const char* ScanForFirstWord(const char* text, const char** end_ptr) {
  CHECK(end_ptr != NULL) << ": precondition violated";
  const StringPiece word = strings::ScanForFirstWord(text);
  if (word.empty()) return nullptr;
  *end_ptr = word.end();
  return word.begin();
}

namespace strings {

StringPiece ScanForFirstWord(StringPiece text) {
  const char* const begin = std::find_if_not(text.begin(), text.end(), ascii_isspace);
  return StringPiece(begin, std::find_if(begin, text.end(), ascii_isspace) - begin);
}

StringPiece FindEol(StringPiece text) {
  const size_t position = text.find_first_of("\r\n");
  const StringPiece rest = text.substr(position);
  return rest.substr(0, rest.starts_with("\r\n") ? 2 : 1);
}

bool IsPrint(StringPiece text) {
  return std::all_of(text.begin(), text.end(), [](char c) { return ' ' <= c && c <= '~'; });
}

}  // namespace strings

const char* AdvanceIdentifier(const char* text) {
  if (!ascii_isalpha(*text) && *text != '_') return nullptr;
  while (ascii_isalnum(*text) || *text == '_') ++text;
  return text;
}

bool IsIdentifier(const char* text) {
  const char* const end = AdvanceIdentifier(text);
  return end != nullptr && *end == '\0';
}

bool IsAscii(const char* text, int length) {
  return std::all_of(text, text + length, [](char c) { return (c & 0x80) == 0; });
}

bool OnlyWhitespace(StringPiece text) {
  return std::all_of(text.begin(), text.end(), ascii_isspace);
}
