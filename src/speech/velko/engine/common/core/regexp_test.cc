#include "speech/velko/engine/common/core/regexp.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(Regexp, MatchesPartsAndWholeTexts) {
  Regexp regexp;
  ASSERT_TRUE(regexp.Compile("[a-z]+"));
  EXPECT_TRUE(regexp.CheckFullMatch("abc"));
  EXPECT_FALSE(regexp.CheckFullMatch("abc1"));
  EXPECT_TRUE(regexp.CheckMatch("abc1"));
  EXPECT_FALSE(regexp.CheckMatch("ABC"));
  EXPECT_TRUE(Regexp::CheckMatch("abc1", "c[0-9]$"));
}

TEST(Regexp, FaultyPatternLeavesNothingCompiled) {
  const CapturedLog log;
  Regexp regexp;
  ASSERT_TRUE(regexp.Compile("a"));
  EXPECT_FALSE(regexp.Compile("a(b"));
  EXPECT_NE(log.text().find("Error in compiling regexp 'a(b' : missing ): a(b"), std::string::npos);

  std::vector<RegMatch> matches(1);
  EXPECT_FALSE(regexp.ok());
  EXPECT_EQ(regexp.nsubexp(), -1);
  EXPECT_FALSE(regexp.CheckMatch("a"));
  EXPECT_FALSE(regexp.CheckFullMatch("a"));
  EXPECT_EQ(regexp.GetAllMatches("a", &matches), 0);
  EXPECT_EQ(matches.size(), 1u);
}

TEST(Regexp, FindsAllMatches) {
  const struct {
    const char *pattern, *text;
    std::vector<std::pair<int, int>> places;
  } cases[] = {
      {"a|ab", "äab a", {{2, 4}, {5, 6}}},
      {"^a", "aa", {{0, 1}}},
      {"a*", "baä", {{0, 0}, {1, 2}, {2, 2}, {4, 4}}},
      {"x", "", {}},
  };
  for (const auto& c : cases) {
    Regexp regexp;
    ASSERT_TRUE(regexp.Compile(c.pattern));
    std::vector<RegMatch> matches(1);
    EXPECT_EQ(regexp.GetAllMatches(c.text, &matches), static_cast<int>(c.places.size()));
    std::vector<std::pair<int, int>> places;
    for (const RegMatch& match : matches) {
      places.emplace_back(match.start, match.end);
      EXPECT_EQ(match.match, std::string(c.text).substr(match.start, match.length));
    }
    EXPECT_EQ(places, c.places) << c.pattern;
  }
}

TEST(Regexp, TellsWhereGroupsAre) {
  Regexp regexp;
  ASSERT_TRUE(regexp.Compile("(x)|(b+)"));
  std::vector<RegMatch> matches;
  ASSERT_EQ(regexp.GetAllMatches("abb", &matches), 1);
  EXPECT_EQ(matches[0].nsubexp, 2);
  EXPECT_EQ(matches[0].group_texts, (std::vector<std::string>{"", "bb"}));
  EXPECT_EQ(matches[0].group_starts, (std::vector<int>{-1, 1}));
  EXPECT_EQ(matches[0].group_ends, (std::vector<int>{-1, 3}));
}

}  // namespace
}  // namespace speech::velko
