// Showing text in little room. Lengths count bytes. A cut is made at whitespace if there is any
// shortly before it.

#ifndef BASE_STRINGS_WRAP_H_
#define BASE_STRINGS_WRAP_H_

#include <string>
#include <vector>

// Cuts the text to the length. It then ends with "...", unless there is only room for 3 bytes.
void ClipString(std::string* text, int max_length);

// Adds the lines to the result. Put together, they are the text again: a line keeps the whitespace
// at which the one before was cut. If there are more than `max_lines`, which 0 allows, the last is
// cut like that of ClipString().
void SplitStringToLines(const char* text, int max_length, int max_lines,
                        std::vector<std::string>* result);

#endif  // BASE_STRINGS_WRAP_H_
