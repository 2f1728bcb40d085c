#include "speech/tts/engine/textnorm/homograph_resolution/resolve_homographs_simple.h"

#include "base/testing/captured_log.h"
#include "speech/tts/engine/textnorm/homograph_resolution/testing/homographs.h"

namespace speech::tts {
namespace {

class ResolveHomographsSimpleTest : public testing::Test {
 protected:
  // Resolves the first word.
  std::string Resolve(const std::string& definitions, Utterance utterance) const {
    const HomographMap homographs = Homographs(definitions);
    ResolveHomographsSimple(homographs, converter_).Run(&utterance, false);
    return utterance.linguistic().words(0).id();
  }

  const Utf8CaseConverter converter_{"en"};
};

TEST_F(ResolveHomographsSimpleTest, PrefersEarlyRulesThenEarlyDefinitions) {
  constexpr char kDefinitions[] = R"(
      definition { spelling: "read" wordid: "1" is_default: true }
      definition { spelling: "read" wordid: "2" context { pattern: "read it" } }
      definition { spelling: "read" wordid: "3" sentence_initial: true }
      definition { spelling: "read" wordid: "4" before_semclass: "cardinal" }
      definition { spelling: "read" wordid: "5" before_semclass: "cardinal" })";
  EXPECT_EQ(Resolve(kDefinitions, HomographSentence("read it")), "3");
  EXPECT_EQ(Resolve(kDefinitions, HomographSentence("read 12")), "4");
}

TEST_F(ResolveHomographsSimpleTest, ReadsTheAnalysisOfTheWord) {
  constexpr char kDefinitions[] = R"(
      definition { spelling: "read" wordid: "low" morphosyntactic_features: "read~~POS=V" }
      definition { spelling: "read" wordid: "high" morphosyntactic_features: "Read~~POS=V" }
      definition { spelling: "read" wordid: "noun" morphosyntactic_features: "read~~POS=N" }
      definition { spelling: "read" wordid: "none" is_default: true })";
  const struct {
    const char* name;
    std::vector<std::string> analyses;
    const char* id;
  } kCases[] = {
      {"read", {"read~~POS=V"}, "low"},
      {"read", {"Read~~POS=V"}, "high"},
      {"read", {"READ~~POS=V"}, "low"},
      {"To Read", {"to~~POS=P", "Read~~POS=N"}, "noun"},
      {"To Read", {"read~~POS=V"}, "none"},
      {"writing", {"read~~POS=V"}, "low"},
      {"read", {}, "none"},
  };
  for (const auto& c : kCases) {
    Utterance utterance = HomographSentence("read it");
    Token* const token = utterance.mutable_linguistic()->mutable_tokens(0);
    token->set_name(c.name);
    for (const std::string& analysis : c.analyses) {
      token->mutable_syntax()->add_tevrina_analyzer_features(analysis);
    }
    EXPECT_EQ(Resolve(kDefinitions, utterance), c.id) << c.name;
  }
}

TEST_F(ResolveHomographsSimpleTest, DoesItsBestWithoutAFittingDefinition) {
  const CapturedLog log;
  const Utterance read = HomographSentence("read it");
  EXPECT_EQ(Resolve("definition { spelling: 'read' wordid: '1' sentence_final: true }", read), "1");
  EXPECT_EQ(log.text(), "");
  EXPECT_EQ(Resolve("definition { spelling: 'read' wordid: '1' sentence_final: true }"
                    "definition { spelling: 'read' wordid: '2' sentence_final: true }",
                    read),
            "1");
  EXPECT_EQ(Resolve("", read), "");
  EXPECT_EQ(log.text(),
            "WARNING: No default set for homograph [read]\n"
            "ERROR: No homograph resolution rules found for [read]\n");
}

TEST_F(ResolveHomographsSimpleTest, KeepsIdentifiers) {
  Utterance utterance = HomographSentence("read it");
  utterance.mutable_linguistic()->mutable_words(0)->set_id("own");
  EXPECT_EQ(Resolve("definition { spelling: 'read' wordid: '1' }", utterance), "own");
  EXPECT_EQ(Resolve("definition { spelling: 'it' wordid: '1' }", HomographSentence("it")), "");
}

}  // namespace
}  // namespace speech::tts
