#include "speech/velko/engine/common/core/string_utils.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

#include "base/strings/c_locale.h"
#include "base/strings/case.h"
#include "base/strings/numbers.h"
#include "base/strings/split.h"
#include "base/strings/strcat.h"
#include "base/strings/stringprintf.h"
#include "base/strings/util.h"

namespace speech::velko::string_utils {
namespace {

constexpr size_t npos = std::string::npos;

// Converts every field of the text, an empty one included.
template <typename T>
std::vector<T> ToVector(std::string text, char separator, T (*convert)(const std::string&)) {
  std::vector<T> values;
  StripWhitespace(text);
  if (text.empty()) return values;
  for (const StringPiece field : strings::Split(text, separator)) {
    values.push_back(convert(field.ToString()));
  }
  return values;
}

}  // namespace

std::string ToString(double value, int precision) { return StringPrintf("%.*f", precision, value); }

std::string EToString(float value) { return StringPrintf("%e", value); }

std::string ToString(const std::vector<std::string>& items, std::string_view separator) {
  return strings::Join(items, separator);
}

std::string UnSplitString(const std::vector<std::string>& items) { return ToString(items, " "); }

int ToInt(const std::string& text) { return ParseLeadingDec32Value(text.c_str(), 0); }
int64_t ToInt64(const std::string& text) { return ParseLeadingDec64Value(text.c_str(), 0); }
double ToDouble(const std::string& text) { return strings::CLocaleStrtod(text.c_str(), nullptr); }
float ToFloat(const std::string& text) { return static_cast<float>(ToDouble(text)); }

bool ToBool(const std::string& text) {
  const std::string lower = ToLower(text);
  return lower == "t" || lower == "true";
}

bool IsInt(const std::string& text) {
  // The limits themselves stand for numbers out of range.
  constexpr int kMin = std::numeric_limits<int>::min(), kMax = std::numeric_limits<int>::max();
  char* end;
  const long long value = strtoll(text.c_str(), &end, 10);
  return *end == '\0' && kMin < value && value < kMax;
}

bool IsDouble(const std::string& text) {
  char* end;
  strings::CLocaleStrtod(text.c_str(), &end);
  return *end == '\0';
}

std::vector<int> ToIntVector(const std::string& text, char separator) {
  return ToVector(text, separator, ToInt);
}
std::vector<float> ToFloatVector(const std::string& text) { return ToVector(text, ' ', ToFloat); }

std::vector<std::string> SplitString(const std::string& text, char separator) {
  return strings::Split(text, separator, strings::SkipEmpty());
}

std::vector<std::string> SplitString(const std::string& text, const std::string& separators) {
  if (separators.empty() && !text.empty()) return {text};  // AnyOf("") would cut everywhere
  return strings::Split(text, strings::delimiter::AnyOf(separators), strings::SkipEmpty());
}

std::vector<std::string> SplitBracketedString(const std::string& text, char separator) {
  std::string bare = text;
  remove(bare, '{');
  remove(bare, '}');
  return SplitString(bare, separator);
}

std::vector<std::string> SplitQuotedStrings(const std::string& text) {
  std::vector<std::string> pieces;
  for (size_t open = text.find('"'); open != npos;) {
    const size_t close = text.find('"', open + 1);
    pieces.push_back(text.substr(open + 1, close - open - 1));
    open = close == npos ? npos : text.find('"', close + 1);
  }
  return pieces;
}

std::vector<char> ToCharVector(const std::string& text) { return {text.begin(), text.end()}; }

bool contains(std::string_view text, char part) { return text.find(part) != npos; }
bool contains(std::string_view text, std::string_view part) { return text.find(part) != npos; }

char front(const std::string& text) { return text.empty() ? '\0' : text.front(); }
char back(const std::string& text) { return text.empty() ? '\0' : text.back(); }

std::string after(std::string_view text, char separator) {
  return after(text, std::string_view(&separator, 1));
}
std::string after(std::string_view text, std::string_view separator) {
  const size_t position = text.find(separator);
  return position == npos ? "" : std::string(text.substr(position + separator.size()));
}
std::string before(std::string_view text, char separator) {
  return std::string(text.substr(0, text.find(separator)));
}
std::string before(std::string_view text, std::string_view separator) {
  return std::string(text.substr(0, text.find(separator)));
}
std::string rbefore(std::string_view text, char separator) {
  return std::string(text.substr(0, text.rfind(separator)));
}
std::string rbefore(std::string_view text, std::string_view separator) {
  return std::string(text.substr(0, text.rfind(separator)));
}

std::string& insert(std::string& text, int position, char c) { return text.insert(position, 1, c); }
std::string& insert(std::string& text, int position, std::string_view part) {
  return text.insert(position, part);
}

void remove(std::string& text, char c) {
  text.erase(std::remove(text.begin(), text.end(), c), text.end());
}

void gsub(std::string& text, const std::string& pattern, const std::string& replacement) {
  GlobalReplaceSubstring(pattern, replacement, &text);
}

bool IsSpace(char c) { return c == ' ' || c == '\t'; }
bool IsNewline(char c) { return c == '\n' || c == '\r'; }

void StripWhitespace(std::string& text) {
  text.erase(text.find_last_not_of(" \t\r\n") + 1);
  text.erase(0, text.find_first_not_of(" \t"));
}

std::string ToLower(const std::string& text) {
  std::string lower = text;
  LowerString(&lower);
  return lower;
}

std::string ToUpper(const std::string& text) {
  std::string upper = text;
  UpperString(&upper);
  return upper;
}

void StripQuotes(std::string* text) {
  if (front(*text) == '"') text->erase(0, 1);
  if (back(*text) == '"') text->pop_back();
}

void StripQuoteMarks(std::string* text, std::string_view marks) {
  if (text->size() < 2 || text->front() != text->back() || !contains(marks, text->front())) return;
  text->pop_back();
  text->erase(0, 1);
}

void TrimSingleQuote(std::string& text, bool front) {
  if (text.empty() || (front ? text.front() : text.back()) != '\'') return;
  text.erase(front ? 0 : text.size() - 1, 1);
}

std::string QuoteString(const std::string& text) { return '"' + EscapeString(text, "\"\\") + '"'; }

std::string UnescapeString(const std::string& text) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\\') {
      if (++i == text.size()) break;
      if (text[i] != '"' && text[i] != '\\') result += '\\';
    }
    result += text[i];
  }
  return result;
}

bool IsUnescapedQuote(const std::string& text, int index) {
  if (index < 0 || static_cast<size_t>(index) >= text.size() || text[index] != '"') return false;
  int before = index;
  while (before > 0 && text[before - 1] == '\\') --before;
  return (index - before) % 2 == 0;
}

void EscapeStringInPlace(std::string* text, std::string_view characters) {
  *text = EscapeString(*text, characters);
}

std::string EscapeString(std::string_view text, std::string_view characters) {
  std::string escaped;
  for (const char c : text) {
    if (contains(characters, c)) escaped += '\\';
    escaped += c;
  }
  return escaped;
}

void StringListToDict(const std::vector<std::string>& keys, StringHashMap<bool>* dict, bool value) {
  for (const std::string& key : keys) (*dict)[key] = value;
}

}  // namespace speech::velko::string_utils
