// Replacing and inserting text, and small helpers.

#ifndef BASE_STRINGS_UTIL_H_
#define BASE_STRINGS_UTIL_H_

#include <string>

#include "base/strings/string_piece.h"

// Appends the text to the result, with `from` replaced by `to` where it occurs first or
// everywhere. An empty `from` occurs nowhere.
void StringReplace(StringPiece text, StringPiece from, StringPiece to, bool replace_all,
                   std::string* result);
std::string StringReplace(StringPiece text, StringPiece from, StringPiece to, bool replace_all);

// Replaces everywhere and returns the number of places.
int GlobalReplaceSubstring(StringPiece from, StringPiece to, std::string* s);

#endif  // BASE_STRINGS_UTIL_H_
