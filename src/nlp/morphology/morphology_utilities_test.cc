#include "nlp/morphology/morphology_utilities.h"

#include <gtest/gtest.h>

namespace {

using nlp::morphology::Attributes;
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

}  // namespace
