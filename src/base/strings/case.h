// Upper and lower case of ASCII letters. All other bytes stay as they are, so that UTF-8
// text passes through.

#ifndef BASE_STRINGS_CASE_H_
#define BASE_STRINGS_CASE_H_

#include <string>

#include "base/strings/string_piece.h"

enum Capitalization {
  kAllLowerCase,
  kAllUpperCase,    // also a single letter
  kFirstUpperCase,  // and at least one lower-case letter
  kMixedCase,
  kNoLetters,
};

// Looks at the letters alone: "1Abc d" is kFirstUpperCase.
Capitalization GetCapitalization(const char* text);

// Below 0, 0 or above 0 as a sorts before, with or after b in lower case.
int CaseCompare(StringPiece a, StringPiece b);

void LowerString(char* text);
void LowerString(std::string* text);
void UpperString(char* text);
void UpperString(std::string* text);

// Copy as much of the text as fits in `size` bytes with a closing NUL.
void LowerStringToBuf(const char* text, char* buffer, int size);
void UpperStringToBuf(const char* text, char* buffer, int size);

// Raises the first byte and those after a delimiter, and lowers nothing.
void TitlecaseString(std::string* text, StringPiece delimiters);

#endif  // BASE_STRINGS_CASE_H_
