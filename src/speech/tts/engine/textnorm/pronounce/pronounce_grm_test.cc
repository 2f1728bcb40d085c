#include "speech/tts/engine/textnorm/pronounce/pronounce_grm.h"

#include <gtest/gtest.h>

#include <map>

#include "base/testing/captured_log.h"
#include "speech/tts/engine/phonology/testing/test_lexicon.h"
#include "speech/tts/engine/textnorm/pronounce/testing/g2p_rules.h"
#include "speech/tts/engine/textnorm/pronounce/testing/words.h"
#include "speech/tts/engine/textnorm/testing/test_grammar.h"

namespace speech::tts {
namespace {

using Rules = std::map<std::string, std::string>;

// Changes words wherever it can.
std::string Change(const std::string& changes) {
  return "(" + changes + R"( | <1> 'word { component { ' [a-z]+ ': "' [ -!#-~]+ '" } }' | ' ')*)";
}

class PronounceGrmTest : public testing::Test {
 protected:
  std::string Run(const Rules& rules, const std::string& words, bool lexical_precedence = true,
                  const std::string& entries = "") {
    const GrmManager grm = TestGrammar(rules);
    const PronounceGrm pronounce(lexicon_.phonology, lexicon_.flexible, g2p_.get(), grm,
                                 lexical_precedence);
    Utterance utterance = Words(words, entries);
    const CapturedLog log;
    const bool success = pronounce.Run(&utterance, false);
    log_ = log.text();
    return success ? Pronunciations(utterance) : "failed";
  }

  const TestLexicon lexicon_;
  const std::unique_ptr<const G2pFst> g2p_ = TestG2p(lexicon_.phonology);
  std::string log_;
};

TEST_F(PronounceGrmTest, LooksWordsUp) {
  constexpr char kEntries[] =
      "entry { id: 'hello' p { id: 'en-US.0' v: 'h a1' } s { id: 'en.0' v: 'hi' } c: '' }";
  EXPECT_EQ(Run({}, "sil the|1 the|7 banana* the* sil* hi* hello* ttt* hello", true, kEntries),
            "sil[sil] the[d @0] the[d i1] banana[b a1 . n a0 . n a0] the_exl[d e1] "
            "sil_exl[s i1 l] hi[h a1] hello_exl[h a1] [sil] hello[h a1]");
  // Only the lexicon has this variant.
  EXPECT_EQ(Run({}, "the the|1", true,
                "entry { id: 'the' p { id: 'en-US' v: 'd a1' } s { id: '' v: '' } c: '' }"),
            "the[d a1] the[d @0]");
}

TEST_F(PronounceGrmTest, ParsesUnknownWords) {
  const std::string parser = R"(
      'component { id: "hellos" }':'component { id: "hello" } component { id: "the|1" }'
    | 'component { id: "ones" }':'component { id: "the|1" }'
    | 'component { id: "nos" }':'component { id: "one" } component { id: "x" }'
    | 'component { id: "two" }':'component { id: "one" }')";
  EXPECT_EQ(Run({{"PARSER_MARKUP", parser}}, "hellos* ones* nos* no* two"),
            "hellos[h e0 . l o1 . d @0] the[d @0] nos[n o1 s] no[n o1] two[t u1]");
}

// Here the parser writes the word itself beside others.
TEST_F(PronounceGrmTest, KeepsAllPartsOfAWord) {
  const std::string parser =
      R"('component { id: "nos" }':'component { id: "nos" } component { phonemes: "z o0" }')";
  EXPECT_EQ(Run({{"PARSER_MARKUP", parser}}, "nos*"), "nos[n o1 s . z o0]");
}

// Of two vowels that are always stressed, G2P stresses none.
TEST_F(PronounceGrmTest, SpeaksWordsWithoutStress) {
  const CapturedLog log;
  PhonologyDefinitions definitions = TestPhonology();
  definitions.mutable_stress_def(2)->set_vowels("a e i o u");  // "ai" is always stressed
  Phonology phonology;
  ASSERT_TRUE(phonology.Setup(definitions));
  const auto g2p = TestG2p(phonology);
  const GrmManager no_rules;
  Utterance utterance = Words("ätä* hello");
  EXPECT_TRUE(
      PronounceGrm(phonology, lexicon_.flexible, g2p.get(), no_rules, true).Run(&utterance, false));
  EXPECT_EQ(Pronunciations(utterance), "ätä[ai1 . t ai1] hello[h e0 . l o1]");
}

TEST_F(PronounceGrmTest, ParsesWholeSentences) {
  const std::string parser = Change(
      R"('word { component { rule: "LEXICON" id: "nos" } }':'word { component { id: "one" } }'
       | 'word { component { rule: "LEXICON" id: "no" } }'
       | 'word { component { id: "two" } }'
             :'word { component { id: "hello" } component { id: "one" } }')");
  EXPECT_EQ(Run({{"PARSER_MARKUP", parser}}, "nos* two no* hello", false),
            "one[w a1 n] two_grm[h e0 . l o1 . w a1 n] no[n o1] hello[h e0 . l o1]");
  EXPECT_EQ(Run({{"PARSER_MARKUP", Change(R"('word { component { id: "two" } }':'')")}}, "one two",
                false),
            "failed");
  EXPECT_EQ(log_, "ERROR: Parse grammar outputs a different number of words than the utterance\n");
}

TEST_F(PronounceGrmTest, ChangesPronunciationsInContext) {
  const std::string the = R"('word { component { phonemes: "d i1" } })";
  const std::string unmerged =
      "WARNING: Couldn't merge wordid the with an empty pronunciation to a sibling\n";
  const struct {
    std::string changes;
    const char *words, *pronunciations;
    std::string log;
  } kCases[] = {
      {the +
           R"( word':'word { component { phonemes: "d @0" } } word' ' { component { phonemes: "w' [ -~]+)",
       "the the one", "the[d i1] the[d @0] one[w a1 n]", ""},
      {the + R"(':'word { component { rule: "RIGHT" } }')", "one the the two",
       "one[w a1 n] thethetwo[t u1]", ""},
      {the + R"(':'word { component { rule: "LEFT" } }')", "one the the two",
       "onethethe[w a1 n] two[t u1]", ""},
      {the + R"(':'word { component { rule: "LEFT" } }')", "the one sil the",
       "one[w a1 n] sil[sil]", unmerged + unmerged},
      {the + "':'word { }'", "the one", "one[w a1 n]", unmerged},
      {the + R"(':'word { component { phonemes: "d" } }')", "one the", "failed",
       "ERROR: Syllable is missing a vowel: d\n"
       "ERROR: Could not parse pronunciation d for wordid the\n"},
      {the + R"(':'word { component { phonemes: "d i1" } component { phonemes: "a1" } }')",
       "one the", "failed",
       "WARNING: After post lexical treatment there must be no more than one component for each "
       "word\n"},
      {the + "':''", "one the", "failed",
       "ERROR: Inconsistent number of words before filling the utterance\n"},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(Run({{"POSTLEXICAL_MARKUP", Change(c.changes)}}, c.words), c.pronunciations);
    EXPECT_EQ(log_, c.log);
  }
}

TEST_F(PronounceGrmTest, GoesOnWithoutAGrammarThatFails) {
  EXPECT_EQ(Run({{"PARSER_MARKUP", "'x'"}, {"POSTLEXICAL_MARKUP", "'':'x ' [ -~]*"}}, "no*"),
            "no[n o1]");
  EXPECT_EQ(log_,
            "WARNING: Failed to apply rule PARSER_MARKUP to input: component { id: \"no\" } \n"
            "ERROR: Unknown field: [x]\n"
            "WARNING: Failed to parse x word { component { phonemes: \"n o1\" } } resulted by "
            "POSTLEXICAL_MARKUP to the protocol buffer message\n"
            "WARNING: Failed post lexical treatment on: word { component { phonemes: \"n o1\" } } "
            "\n");
}

}  // namespace
}  // namespace speech::tts
