// Numbers out of lists and ranges such as "12,0x1f" and "3-7".
//
//   const char* cursor = "12,34";
//   int value;
//   while (cursor != nullptr && SplitOneIntToken(&cursor, ",", &value)) ...

#ifndef BASE_STRINGS_NUMBER_TOKENS_H_
#define BASE_STRINGS_NUMBER_TOKENS_H_

#include <cstdint>
#include <vector>

// Read a number and move the cursor behind the delimiter that follows, one of several; after the
// last number the cursor is null. False, with the cursor where it was, when there is no number or
// something else follows. The value is set in any case: out of range to the nearest limit, without
// a number to 0.
//
// The first form of each takes the base from the text: 0x1f, 017, 15.
bool SplitOneIntToken(const char** cursor, const char* delimiters, int* value);
bool SplitOneInt32Token(const char** cursor, const char* delimiters, int32_t* value);
bool SplitOneUint32Token(const char** cursor, const char* delimiters, uint32_t* value);
bool SplitOneInt64Token(const char** cursor, const char* delimiters, int64_t* value);
bool SplitOneUint64Token(const char** cursor, const char* delimiters, uint64_t* value);
bool SplitOneDecimalIntToken(const char** cursor, const char* delimiters, int* value);
bool SplitOneDecimalInt32Token(const char** cursor, const char* delimiters, int32_t* value);
bool SplitOneDecimalUint32Token(const char** cursor, const char* delimiters, uint32_t* value);
bool SplitOneDecimalInt64Token(const char** cursor, const char* delimiters, int64_t* value);
bool SplitOneDecimalUint64Token(const char** cursor, const char* delimiters, uint64_t* value);
bool SplitOneHexUint32Token(const char** cursor, const char* delimiters, uint32_t* value);
bool SplitOneHexUint64Token(const char** cursor, const char* delimiters, uint64_t* value);
bool SplitOneDoubleToken(const char** cursor, const char* delimiters, double* value);
bool SplitOneFloatToken(const char** cursor, const char* delimiters, float* value);

// Reads "3-7", "3-", "-7" or "3", up to whitespace, and sets the ends that are there. False, with
// neither set, for anything else; a text without a range has no ends.
bool SplitRange(const char* range, int* from, int* to);

// Append the decimal numbers that the text starts with, with whitespace between them. Return where
// they end.
const char* SplitLeadingDec32Values(const char* text, std::vector<int32_t>* values);
const char* SplitLeadingDec64Values(const char* text, std::vector<int64_t>* values);

#endif  // BASE_STRINGS_NUMBER_TOKENS_H_
