// Grammars for tests, written as rules:
//
//   CompileRule("('one':'1' | 'two':'2') (' ' [a-z]+)?")
//
//   'ab'  'ab':'xyz'   the text, kept or replaced; byte by byte, so that '':'x' 'a':'' writes
//                      before it reads, and 'a':'' '':'x' after
//   [a-z_]             one byte of a set, kept
//   {300}  {300:301}   one arc with these labels
//   <1.5>              a cost
//   (x)  x|y  x*  x+  x?

#ifndef SPEECH_TTS_ENGINE_TEXTNORM_TESTING_GRAMMAR_RULES_H_
#define SPEECH_TTS_ENGINE_TEXTNORM_TESTING_GRAMMAR_RULES_H_

#include <map>
#include <string>

#include "nlp/fst/openfst.h"

fst::StdVectorFst CompileRule(const std::string& rule);

// Writes a grammar archive with these rules by name, as transducers of a type.
void WriteArchive(const std::string& path, const std::map<std::string, std::string>& rules,
                  const std::string& type = "vector");

#endif  // SPEECH_TTS_ENGINE_TEXTNORM_TESTING_GRAMMAR_RULES_H_
