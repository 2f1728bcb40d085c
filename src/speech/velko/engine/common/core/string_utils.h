// The first-generation engine's string helpers. Bytes are characters: nothing here knows
// UTF-8.

#ifndef SPEECH_VELKO_ENGINE_COMMON_CORE_STRING_UTILS_H_
#define SPEECH_VELKO_ENGINE_COMMON_CORE_STRING_UTILS_H_

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

namespace speech::velko {

template <typename T>
using StringHashMap = std::unordered_map<std::string, T>;

namespace string_utils {

// ToString(2.5) is "2.500000". A character type prints as its number.
std::string ToString(double value, int precision = 6);
template <typename Int, typename = std::enable_if_t<std::is_integral_v<Int>>>
std::string ToString(Int value) {
  return std::to_string(value);
}
std::string EToString(float value);  // 2.500000e+00

std::string ToString(const std::vector<std::string>& items, std::string_view separator);
std::string UnSplitString(const std::vector<std::string>& items);  // with blanks

// The number that the text starts with, or 0; an integer out of range becomes the nearest.
int ToInt(const std::string& text);
int64_t ToInt64(const std::string& text);
double ToDouble(const std::string& text);
float ToFloat(const std::string& text);
bool ToBool(const std::string& text);  // t or true, in any case

// Whether the whole text is a number. The empty text is; the largest and the smallest int
// are not.
bool IsInt(const std::string& text);
bool IsDouble(const std::string& text);

// One number for each field, an empty field included: "1,,2" is 1, 0, 2.
std::vector<int> ToIntVector(const std::string& text, char separator);
std::vector<float> ToFloatVector(const std::string& text);  // between blanks

// The pieces between separators, without empty ones.
std::vector<std::string> SplitString(const std::string& text, char separator);
std::vector<std::string> SplitString(const std::string& text, const std::string& separators);
// The same, all braces removed before.
std::vector<std::string> SplitBracketedString(const std::string& text, char separator);
// What stands between the first and second, third and fourth... double quote.
std::vector<std::string> SplitQuotedStrings(const std::string& text);
std::vector<char> ToCharVector(const std::string& text);

bool contains(std::string_view text, char part);
bool contains(std::string_view text, std::string_view part);

// The first and the last character, or 0.
char front(const std::string& text);
char back(const std::string& text);

// The text after the first separator (nothing without one), before the first and before
// the last (all of it without one).
std::string after(std::string_view text, char separator);
std::string after(std::string_view text, std::string_view separator);
std::string before(std::string_view text, char separator);
std::string before(std::string_view text, std::string_view separator);
std::string rbefore(std::string_view text, char separator);
std::string rbefore(std::string_view text, std::string_view separator);

std::string& insert(std::string& text, int position, char c);
std::string& insert(std::string& text, int position, std::string_view part);
void remove(std::string& text, char c);
// Replaces every occurrence of the pattern, which is plain text.
void gsub(std::string& text, const std::string& pattern, const std::string& replacement);

bool IsSpace(char c);    // blank or tab
bool IsNewline(char c);  // line feed or carriage return
// Removes blanks and tabs from both ends, line endings from the back only.
void StripWhitespace(std::string& text);

std::string ToLower(const std::string& text);
std::string ToUpper(const std::string& text);

// Remove a double quote at the front and one at the back, each if it is there.
void StripQuotes(std::string* text);
// Removes the first and the last character if they are the same one of the marks.
void StripQuoteMarks(std::string* text, std::string_view marks);
// Removes one apostrophe from the front or from the back.
void TrimSingleQuote(std::string& text, bool front);

// Puts a text in double quotes, with a backslash before each quote and backslash in it.
// UnescapeString turns what is between the quotes into the text again.
std::string QuoteString(const std::string& text);
std::string UnescapeString(const std::string& text);
// Whether a double quote without a backslash of its own stands there.
bool IsUnescapedQuote(const std::string& text, int index);

// Put a backslash before each of the characters.
void EscapeStringInPlace(std::string* text, std::string_view characters);
std::string EscapeString(std::string_view text, std::string_view characters);

// Sets the entries of all keys to the value.
void StringListToDict(const std::vector<std::string>& keys, StringHashMap<bool>* dict, bool value);

}  // namespace string_utils
}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_COMMON_CORE_STRING_UTILS_H_
