#include "speech/tts/engine/utterance/semiotic_class.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "base/testing/parse.h"

namespace speech::tts {
namespace {

template <typename Token>
class SemioticClassTest : public testing::Test {};
using Tokens = testing::Types<Token, velko::Token>;
TYPED_TEST_SUITE(SemioticClassTest, Tokens);

TYPED_TEST(SemioticClassTest, CopiesTheFirstValue) {
  const struct {
    const char *say, *token, *back, *name;
  } kCases[] = {
      {"date { year: '1' } cardinal { integer: '2' }", "cardinal { integer: \"2\" }",
       "cardinal { integer: \"2\" }", "cardinal"},
      {"electronic { port: 1 } fraction { numerator: '1' }", "fraction { numerator: \"1\" }",
       "fraction { numerator: \"1\" }", "fraction"},
      {"letters: 'ABC'", "letters: \"ABC\"", "letters: \"ABC\"", "lseq"},
      {"money { currency: 'EURж' style: 2 }", "money { currency: \"eurж\" style: 2 }",
       "money { currency: \"eurж\" style: 2 }", "money"},
      {"verbatim: ':)' concise_emoji: true", "verbatim: \":)\" concise_emoji: true",
       "verbatim: \":)\"", "verbatim"},
      {"address { post_code: '1' }", "", "", "word"},
  };
  for (const auto& test : kCases) {
    const CapturedLog log;
    TypeParam token;
    Say say;
    const bool has_value = *test.token != '\0';
    EXPECT_EQ(SaySemioticClassAsToken(Parse<Say>(test.say), &token), has_value) << test.say;
    EXPECT_EQ(token.DebugString(), Parse<TypeParam>(test.token).DebugString());
    EXPECT_EQ(TokenSemioticClass(token), test.name);
    EXPECT_EQ(TokenSemioticClassAsSay(token, &say), has_value);
    EXPECT_EQ(say.DebugString(), Parse<Say>(test.back).DebugString());
    EXPECT_EQ(log.text(), has_value ? "" : "ERROR: Unknown semiotic class in Say proto.\n");
  }
}

TYPED_TEST(SemioticClassTest, NamesOtherTokens) {
  const struct {
    const char *token, *name;
  } kCases[] = {
      {"connector { type: '-' }", "connector"},
      {"concept: 'a'", "concept"},
      {"percent {} type: EXL", "exl"},
      {"type: HOMOGRAPH", "homograph"},
      {"type: PUNCT", "unknown"},
  };
  Say say;
  for (const auto& test : kCases) {
    const auto token = Parse<TypeParam>(test.token);
    EXPECT_EQ(TokenSemioticClass(token), test.name);
    EXPECT_FALSE(TokenSemioticClassAsSay(token, &say));
  }
}

TYPED_TEST(SemioticClassTest, PutsFeaturesOnTheFirstValue) {
  const struct {
    const char *before, *after;
  } kCases[] = {
      {"date {} cardinal {}", "date {} cardinal { morphosyntactic_features: 'new' }"},
      {"cardinal { morphosyntactic_features: 'old' }",
       "cardinal { morphosyntactic_features: 'old' }"},
      {"percent {}", "percent { morphosyntactic_features: 'new' }"},
      {"address {}", "address { morphosyntactic_features: 'new' }"},
      {"abbreviation {}", "abbreviation { morphosyntactic_features: 'new' }"},
      {"measure { decimal { integer_part: '1' } }",
       "measure { decimal { integer_part: '1' } morphosyntactic_features: 'new' }"},
      {"measure { decimal { fractional_part: '5' } morphosyntactic_features: 'old' }",
       "measure { decimal { fractional_part: '5' morphosyntactic_features: 'new' } "
       "morphosyntactic_features: 'old' }"},
      {"verbatim: 'a'", "verbatim: 'a'"},
  };
  for (const auto& test : kCases) {
    auto token = Parse<TypeParam>(test.before);
    EXPECT_TRUE(TokenMorphoSyntaxManipulator::PutOnToken("new", &token, false));
    EXPECT_EQ(token.DebugString(), Parse<TypeParam>(test.after).DebugString());
  }

  std::string features = "none";
  auto token = Parse<TypeParam>("cardinal {} date { morphosyntactic_features: 'date' }");
  EXPECT_FALSE(TokenMorphoSyntaxManipulator::GetFromToken(token, &features));
  EXPECT_EQ(features, "none");
  token.mutable_cardinal()->set_morphosyntactic_features("old");
  TokenMorphoSyntaxManipulator::PutOnToken("new", &token, true);
  EXPECT_TRUE(TokenMorphoSyntaxManipulator::GetFromToken(token, &features));
  EXPECT_EQ(features, "new");
}

TEST(RemoveStylesFromSayTest, LeavesDecimalsAndMoney) {
  const char kRest[] = "decimal { style: 6 } money { style: 7 }";
  auto say = Parse<Say>(std::string("fraction { style: 1 } time { style: 2 } measure { style: 3 } "
                                    "telephone { style: 4 } date { style: 5 }") +
                        kRest);
  RemoveStylesFromSay(&say);
  EXPECT_EQ(say.DebugString(),
            Parse<Say>(std::string("fraction {} time {} measure {} telephone {} date {}") + kRest)
                .DebugString());
}

}  // namespace
}  // namespace speech::tts
