// Setting flags from the command line, from files and from the environment.
//
//   prog --verbose --novalidate -v=3 --name "a b" input.txt
//
// One dash or two; a bool needs no value, and "no" before its name makes it false. Four flags guide
// the rest: --flagfile=a,b reads options from files, --fromenv=v,name from the environment (from
// FLAGS_v and FLAGS_name), --tryfromenv also if these aren't set, and --undefok=x allows an unknown
// --x. Of several options for a flag the last one counts.
//
// A file has one option in each line, and comments:
//
//   # for all programs
//   --v=1
//   prog other_*
//   --name=a b          what follows a line with names is for these programs only
//
// All functions belong to the start of a program, while it has one thread. Wrong options are
// written to standard error.

#ifndef BASE_PARSE_FLAGS_H_
#define BASE_PARSE_FLAGS_H_

#include <cstdint>
#include <string>

#include "base/commandlineflags.h"

// Moves the options before the other arguments, or removes them with a "--" behind them. Returns
// the position of the first other argument. Ends the process if an option is wrong, the value of a
// flag isn't valid, or help is wanted.
uint32_t ParseCommandLineFlags(int* argc, char*** argv, bool remove_flags);
// The same, but gives help only when an option is wrong.
uint32_t ParseCommandLineNonHelpFlags(int* argc, char*** argv, bool remove_flags);
// Parses the arguments of the first call again, for flags that a library has brought since then.
void ReparseCommandLineNonHelpFlags();
// Allows unknown flags from now on.
void AllowCommandLineReparsing();

// Take the text or contents of a file as above. If an option is wrong, they end the process, or
// return false with all flags as before. A file that can't be read always ends it.
bool ReadFlagsFromString(const std::string& text, const char* prog_name, bool errors_are_fatal);
bool ReadFromFlagsFile(const std::string& filename, const char* prog_name, bool errors_are_fatal);

// Return what was set, "v set to 2\n", or nothing if that failed.
std::string SetCommandLineOption(const char* name, const char* value);
std::string SetCommandLineOptionWithMode(const char* name, const char* value,
                                         base::FlagSettingMode mode);

// All flags as such a file. A value of several lines can't stand there: it is left out and
// reported.
std::string CommandlineFlagsIntoString();
// Adds them to a file, for one program if that isn't null. Leaves --flagfile out.
bool AppendFlagsIntoFile(const std::string& filename, const char* prog_name);

#endif  // BASE_PARSE_FLAGS_H_
