// Compiles grammars, for makers of voices and for tests. Their notation is explained at the top of
// grammar.txt.
//
// What 'ab':'xyz' reads and writes stands side by side, byte by byte. So '':'x' 'a':'' writes
// before it reads, and 'a':'' '':'x' after. For tests, {300} and {300:301} are one arc with these
// labels.

#ifndef SPEECH_TTS_ENGINE_VOICE_ENGLISH_GRAMMAR_RULES_H_
#define SPEECH_TTS_ENGINE_VOICE_ENGLISH_GRAMMAR_RULES_H_

#include <map>
#include <string>

#include "nlp/fst/openfst.h"

// The functions end the program if the notation is wrong, after saying where.

// One rule, arc by arc as it is written.
fst::StdVectorFst CompileRule(const std::string& rule);

// The rules of a text that have names in capitals. They are small and sorted by what they read, and
// each byte stays beside what is written for it.
std::map<std::string, fst::StdVectorFst> CompileGrammar(const std::string& text);

// Write a grammar archive with these rules by name, as transducers of a type.
void WriteGrammar(const std::string& path, const std::map<std::string, fst::StdVectorFst>& rules,
                  const std::string& type);
void WriteArchive(const std::string& path, const std::map<std::string, std::string>& rules,
                  const std::string& type = "vector");

#endif  // SPEECH_TTS_ENGINE_VOICE_ENGLISH_GRAMMAR_RULES_H_
