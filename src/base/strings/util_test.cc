#include "base/strings/util.h"

#include <gtest/gtest.h>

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

}  // namespace
