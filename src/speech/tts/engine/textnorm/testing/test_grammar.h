// Grammars for tests of the stages that apply them.

#ifndef SPEECH_TTS_ENGINE_TEXTNORM_TESTING_TEST_GRAMMAR_H_
#define SPEECH_TTS_ENGINE_TEXTNORM_TESTING_TEST_GRAMMAR_H_

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "base/testing/temp_folder.h"
#include "speech/tts/engine/simple_file_resource.h"
#include "speech/tts/engine/textnorm/grm_manager.h"
#include "speech/tts/engine/textnorm/testing/grammar_rules.h"

namespace speech::tts {

// The rules by name, written as grammar_rules.h has it.
inline GrmManager TestGrammar(const std::map<std::string, std::string>& rules) {
  const TempFolder folder;
  WriteArchive(folder.Path("grammar.far"), rules);
  GrmManager grm;
  EXPECT_TRUE(grm.LoadArchive(
      SimpleFileResource::Open(folder.Path("grammar.far"), FileResource::kRead).get()));
  return grm;
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_TEXTNORM_TESTING_TEST_GRAMMAR_H_
