#include "base/strings/case.h"

#include <gtest/gtest.h>

namespace {

TEST(Case, Capitalization) {
  const std::pair<const char*, Capitalization> cases[] = {
      {"", kNoLetters},         {"12-!\xc3\x89", kNoLetters}, {"a", kAllLowerCase},
      {"a1c", kAllLowerCase},   {"A", kAllUpperCase},         {"AB-C", kAllUpperCase},
      {"Abc", kFirstUpperCase}, {"1Abc d", kFirstUpperCase},  {"aBc", kMixedCase},
      {"AbC", kMixedCase},      {"ABc", kMixedCase},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(GetCapitalization(text), expected) << text;
}

TEST(Case, Compare) {
  EXPECT_EQ(CaseCompare("abc", "ABC"), 0);
  EXPECT_EQ(CaseCompare("ab", "ABC"), -1);
  EXPECT_EQ(CaseCompare("ABC", "ab"), 1);
  EXPECT_EQ(CaseCompare("abd", "ABC"), 1);
  EXPECT_EQ(CaseCompare("B_", "baaa"), '_' - 'a');
  EXPECT_GT(CaseCompare("\xe9", "z"), 0);
}

TEST(Case, Conversion) {
  std::string text("A\0\xc3\x89z", 5);
  LowerString(&text);
  EXPECT_EQ(text, std::string("a\0\xc3\x89z", 5));
  UpperString(&text);
  EXPECT_EQ(text, std::string("A\0\xc3\x89Z", 5));
  char c_text[] = "Ab";
  LowerString(c_text);
  EXPECT_STREQ(c_text, "ab");
  UpperString(c_text);
  EXPECT_STREQ(c_text, "AB");
}

TEST(Case, ConversionIntoABuffer) {
  const struct {
    const char* text;
    int size;
    std::string buffer;
  } cases[] = {
      {"HELLO", 4, std::string("hel\0..", 6)},
      {"Hi", 6, std::string("hi\0...", 6)},
      {"Hi", 1, std::string("\0.....", 6)},
      {"Hi", 0, "......"},
  };
  for (const auto& c : cases) {
    std::string buffer = "......";
    LowerStringToBuf(c.text, buffer.data(), c.size);
    EXPECT_EQ(buffer, c.buffer);
  }
  char buffer[3];
  UpperStringToBuf("hello", buffer, 3);
  EXPECT_STREQ(buffer, "HE");
}

TEST(Case, Title) {
  const char* const cases[][3] = {
      {"hello world-wide web", " ", "Hello World-wide Web"},
      {"hello world-wide web", " -", "Hello World-Wide Web"},
      {"mIXED", "", "MIXED"},
  };
  for (const auto& [text, delimiters, expected] : cases) {
    std::string title = text;
    TitlecaseString(&title, delimiters);
    EXPECT_EQ(title, expected);
  }
}

}  // namespace
