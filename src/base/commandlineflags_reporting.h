// What a program tells about its flags, on standard output.
//
//   --help         the flags of the program's folder and those below it
//   --helpshort    those of its main file, which is called "prog.cc" or "prog_main.cc"
//   --helpfull     all
//   --helpon=file, --helpmatch=part
//   --helpxml, --version, --unstripped_location

#ifndef BASE_COMMANDLINEFLAGS_REPORTING_H_
#define BASE_COMMANDLINEFLAGS_REPORTING_H_

#include <string>

#include "base/commandlineflags.h"

// Stands for the help text of a flag that isn't to be told of.
inline constexpr char kStrippedFlagHelp[] = "\001\002\003\004 (unknown) \004\003\002\001";

// A few lines of less than 80 columns.
std::string DescribeOneFlag(const CommandLineFlagInfo& flag);

// Describe the flags of all files, or of those with the text in their path. A text that starts with
// '/' also fits without it at the start of the path.
void ShowUsageWithFlags(const char* argv0);
void ShowUsageWithFlagsRestrict(const char* argv0, const char* restriction);

// Gives the help that flags ask for. Returns the status to end the process with, -1 if there was
// nothing to do. The second function ends it.
int InternalPrintHelp();
void HandleCommandLineHelpFlags();

namespace base {

// The text before the last '/', if there is one.
std::string FlagFileFolder(const std::string& filename);

}  // namespace base

#endif  // BASE_COMMANDLINEFLAGS_REPORTING_H_
