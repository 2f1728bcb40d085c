// Replacing and inserting text, and small helpers.

#ifndef BASE_STRINGS_UTIL_H_
#define BASE_STRINGS_UTIL_H_

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <ctime>
#include <string>
#include <vector>

#include "base/strings/string_piece.h"

// Appends the text to the result, with `from` replaced by `to` where it occurs first or
// everywhere. An empty `from` occurs nowhere.
void StringReplace(StringPiece text, StringPiece from, StringPiece to, bool replace_all,
                   std::string* result);
std::string StringReplace(StringPiece text, StringPiece from, StringPiece to, bool replace_all);

// Replaces everywhere and returns the number of places.
int GlobalReplaceSubstring(StringPiece from, StringPiece to, std::string* s);

// Inserts the separator after every `interval` bytes, but not at the end.
void UniformInsertString(std::string* text, int interval, const char* separator);
// Inserts it at ascending positions of the text as it was.
void InsertString(std::string* text, const std::vector<uint32_t>& positions, const char* separator);

// Keys of sorted stores, in the order of unsigned bytes. PrefixSuccessor is the smallest
// string above all that begin with the prefix, empty when there is none. ImmediateSuccessor
// is the smallest string above the text.
std::string PrefixSuccessor(StringPiece prefix);
std::string ImmediateSuccessor(StringPiece text);
// A string from `start` on and below `limit`: a shorter one if there is one, or else `start`.
void FindShortestSeparator(StringPiece start, StringPiece limit, std::string* separator);

// Copies to release with delete[]; null for null. The first has length + 1 bytes, with NULs
// after the text.
char* strndup_with_new(const char* text, int length);
char* strdup_with_new(const char* text);

// Writes "Sun, 06 Nov 1994 08:49:37 GMT", or "Invalid:" and the number for a year outside
// 0 to 9999. 0 stands for now. The buffer has 30 bytes and is returned.
char* FastTimeToBuffer(time_t time, char* buffer);

// snprintf that returns 0 when the text did not fit.
int SafeSnprintf(char* buffer, size_t size, const char* format, ...)
    __attribute__((format(printf, 3, 4)));

namespace strings {

// Copies source with every '"' doubled and a closing NUL. Returns the length without
// the NUL, or -1 when `size` bytes are too few.
int EscapeStrForCSV(const char* source, char* target, int size);

}  // namespace strings

// Reads up to the delimiter, which it drops. False when the file ended before one; `line`
// then holds what was left.
bool GetlineFromStdioFile(FILE* file, std::string* line, char delimiter);

#endif  // BASE_STRINGS_UTIL_H_
