// Names of flags for the completion of command lines in a shell.

#ifndef BASE_COMMANDLINEFLAGS_COMPLETIONS_H_
#define BASE_COMMANDLINEFLAGS_COMPLETIONS_H_

// If --tab_completion_word is set, prints what can stand in its place and ends the process.
//
// The word is the start of a flag's name. With "?" behind it, it can stand anywhere in the name,
// with "??" also in the name of the file, with "???" also in the help text. "+" shows all flags
// that there are, else it is about 100 lines.
void HandleCommandLineCompletions();

#endif  // BASE_COMMANDLINEFLAGS_COMPLETIONS_H_
