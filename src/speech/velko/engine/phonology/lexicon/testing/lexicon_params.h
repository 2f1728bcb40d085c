// The settings of a voice that speaks testdata/lexicon.txt.

#ifndef SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_TESTING_LEXICON_PARAMS_H_
#define SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_TESTING_LEXICON_PARAMS_H_

#include <gtest/gtest.h>

#include <string>

#include "speech/velko/engine/common/core/tree_map.h"

namespace speech::velko {

// `more` are statements that add to these or replace them.
inline TreeMap LexiconParams(const std::string& more = "") {
  TreeMap params;
  EXPECT_TRUE(TreeMap::StringToTreeMap(
      R"(language "en-US" ; word_type.function { "the" } ; )"
      R"(phone_defs.vowel { "a" "e" "i" "o" "u" "@" "ai" } ; )"
      R"(phone_defs.all_with_stress { "sil" "p" "b" "t" "d" "k" "g" "s" "z" "h" "m" "n" "l" "r" "w" )"
      R"("a0" "e0" "i0" "o0" "u0" "@0" "a1" "e1" "i1" "o1" "u1" "ai1" "a2" "e2" "i2" "o2" "u2" "ai2" } ; )"
      R"(text_norm.all_explicit_wordids { "text_norm.greetings" "text_norm.pauses" } ; )"
      R"(text_norm.exclude_wordids { "world" } ; text_norm.greetings { " hello  world " "" } ; )"
      R"(text_norm.pauses.short "sil" ; text_norm.pauses.none "" ; text_norm.pauses.length 2 ; )" +
          more,
      &params));
  return params;
}

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_TESTING_LEXICON_PARAMS_H_
