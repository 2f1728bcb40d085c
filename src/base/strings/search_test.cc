#include "base/strings/search.h"

#include <gtest/gtest.h>

namespace {

// Where a result points to in the text, or -1 for null.
int Offset(const char* text, const char* place) {
  return place == nullptr ? -1 : static_cast<int>(place - text);
}

TEST(Search, StaysWithinTheLength) {
  const char* const text = "Hello";
  EXPECT_EQ(Offset(text, strnstr(text, "llo", 5)), 2);
  EXPECT_EQ(Offset(text, strnstr(text, "llo", 4)), -1);
  EXPECT_EQ(Offset(text, strnstr(text, "", 0)), 0);
  EXPECT_EQ(Offset(text, gstrncasestr(text, "LLO", 99)), 2);
  EXPECT_EQ(Offset(text, gstrncasestr(text, "LLO", 4)), -1);
  EXPECT_EQ(Offset(text, gstrcasestr(text, "ELL")), 1);

  const char* const pairs = "k=v;key=Value";
  EXPECT_EQ(Offset(pairs, gstrncasestr_split(pairs, "KEY", '=', "value", 13)), 4);
  EXPECT_EQ(Offset(pairs, gstrncasestr_split(pairs, "KEY", '=', "value", 12)), -1);
  EXPECT_EQ(Offset(pairs, gstrncasestr_split(pairs, nullptr, '=', "VA", 99)), 7);
}

TEST(Search, LooksAtLettersAndDigitsOnly) {
  const char* const text = "The U.S.A. today";
  EXPECT_EQ(Offset(text, strcasestr_alnum(text, "-usa-")), 4);
  EXPECT_EQ(Offset(text, strcasestr_alnum(text, "todays")), -1);
  EXPECT_EQ(Offset(text, strcasestr_alnum(text, "--")), 0);
  EXPECT_EQ(Offset("aab", strcasestr_alnum("aab", "ab")), 1);
}

TEST(Search, FindsWholeFields) {
  const struct {
    const char *text, *needle;
    int offset;
  } cases[] = {{"a,bc,b", "b", 5}, {"a,bc", "b", -1},       {"a,b,c,d", "b,c", 2}, {",,a", "a", 2},
               {"ab", "a", -1},    {"a,a,a,b", "a,a,b", 2}, {"a", "", 0},          {"a,", "b", -1}};
  for (const auto& c : cases) {
    EXPECT_EQ(Offset(c.text, strstr_delimited(c.text, c.needle, ',')), c.offset) << c.text;
  }
  EXPECT_EQ(strstr_delimited(nullptr, "", ','), nullptr);
}

TEST(Search, PrefixesAndSuffixes) {
  const char* const text = "abcDEF";
  EXPECT_EQ(Offset(text, strnprefix(text, 6, "abc", 3)), 3);
  EXPECT_EQ(Offset(text, strnprefix(text, 2, "abc", 3)), -1);
  EXPECT_EQ(Offset(text, strnprefix(text, 6, "ABC", 3)), -1);
  EXPECT_EQ(Offset(text, strncaseprefix(text, 6, "ABC", 3)), 3);
  EXPECT_EQ(Offset(text, strnsuffix(text, 5, "DE", 2)), 3);
  EXPECT_EQ(Offset(text, strnsuffix(text, 6, "def", 3)), -1);
  EXPECT_EQ(Offset(text, strncasesuffix(text, 6, "def", 3)), 3);
  EXPECT_EQ(Offset(text, strcasesuffix(text, "def")), 3);
  EXPECT_EQ(Offset(text, strcasesuffix(text, "xabcdef")), -1);
}

TEST(Search, CountsPlaces) {
  const char* const text = "a,b,c";
  const struct {
    int n, nth, adjusted, from_front, from_end;
  } cases[] = {{0, 0, 3, -1, -1}, {1, 1, 1, 1, 3}, {2, 3, 3, 3, 1}, {3, -1, 3, -1, -1}};
  for (const auto& c : cases) {
    EXPECT_EQ(Offset(text, strchrnth(text, ',', c.n)), c.nth) << c.n;
    EXPECT_EQ(Offset(text, AdjustedLastPos(text, ',', c.n)), c.adjusted) << c.n;
    EXPECT_EQ(static_cast<int>(FindNth(text, ',', c.n)), c.from_front) << c.n;
    EXPECT_EQ(static_cast<int>(ReverseFindNth(text, ',', c.n)), c.from_end) << c.n;
  }
  EXPECT_EQ(ReverseFindNth(",", ',', 2), StringPiece::npos);
  EXPECT_EQ(CountSubstring("aaaa", "aa"), 3);
  EXPECT_EXIT(CountSubstring("a", ""), testing::ExitedWithCode(1),
              "Check failed: substring.length");
}

TEST(Search, LinesAndWords) {
  const std::pair<StringPiece, std::pair<int, int>> cases[] = {
      {"ab\r\ncd", {2, 2}}, {"ab\rcd", {2, 1}}, {"ab\n\rcd", {2, 1}}, {"abc", {3, 0}}};
  for (const auto& [text, place] : cases) {
    const StringPiece eol = strings::FindEol(text);
    EXPECT_EQ(eol.data() - text.data(), place.first) << text;
    EXPECT_EQ(static_cast<int>(eol.size()), place.second) << text;
  }
  const char* const text = " \tfoo bar";
  const char* end = nullptr;
  EXPECT_EQ(Offset(text, ScanForFirstWord(text, &end)), 2);
  EXPECT_EQ(Offset(text, end), 5);
  EXPECT_EQ(ScanForFirstWord("  ", &end), nullptr);
  const StringPiece blanks = "   ";
  EXPECT_EQ(strings::ScanForFirstWord(blanks).data(), blanks.end());
}

TEST(Classification, LooksAtTheWholeText) {
  EXPECT_TRUE(IsIdentifier("_a1"));
  for (const char* text : {"1a", "a-b", ""}) EXPECT_FALSE(IsIdentifier(text)) << text;
  EXPECT_TRUE(IsAscii("a\t", 2));
  EXPECT_FALSE(IsAscii("é", 2));
  EXPECT_TRUE(strings::IsPrint(" ~"));
  for (const char* text : {"\t", "\x7f", "é"}) EXPECT_FALSE(strings::IsPrint(text));
  EXPECT_TRUE(OnlyWhitespace(" \t\r\n"));
  EXPECT_FALSE(OnlyWhitespace(" \xa0"));
}

}  // namespace
