#include "nlp/morphology/morphology_utilities.h"

#include <gmock/gmock.h>

#include "nlp/morphology/config.h"

namespace {

using nlp::morphology::Attributes;
using nlp::morphology::Config;
using nlp::morphology::MorphologyUtilities;

TEST(MorphologyUtilities, WritesAnalyses) {
  const Attributes house = {{"num", "sg"}, {"BASE_FORM", "house"}, {"POS", "NOUN"}};
  const Attributes x = {{"BASE_FORM", "x"}}, noun = {{"BASE_FORM", ""}, {"POS", "NOUN"}};
  EXPECT_EQ(MorphologyUtilities::AttributesToString({house, x, {}, noun}),
            "house~~POS=NOUN~~num=sg x~~  POS=NOUN");
}

TEST(MorphologyUtilities, ReadsAnalyses) {
  const struct {
    const char* token;
    Attributes attributes;
  } kCases[] = {
      {"house~~POS=NOUN~~num=sg", {{"BASE_FORM", "house"}, {"POS", "NOUN"}, {"num", "sg"}}},
      {"x~~", {{"BASE_FORM", "x"}}},
      {"house~~num=sg", {{"BASE_FORM", "house"}}},
      {"a~~IS_PREFIX=~~POS=b=c~~POS=d~~BASE_FORM=e~~f",
       {{"BASE_FORM", "a"}, {"IS_PREFIX", ""}, {"POS", "b=c"}}},
      {"BASE_FORM=abc~~POS=X", {{"BASE_FORM", "abc"}, {"POS", "X"}}},
      {"BASE_FORM=ab", {{"BASE_FORM", "BASE_FORM=ab"}}},
      {"~~~POS=PUNCT", {{"BASE_FORM", "~"}, {"POS", "PUNCT"}}},
      {"~~POS=PUNCT", {{"BASE_FORM", "~~POS=PUNCT"}}},
      {"~~~~", {{"BASE_FORM", "~~~~"}}},
      {"", {{"BASE_FORM", ""}}},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(MorphologyUtilities::AttributesFromAnalyzedToken(c.token), c.attributes) << c.token;
  }
  const std::string sentence = " the~~POS=DET  house~~POS=NOUN ";
  EXPECT_EQ(MorphologyUtilities::GetBaseForm(sentence), "the house");
  const auto words = MorphologyUtilities::StringSequenceToAttributeVector(sentence);
  EXPECT_EQ(MorphologyUtilities::AttributesToString(words), "the~~POS=DET house~~POS=NOUN");
}

TEST(MorphologyUtilities, JoinsFeatures) {
  EXPECT_EQ(MorphologyUtilities::FeaturesToString(
                {"b=2", MorphologyUtilities::MakeFeatureString("a", "1")}),
            "a=1~~b=2");
}

TEST(MorphologyUtilities, ReadsAndMakesTables) {
  std::vector<std::pair<std::string, std::string>> fields;
  EXPECT_TRUE(MorphologyUtilities::ParseRKVLine("a=1\t\tb=c=d\t", &fields));
  EXPECT_EQ(fields, (decltype(fields){{"a", "1"}, {"b", "c=d"}}));
  EXPECT_FALSE(MorphologyUtilities::ParseRKVLine("a=1\tc", &fields));
  EXPECT_EQ(fields, (decltype(fields){{"a", "1"}, {"", ""}}));

  const std::map<std::string, std::vector<std::string>> columns = {{"a", {"1", "", "3"}},
                                                                   {"b", {"", "", "4"}}};
  EXPECT_EQ(
      MorphologyUtilities::AttributesToRKVSequence({{{"a", "1"}}, {}, {{"a", "3"}, {"b", "4"}}}),
      columns);
}

TEST(MorphologyUtilities, KnowsWhatAnalysesLack) {
  Config config;
  ASSERT_TRUE(config.ParseLine("POS=NOUN\tattr=number,gender,case", 0));
  const struct {
    Attributes attributes;
    std::vector<std::string> missing;
    bool complete;
  } cases[] = {
      {{{"POS", "NOUN"}, {"number", "sg"}}, {"case", "gender"}, false},
      {{{"POS", "NOUN"}, {"number", "sg"}, {"case", ""}, {"gender", "f"}}, {}, true},
      {{{"POS", "ADV"}}, {}, true},
      {{{"number", "sg"}}, {}, false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(MorphologyUtilities::GetAttributesToPredict(c.attributes, config), c.missing);
    EXPECT_EQ(MorphologyUtilities::IsCompleteForConfig(c.attributes, config), c.complete);
  }
  EXPECT_TRUE(MorphologyUtilities::IsAffix({{"IS_PREFIX", ""}}));
  EXPECT_TRUE(MorphologyUtilities::IsAffix({{"IS_SUFFIX", ""}}));
  EXPECT_FALSE(MorphologyUtilities::IsAffix({{"POS", "IS_PREFIX"}}));

  Attributes remaining = {{"b", "old"}, {"x", "y"}};
  const Attributes attributes = {{"a", "1"}, {"b", "2"}}, expected = {{"b", "2"}, {"x", "y"}};
  EXPECT_TRUE(MorphologyUtilities::GetAttributesExcept(attributes, {"a"}, &remaining));
  EXPECT_EQ(remaining, expected);
  EXPECT_FALSE(MorphologyUtilities::GetAttributesExcept(attributes, {"a", "c"}, &remaining));
}

TEST(MorphologyUtilities, MakesMessages) {
  const std::vector<Attributes> analyses = {{{"num", "sg"}, {"POS", "N"}}, {}};
  EXPECT_EQ(
      MorphologyUtilities::PopulateProtoFromAnalyzerOutput({"a", "b"}, analyses, {0, 2})
          .ShortDebugString(),
      "analyzed_tokens { token: \"a\" attributes { key: \"POS\" value: \"N\" } attributes { key: "
      "\"num\" value: \"sg\" } byte_offset: 0 } analyzed_tokens { token: \"b\" byte_offset: 2 }");
  EXPECT_EQ(
      MorphologyUtilities::PopulateProtoFromAnalyzerOutput({"a"}, {{}}, {}).ShortDebugString(),
      "analyzed_tokens { token: \"a\" }");
  EXPECT_EQ(MorphologyUtilities::PopulateProtoFromGeneratorOutput(analyses, {{"x", "y"}, {}})
                .ShortDebugString(),
            "generated_tokens { input_attributes { key: \"POS\" value: \"N\" } input_attributes { "
            "key: \"num\" value: \"sg\" } surface_strings: \"x\" surface_strings: \"y\" } "
            "generated_tokens { }");
}

}  // namespace
