// Splitting lines whose fields can hold the delimiter: behind a backslash, in quotes or in
// brackets. split.h has the plain splitters.

#ifndef BASE_STRINGS_SPLIT_FIELDS_H_
#define BASE_STRINGS_SPLIT_FIELDS_H_

#include <set>
#include <string>
#include <unordered_set>
#include <vector>

#include "base/strings/char_set.h"
#include "base/strings/string_piece.h"

// All functions add the fields to what the result holds.

// A backslash before a delimiter or a backslash makes it a part of the field: R"(a\,b,c)" is "a,b"
// and "c". Before other bytes it stays. It can't be a delimiter. Only the second function keeps
// empty fields.
void SplitStringWithEscaping(StringPiece text, const strings::CharSet& delimiters,
                             std::vector<std::string>* result);
void SplitStringWithEscapingAllowEmpty(StringPiece text, const strings::CharSet& delimiters,
                                       std::vector<std::string>* result);
void SplitStringWithEscapingToSet(StringPiece text, const strings::CharSet& delimiters,
                                  std::set<std::string>* result);
void SplitStringWithEscapingToHashset(StringPiece text, const strings::CharSet& delimiters,
                                      std::unordered_set<std::string>* result);

// Fields lose the whitespace around them. Those that start with a double quote end at the next one,
// and a double one in between stands for itself: "a, b" and "say ""hi""". Only the delimiter ','
// allows quotes. The line is cut up, and the results are parts of it; the last function leaves it
// as it is.
void SplitCSVLine(char* line, std::vector<char*>* columns);
void SplitCSVLineWithDelimiter(char* line, char delimiter, std::vector<char*>* columns);
void SplitCSVLineWithDelimiterForStrings(const std::string& line, char delimiter,
                                         std::vector<std::string>* columns);

// Brackets keep a field together: with the symbol pairs "{}[]" the line "a,{b,[c,d]}" has the
// fields "a" and "{b,[c,d]}". One byte can open and close, like a quote: "''". With escapes, the
// byte after a backslash has no meaning; both stay.
//
// The first two cut the line up. They return null, or where brackets don't match: at the wrong one
// or, if one is left open, at the end. The others return whether brackets match.
char* SplitStructuredLine(char* line, char delimiter, const char* symbol_pairs,
                          std::vector<char*>* columns);
char* SplitStructuredLineWithEscapes(char* line, char delimiter, const char* symbol_pairs,
                                     std::vector<char*>* columns);
bool SplitStructuredLine(StringPiece line, char delimiter, const char* symbol_pairs,
                         std::vector<StringPiece>* columns);
bool SplitStructuredLineWithEscapes(StringPiece line, char delimiter, const char* symbol_pairs,
                                    std::vector<StringPiece>* columns);

#endif  // BASE_STRINGS_SPLIT_FIELDS_H_
