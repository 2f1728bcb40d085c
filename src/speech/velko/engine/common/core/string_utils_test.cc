#include "speech/velko/engine/common/core/string_utils.h"

#include <gmock/gmock.h>

namespace speech::velko::string_utils {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(StringUtils, NumbersToText) {
  EXPECT_EQ(ToString(2.5f, 2), "2.50");
  EXPECT_EQ(ToString(2.5f), "2.500000");
  EXPECT_EQ(ToString(0.5, -1), "0.500000");
  EXPECT_EQ(EToString(0.25f), "2.500000e-01");
  EXPECT_EQ(ToString(static_cast<unsigned char>(65)), "65");
  EXPECT_EQ(ToString(static_cast<signed char>(-65)), "-65");
  EXPECT_EQ(ToString(-5LL), "-5");
  EXPECT_EQ(ToString(~0ull), "18446744073709551615");
}

TEST(StringUtils, TextToNumbers) {
  EXPECT_EQ(ToInt(" 12abc"), 12);
  EXPECT_EQ(ToInt("abc"), 0);
  EXPECT_EQ(ToInt("99999999999"), 2147483647);
  EXPECT_EQ(ToInt64("-99999999999"), -99999999999);
  EXPECT_EQ(ToDouble("0.5x"), 0.5);
  EXPECT_EQ(ToFloat("0.1"), 0.1f);
  for (const char* text : {"T", "TRUE"}) EXPECT_TRUE(ToBool(text));
  for (const char* text : {"1", "yes", ""}) EXPECT_FALSE(ToBool(text));
  for (const char* text : {"", "12", " 12", "-2147483647", "2147483646"}) {
    EXPECT_TRUE(IsInt(text)) << text;
  }
  for (const char* text : {"12 ", "1.5", "2147483647", "-2147483648", "99999999999"}) {
    EXPECT_FALSE(IsInt(text)) << text;
  }
  for (const char* text : {"", "1e3", "-0.5"}) EXPECT_TRUE(IsDouble(text)) << text;
  for (const char* text : {"0,5", "1 ", "x"}) EXPECT_FALSE(IsDouble(text)) << text;
}

TEST(StringUtils, NumberLists) {
  EXPECT_THAT(ToIntVector("1,,2", ','), ElementsAre(1, 0, 2));
  EXPECT_THAT(ToIntVector(" 1,2, ", ','), ElementsAre(1, 2, 0));
  EXPECT_THAT(ToIntVector(" ", ','), IsEmpty());
  EXPECT_THAT(ToFloatVector("0.5  -1 "), ElementsAre(0.5f, 0.0f, -1.0f));
}

TEST(StringUtils, SplitAndJoin) {
  EXPECT_THAT(SplitString(",a,,b,", ','), ElementsAre("a", "b"));
  EXPECT_THAT(SplitString("", ','), IsEmpty());
  EXPECT_THAT(SplitString("a b;c", " ;"), ElementsAre("a", "b", "c"));
  EXPECT_THAT(SplitString("a b", ""), ElementsAre("a b"));
  EXPECT_THAT(SplitBracketedString("{a {b}} c", ' '), ElementsAre("a", "b", "c"));
  EXPECT_THAT(SplitQuotedStrings("x\"a b\" y\"\"\"c"), ElementsAre("a b", "", "c"));
  EXPECT_EQ(ToString({"a", "", "b"}, ", "), "a, , b");
  EXPECT_EQ(ToString({"", "a"}, ","), ",a");
  EXPECT_EQ(UnSplitString({}), "");
}

TEST(StringUtils, PartsAroundASeparator) {
  EXPECT_EQ(after("k=v=w", '='), "v=w");
  EXPECT_EQ(after("key", '='), "");
  EXPECT_EQ(after("a::b", "::"), "b");
  EXPECT_EQ(after("key", ""), "key");
  EXPECT_EQ(before("k=v=w", '='), "k");
  EXPECT_EQ(before("key", '='), "key");
  EXPECT_EQ(before("key", ""), "");
  EXPECT_EQ(rbefore("k=v=w", '='), "k=v");
  EXPECT_EQ(rbefore("key", "="), "key");
  EXPECT_EQ(rbefore("key", ""), "key");
}

TEST(StringUtils, EditsInPlace) {
  std::string text = "aaa";
  gsub(text, "a", "aa");
  EXPECT_EQ(text, "aaaaaa");
  gsub(text, "", "x");
  EXPECT_EQ(insert(text, 6, "b"), "aaaaaab");
  remove(text, 'a');
  EXPECT_EQ(text, "b");

  const char* const stripped[][2] = {
      {"\n x ", "\n x"}, {" \t ab \r\n", "ab"}, {" \t\r\n", ""}, {"", ""}};
  for (const auto& [before, after] : stripped) {
    text = before;
    StripWhitespace(text);
    EXPECT_EQ(text, after);
  }
}

TEST(StringUtils, QuotesAroundText) {
  const char* const quotes[][2] = {{"\"a\"", "a"}, {"a\"", "a"}, {"\"", ""}, {"", ""}};
  for (const auto& [before, after] : quotes) {
    std::string text = before;
    StripQuotes(&text);
    EXPECT_EQ(text, after);
  }
  const char* const marks[][2] = {{"'a'", "a"}, {"\"a'", "\"a'"}, {"'", "'"}, {"xax", "xax"}};
  for (const auto& [before, after] : marks) {
    std::string text = before;
    StripQuoteMarks(&text, "'\"");
    EXPECT_EQ(text, after);
  }
  std::string text = "''a'";
  TrimSingleQuote(text, true);
  EXPECT_EQ(text, "'a'");
  TrimSingleQuote(text, false);
  TrimSingleQuote(text, false);
  EXPECT_EQ(text, "'a");
}

TEST(StringUtils, QuotingIsReversible) {
  EXPECT_EQ(QuoteString("a\"\\"), "\"a\\\"\\\\\"");
  for (const std::string text : {"a\"\\", "\\", "\\\\n", "\"\"", ""}) {
    const std::string quoted = QuoteString(text);
    EXPECT_EQ(UnescapeString(quoted.substr(1, quoted.size() - 2)), text);
  }
  EXPECT_EQ(UnescapeString("\\n\\"), "\\n");
  EXPECT_TRUE(IsUnescapedQuote("\\\\\"", 2));
  EXPECT_FALSE(IsUnescapedQuote("\\\"", 1));
  EXPECT_FALSE(IsUnescapedQuote("\"", 1));
  std::string text = "a-b\\";
  EscapeStringInPlace(&text, "-+");
  EXPECT_EQ(text, "a\\-b\\");
}

TEST(StringUtils, Dictionary) {
  StringHashMap<bool> dict = {{"a", false}};
  StringListToDict({"a", "b"}, &dict, true);
  EXPECT_THAT(dict,
              testing::UnorderedElementsAre(testing::Pair("a", true), testing::Pair("b", true)));
}

}  // namespace
}  // namespace speech::velko::string_utils
