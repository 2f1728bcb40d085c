// The first call of a program that has flags.

#ifndef SPEECH_PORTABLE_COMPAT_INIT_FLAGS_H_
#define SPEECH_PORTABLE_COMPAT_INIT_FLAGS_H_

#include <cstdint>

// Tells what the program is for, unless that is null or empty, and parses its arguments: see
// base/parse_flags.h.
uint32_t InitFlags(const char* usage, int* argc, char*** argv, bool remove_flags);

#endif  // SPEECH_PORTABLE_COMPAT_INIT_FLAGS_H_
