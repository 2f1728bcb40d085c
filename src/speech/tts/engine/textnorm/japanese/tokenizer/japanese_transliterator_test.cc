#include "speech/tts/engine/textnorm/japanese/tokenizer/japanese_transliterator.h"

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "speech/tts/engine/textnorm/testing/test_grammar.h"

namespace speech::tts {
namespace {

TEST(JapaneseTransliteratorTest, ReadsWordsInLatinLetters) {
  const GrmManager grm =
      TestGrammar({{"ROMAJI", "'Ōsaka':'おーさか' | 'sushi':'すし' | 'empty':''"},
                   {"EN_TO_JA_PHONEMES", "'internet':'i N' | 'sushi':'wrong' | 'halfway':'x'"},
                   {"JA_PHONEMES_TO_HIRAGANA", "'i N':'いんたーねっと' | 'wrong':'wrong'"}});
  const JapaneseTransliterator transliterator(grm);
  ASSERT_TRUE(transliterator.ok());
  const auto run = [&transliterator](const std::string& token) {
    Utterance utterance;
    EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(
        token, utterance.mutable_linguistic()->add_tokens()));
    EXPECT_TRUE(transliterator.Run(&utterance, false));
    return utterance.linguistic().tokens(0).wordid();
  };
  EXPECT_EQ(run("type: SEMIOTIC_CLASS verbatim: 'Sushi'"), "すし_1");
  EXPECT_EQ(run("type: SEMIOTIC_CLASS verbatim: 'Ōsaka'"), "おーさか_1");
  EXPECT_EQ(run("type: SEMIOTIC_CLASS verbatim: 'INTERNET'"), "いんたーねっと_5");
  EXPECT_EQ(run("type: SEMIOTIC_CLASS verbatim: 'Sushi' skip: true"), "");
  EXPECT_EQ(run("type: WORD verbatim: 'Sushi'"), "");
  const CapturedLog log;
  for (const char* word : {"Empty", "halfway", "unknown"}) {
    EXPECT_EQ(run(std::string("type: SEMIOTIC_CLASS verbatim: '") + word + "'"), "");
    EXPECT_NE(log.text().find(std::string("WARNING: Could not transliterate [") + word + "]"),
              std::string::npos);
  }
}

TEST(JapaneseTransliteratorTest, KnowsWordsFromAbbreviations) {
  for (const char* word : {"Abc", "UNESCO", "hello", "Ōta"}) {
    EXPECT_TRUE(JapaneseTransliterator::ShouldTransliterate(word)) << word;
  }
  for (const char* word : {"ab", "abc", "USA", "Ab", "hello1"}) {
    EXPECT_FALSE(JapaneseTransliterator::ShouldTransliterate(word)) << word;
  }
}

}  // namespace
}  // namespace speech::tts
