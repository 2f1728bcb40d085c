// Searches in texts, and what kind of text something is.
//
// A result points into the text that was searched; null, npos or an empty piece mean that there is
// no such place. "case" in a name ignores the case of ASCII letters.

#ifndef BASE_STRINGS_SEARCH_H_
#define BASE_STRINGS_SEARCH_H_

#include <cstddef>

#include "base/strings/string_piece.h"

// The first place of the needle, within the first `length` bytes where that is given. An empty
// needle is at the start.
const char* strnstr(const char* haystack, const char* needle, size_t length);
const char* gstrcasestr(const char* haystack, const char* needle);
const char* gstrncasestr(const char* haystack, const char* needle, size_t length);
// The first place of the prefix, the separator and the suffix, one after another. Prefix and suffix
// can be null.
const char* gstrncasestr_split(const char* text, const char* prefix, char separator,
                               const char* suffix, size_t length);
// Looks at letters and digits only: "a-b" is in "x A B".
const char* strcasestr_alnum(const char* haystack, const char* needle);
// Finds whole fields: "b,c" is in "a,b,c", but "b" isn't in "a,bc".
const char* strstr_delimited(const char* haystack, const char* needle, char delimiter);

// What follows the prefix, or where the suffix begins.
const char* strnprefix(const char* text, int text_size, const char* prefix, int prefix_size);
const char* strncaseprefix(const char* text, int text_size, const char* prefix, int prefix_size);
const char* strnsuffix(const char* text, int text_size, const char* suffix, int suffix_size);
const char* strncasesuffix(const char* text, int text_size, const char* suffix, int suffix_size);
const char* strcasesuffix(const char* text, const char* suffix);

// The nth place of the character, counted from 1. Before the first is the start of the text.
const char* strchrnth(const char* text, char c, int n);
// The same, or the last place if there are fewer or n is below 1.
const char* AdjustedLastPos(const char* text, char separator, int n);
// From the front and from the end.
size_t FindNth(StringPiece text, char c, int n);
size_t ReverseFindNth(StringPiece text, char c, int n);
// Counts overlapping places too. The part must not be empty.
int CountSubstring(StringPiece text, StringPiece part);

// The first word between whitespace. The first form sets `end` if there is one.
const char* ScanForFirstWord(const char* text, const char** end);
namespace strings {
StringPiece ScanForFirstWord(StringPiece text);
// The first line ending: both characters of "\r\n", or one of them.
StringPiece FindEol(StringPiece text);
}  // namespace strings

// An identifier has letters, digits and '_', and doesn't start with a digit. The first function
// returns what follows the one at the start.
const char* AdvanceIdentifier(const char* text);
bool IsIdentifier(const char* text);

bool IsAscii(const char* text, int length);
bool OnlyWhitespace(StringPiece text);
namespace strings {
bool IsPrint(StringPiece text);  // ASCII without control characters
}  // namespace strings

#endif  // BASE_STRINGS_SEARCH_H_
