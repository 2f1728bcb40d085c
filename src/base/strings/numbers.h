// Numbers from text and to text, the same in every locale.

#ifndef BASE_STRINGS_NUMBERS_H_
#define BASE_STRINGS_NUMBERS_H_

#include <cstddef>
#include <cstdint>
#include <string>

#include "base/strings/string_piece.h"

struct uint128 {
  uint64_t low, high;
};

// Strict parsers: true when the whole text is one number in range, whitespace around it
// allowed. The value is set in any case: out of range to the nearest limit, otherwise to
// what the leading digits give.
//
// The base is 2 to 36, or 0 to take it from the text: 0x1f, 017, 15. Base 16 allows 0x.
bool safe_strto32_base(StringPiece text, int32_t* value, int base);
bool safe_strto64_base(StringPiece text, int64_t* value, int base);
bool safe_strtou32_base(StringPiece text, uint32_t* value, int base);
bool safe_strtou64_base(StringPiece text, uint64_t* value, int base);
bool safe_strtosize_t_base(StringPiece text, size_t* value, int base);

// What strtof and strtod accept; a number that is too large becomes infinity.
bool safe_strtof(StringPiece text, float* value);
bool safe_strtod(StringPiece text, double* value);

// true, t, yes, y, 1, false, f, no, n or 0 in any case. Other texts leave the value alone.
bool safe_strtob(StringPiece text, bool* value);

// Lenient parsers: the number that the text starts with, or the default without one. A
// number out of range becomes the nearest limit, except that a double becomes the default.
// The first form of each takes the base from the text, Dec is 10 and Hex 16.
int32_t ParseLeadingInt32Value(const char* text, int32_t default_value);
uint32_t ParseLeadingUInt32Value(const char* text, uint32_t default_value);
int64_t ParseLeadingInt64Value(const char* text, int64_t default_value);
uint64_t ParseLeadingUInt64Value(const char* text, uint64_t default_value);
int32_t ParseLeadingDec32Value(const char* text, int32_t default_value);
uint32_t ParseLeadingUDec32Value(const char* text, uint32_t default_value);
int64_t ParseLeadingDec64Value(const char* text, int64_t default_value);
uint64_t ParseLeadingUDec64Value(const char* text, uint64_t default_value);
uint64_t ParseLeadingHex64Value(const char* text, uint64_t default_value);
double ParseLeadingDoubleValue(const char* text, double default_value);
// The word that the text starts with: true, yes, y, 1, false, no, n or 0.
bool ParseLeadingBoolValue(const char* text, bool default_value);

// 1 to 32 hexadecimal digits and nothing else; the value is 0 otherwise.
bool HexStringToUint128(StringPiece hex, uint128* value);
bool HexDigitsPrefix(const char* text, int length);

// A decimal number and perhaps K, M, G or T for powers of 1024. Another letter is fatal.
uint64_t atoi_kmgt(const char* text);

// Leaves one zero of a text that has nothing else.
void ConsumeStrayLeadingZeroes(std::string* text);

// Write the number and a closing NUL, and return where the NUL is. The buffer holds
// 12 bytes for 32 bits and 21 for 64.
char* FastInt32ToBufferLeft(int32_t value, char* buffer);
char* FastUInt32ToBufferLeft(uint32_t value, char* buffer);
char* FastInt64ToBufferLeft(int64_t value, char* buffer);
char* FastUInt64ToBufferLeft(uint64_t value, char* buffer);

// Write the lowest `digits`, 8 or 16 hexadecimal digits, zeros included, and a closing
// NUL, and return the buffer.
char* InternalFastHexToBuffer(uint64_t value, char* buffer, int digits);
char* FastHex32ToBuffer(uint32_t value, char* buffer);
char* FastHex64ToBuffer(uint64_t value, char* buffer);

// %.15g, or %.17g where the shorter form would not read back as the same double. For
// floats %.6g or %.8g; a few floats need a ninth digit, but trained models know features
// by this text. The buffer holds 32 bytes and is returned.
char* DoubleToBuffer(double value, char* buffer);
char* FloatToBuffer(float value, char* buffer);

std::string SimpleDtoa(double value);
std::string SimpleFtoa(float value);
std::string SimpleBtoa(bool value);

// 3000 as 2K: in the largest unit, K to T, of which there are at least 2, rounded down.
std::string ItoaKMGT(int64_t value);

// 16 hexadecimal digits.
std::string FpToString(uint64_t fingerprint);
// 32 hexadecimal digits.
std::string Uint128ToHexString(uint128 value);

// Writes the value in base 36 with a closing NUL. Returns the number of digits, or 0 when
// the buffer is too small.
int u64tostr_base36(uint64_t value, int buf_size, char* buffer);

#endif  // BASE_STRINGS_NUMBERS_H_
