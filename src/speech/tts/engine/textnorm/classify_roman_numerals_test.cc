#include "speech/tts/engine/textnorm/classify_roman_numerals.h"

#include <gtest/gtest.h>

#include "base/strings/ascii.h"
#include "base/strings/split.h"
#include "base/testing/captured_log.h"
#include "base/testing/parse.h"
#include "speech/tts/engine/textnorm/testing/test_grammar.h"

namespace speech::tts {
namespace {

const std::map<std::string, std::string> kRules = {
    {"ROMAN_NUMERAL", "'XIV':'14' | 'XX':'20'"},
    {"MORPHOSYNTACTIC_FEATURES", "'XX':'gen'"},
};

// Classifies tokens with these names, of which those in lower case have spellings. Returns those
// that became numbers, in text format.
std::string Numbers(const std::string& context, const std::string& names) {
  const GrmManager grm = TestGrammar(kRules);
  const auto words = Parse<RomanNumeralContextWords>(context);
  const ClassifyRomanNumerals classify(grm, words);
  EXPECT_TRUE(classify.ok());
  Utterance utterance;
  for (const StringPiece name : strings::Split(names, ' ')) {
    Token* const token = utterance.mutable_linguistic()->add_tokens();
    token->set_name(name.ToString());
    token->set_type(Token::EXL);
    if (ascii_islower(name[0])) token->set_spelling(token->name());
  }
  EXPECT_TRUE(classify.Run(&utterance, false));
  std::string numbers;
  for (const Token& token : utterance.linguistic().tokens()) {
    if (token.type() == Token::SEMIOTIC_CLASS) numbers += token.ShortDebugString() + "\n";
  }
  return numbers;
}

TEST(ClassifyRomanNumerals, LooksForContext) {
  const std::string kBefore =
      "context { spelling: 'king' text: 'Louis' semclass: CARDINAL"
      "          min_distance_before: 2 max_distance_before: 3 ";
  const struct {
    std::string context, names;
    bool found;
  } kCases[] = {
      {kBefore + "}", "king XX", false},
      {kBefore + "}", "king x XX", true},
      {kBefore + "}", "Louis x y XX", true},
      {kBefore + "}", "king x y z XX", false},
      {kBefore + "}", "XX x king", false},
      {kBefore + "}", "king x XXI", false},
      {kBefore + "all_proper: true }", "king Henri Karl XX", true},
      {kBefore + "all_proper: true }", "king Henri karl XX", false},
      {kBefore + "all_proper: true }", "king HENRI XX", false},
      {kBefore + "all_proper: true }", "king H XX", false},
      {"context { spelling: 'century' semclass: CARDINAL max_distance_after: 1 }", "XX century",
       true},
      {"context { spelling: 'century' semclass: CARDINAL max_distance_after: 1 }", "XX x century",
       false},
      {"context { spelling: 'century' semclass: CARDINAL max_distance_after: 2 }", "x y z XX",
       false},
      {"context { spelling: 'century' semclass: CARDINAL }", "XX century XX", false},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(Numbers(c.context, c.names) != "", c.found) << c.context << c.names;
  }
}

TEST(ClassifyRomanNumerals, PrefersContextBeforeAndNearby) {
  const std::string kWords =
      "context { spelling: 'a' semclass: CARDINAL max_distance_before: 2 max_distance_after: 2 }"
      "context { spelling: 'b' semclass: ORDINAL max_distance_before: 2 max_distance_after: 2 }"
      "context { spelling: 'b' text: 'a' semclass: YEAR max_distance_before: 2 }";
  const std::pair<const char*, const char*> kCases[] = {
      {"a x XIV b", "cardinal"}, {"b a XIV", "cardinal"}, {"a b XIV", "ordinal"},
      {"XIV b a", "ordinal"},    {"XIV x a", "cardinal"},
  };
  for (const auto& [names, value] : kCases) {
    EXPECT_NE(Numbers(kWords, names).find(value), std::string::npos) << names;
  }
}

TEST(ClassifyRomanNumerals, WritesNumbers) {
  const struct {
    std::string kind, numeral, number;
  } kCases[] = {
      {"CARDINAL", "XX", "cardinal { integer: '20' morphosyntactic_features: 'gen,f' }"},
      {"CARDINAL", "XIV", "cardinal { integer: '14' morphosyntactic_features: 'f' }"},
      {"ORDINAL", "XX", "ordinal { integer: '20' morphosyntactic_features: 'gen,f' }"},
      {"YEAR", "XX", "date { year: '20' morphosyntactic_features: 'gen,f' }"},
      {"DEFINITE_ORDINAL", "XX", "ordinal { integer: '20' morphosyntactic_features: 'gen,__DEF' }"},
      {"ORDINAL_MAS", "XX", "ordinal { integer: '20' morphosyntactic_features: 'gen,__MAS' }"},
      {"ORDINAL_FEM", "XX", "ordinal { integer: '20' morphosyntactic_features: 'gen,__FEM' }"},
      {"CARDINAL_FEM", "XIV", "cardinal { integer: '14' morphosyntactic_features: '__FEM' }"},
  };
  for (const auto& c : kCases) {
    const auto expected =
        Parse<Token>("name: '" + c.numeral + "' type: SEMIOTIC_CLASS " + c.number);
    EXPECT_EQ(Numbers("context { spelling: 'x' max_distance_before: 1 morphosyntactic_features: 'f'"
                      "          semclass: " +
                          c.kind + " }",
                      "x " + c.numeral),
              expected.ShortDebugString() + "\n");
  }
}

TEST(ClassifyRomanNumerals, ReplacesFormerReadings) {
  const GrmManager grm = TestGrammar(kRules);
  RomanNumeralContextWords words;
  auto* const context = words.add_context();
  context->set_semclass(RomanNumeralContextWord::YEAR);
  context->set_max_distance_before(1);
  context->add_text("in");
  const ClassifyRomanNumerals classify(grm, words);
  EXPECT_TRUE(classify.ok());
  Utterance utterance;
  Parse(
      "tokens { name: 'in' }"
      "tokens { name: 'XX' letters: 'XX' spelling: 'xx' wordid: 'xx' verbatim: 'XX'"
      "         cardinal { integer: '1' } date { day: '1' morphosyntactic_features: 'old' } }",
      utterance.mutable_linguistic());
  EXPECT_TRUE(classify.Run(&utterance, false));
  EXPECT_EQ(utterance.linguistic().tokens(1).ShortDebugString(),
            "name: \"XX\" type: SEMIOTIC_CLASS "
            "date { day: \"1\" year: \"20\" morphosyntactic_features: \"old,gen\" }");
}

TEST(ClassifyRomanNumerals, NeedsBothRules) {
  const CapturedLog log;
  for (const auto& [name, rule] : kRules) {
    EXPECT_FALSE(
        ClassifyRomanNumerals(TestGrammar({{name, rule}}), RomanNumeralContextWords()).ok());
    EXPECT_EQ(log.records().back().text, name == "ROMAN_NUMERAL"
                                             ? "ERROR: No morphosyntactic features found!"
                                             : "ERROR: Grammar must contain FST \"ROMAN_NUMERAL\"");
  }
}

}  // namespace
}  // namespace speech::tts
