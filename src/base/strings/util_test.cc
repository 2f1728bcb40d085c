#include "base/strings/util.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <limits>
#include <memory>

namespace {

TEST(Replace, FirstOrAll) {
  EXPECT_EQ(StringReplace("aaa", "a", "b", true), "bbb");
  EXPECT_EQ(StringReplace("aaa", "a", "b", false), "baa");
  EXPECT_EQ(StringReplace("aaa", "aa", "b", true), "ba");
  EXPECT_EQ(StringReplace("aaa", "", "b", true), "aaa");
  std::string result = "x";
  StringReplace("a", "a", "aa", true, &result);
  EXPECT_EQ(result, "xaa");
}

TEST(Replace, InPlaceCounts) {
  std::string text = "aaaa";
  EXPECT_EQ(GlobalReplaceSubstring("aa", "a", &text), 2);
  EXPECT_EQ(text, "aa");
  EXPECT_EQ(GlobalReplaceSubstring("x", "a", &text), 0);
  EXPECT_EQ(GlobalReplaceSubstring("", "a", &text), 0);
  EXPECT_EQ(text, "aa");
}

TEST(Insert, Separators) {
  const struct {
    const char* text;
    int interval;
    const char* expected;
  } cases[] = {{"abcdef", 2, "ab-cd-ef"},
               {"abcdefg", 2, "ab-cd-ef-g"},
               {"ab", 2, "ab"},
               {"", 2, ""},
               {"ab", 0, "ab"}};
  for (const auto& c : cases) {
    std::string text = c.text;
    UniformInsertString(&text, c.interval, "-");
    EXPECT_EQ(text, c.expected);
  }
  std::string text = "abcd";
  InsertString(&text, {0, 1, 3, 4}, "|");
  EXPECT_EQ(text, "|a|bc|d|");
}

TEST(SortedKeys, Successors) {
  EXPECT_EQ(PrefixSuccessor("abc"), "abd");
  EXPECT_EQ(PrefixSuccessor("ab\xff\xff"), "ac");
  EXPECT_EQ(PrefixSuccessor("\x7f"), "\x80");
  EXPECT_EQ(PrefixSuccessor("\xff"), "");
  EXPECT_EQ(PrefixSuccessor(""), "");
  EXPECT_EQ(ImmediateSuccessor("ab"), std::string("ab\0", 3));
}

TEST(SortedKeys, ShortestSeparator) {
  const char* const cases[][3] = {
      {"abcdef", "abzz", "abd"},
      {"abc", "abcd", "abc"},
      {"abc", "b", "abc"},
      {"abc", "c", "b"},
      {"a\xff"
       "c",
       "azz",
       "a\xff"
       "c"},
      {"", "b", ""},
      {"ab", "b", "ab"},
  };
  for (const auto& [start, limit, expected] : cases) {
    std::string separator;
    FindShortestSeparator(start, limit, &separator);
    EXPECT_EQ(separator, expected) << start << " " << limit;
  }
}

TEST(Copies, FromNew) {
  const std::unique_ptr<char[]> copy(strndup_with_new("ab", 4));
  EXPECT_EQ(std::string(copy.get(), 5), std::string("ab\0\0\0", 5));
  const std::unique_ptr<char[]> cut(strndup_with_new("abc", 2));
  EXPECT_STREQ(cut.get(), "ab");
  EXPECT_EQ(strdup_with_new(nullptr), nullptr);
}

TEST(FastTimeToBuffer, Rfc1123) {
  const std::pair<int64_t, const char*> cases[] = {
      {784111777, "Sun, 06 Nov 1994 08:49:37 GMT"},
      {1, "Thu, 01 Jan 1970 00:00:01 GMT"},
      {-1, "Wed, 31 Dec 1969 23:59:59 GMT"},
      {253402300799, "Fri, 31 Dec 9999 23:59:59 GMT"},
      {253402300800, "Invalid:253402300800"},
      {std::numeric_limits<int64_t>::min(), "Invalid:-9223372036854775808"},
  };
  char buffer[30];
  for (const auto& [time, text] : cases) {
    if (static_cast<time_t>(time) != time) continue;  // it may have 32 bits
    EXPECT_STREQ(FastTimeToBuffer(time, buffer), text);
  }
}

TEST(SafeSnprintf, ReportsCutTextAsNothing) {
  char buffer[4];
  EXPECT_EQ(SafeSnprintf(buffer, 4, "%s", "abcd"), 0);
  EXPECT_STREQ(buffer, "abc");
  EXPECT_EQ(SafeSnprintf(buffer, 4, "%.1f", 0.5), 3);
  EXPECT_STREQ(buffer, "0.5");
}

TEST(GetlineFromStdioFile, LastLineWithoutEnding) {
  FILE* const file = tmpfile();
  fputs("x\n\xff", file);
  rewind(file);
  std::string line;
  EXPECT_TRUE(GetlineFromStdioFile(file, &line, '\n'));
  EXPECT_EQ(line, "x");
  EXPECT_FALSE(GetlineFromStdioFile(file, &line, '\n'));
  EXPECT_EQ(line, "\xff");
  EXPECT_FALSE(GetlineFromStdioFile(file, &line, '\n'));
  EXPECT_EQ(line, "");
  fclose(file);
}

TEST(EscapeStrForCSV, DoublesQuotesWithinTheBuffer) {
  char buffer[8];
  EXPECT_EQ(strings::EscapeStrForCSV("a\"b", buffer, 5), 4);
  EXPECT_STREQ(buffer, "a\"\"b");
  EXPECT_EQ(strings::EscapeStrForCSV("a\"b", buffer, 4), -1);
  EXPECT_EQ(strings::EscapeStrForCSV("", buffer, 1), 0);
  EXPECT_EQ(strings::EscapeStrForCSV("", buffer, 0), -1);
}

}  // namespace
