// Taking things away from the ends or the middle of a text. Whitespace is what
// ascii_isspace says, NUL is an ordinary character of a std::string.

#ifndef BASE_STRINGS_STRIP_H_
#define BASE_STRINGS_STRIP_H_

#include <string>

#include "base/strings/string_piece.h"

// The text without the prefix or suffix, or all of it. The Try... forms tell whether it
// was there.
std::string StripPrefixString(StringPiece text, StringPiece prefix);
std::string StripSuffixString(StringPiece text, StringPiece suffix);
bool TryStripPrefixString(StringPiece text, StringPiece prefix, std::string* result);
bool TryStripSuffixString(StringPiece text, StringPiece suffix, std::string* result);

StringPiece WithoutSpaceAround(StringPiece text);
void StripWhitespace(const char** text, int* length);
void StripWhitespace(std::string* text);
void StripLeadingWhitespace(std::string* text);
void StripTrailingWhitespace(std::string* text);

// Removes one line feed from the end, with a carriage return before it. False if none is there.
bool StripTrailingNewline(std::string* text);

// Also leaves one character of each run of whitespace in the middle: its last.
void RemoveExtraWhitespace(std::string* text);

// Remove all characters of the set from one end, and return how many they were.
int TrimStringLeft(std::string* text, StringPiece set);
int TrimStringRight(std::string* text, StringPiece set);
// Removes runs of them at both ends and leaves the set's first character of each other run.
void TrimRunsInString(std::string* text, StringPiece set);

// Replaces each character of the set.
void StripString(char* text, StringPiece set, char replacement);
void StripString(char* text, int length, StringPiece set, char replacement);
void StripString(std::string* text, StringPiece set, char replacement);

// Remove what is in brackets, and these. They don't nest: "{a{b}c}" becomes "c}". A left
// bracket without a right one stays, but an unfinished tag is removed to the end.
void StripBrackets(char left, char right, std::string* text);
void StripCurlyBraces(std::string* text);
void StripMarkupTags(std::string* text);
std::string OutputWithMarkupTagsStripped(const std::string& text);

// Cuts each run of c from `start` on to one, and returns the number of bytes removed.
int StripDupCharacters(std::string* text, char c, int start);

// Remove a character or all characters of a set, and return the new length. memrm adds no
// NUL.
int strrm(char* text, char c);
int memrm(char* text, int length, char c);
int strrmm(char* text, const char* set);
int strrmm(std::string* text, const std::string& set);
void RemoveNullsInString(std::string* text);

#endif  // BASE_STRINGS_STRIP_H_
