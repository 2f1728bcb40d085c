#include "base/strings/strcat.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

TEST(StrCat, TextsAndNumbers) {
  EXPECT_EQ(StrCat("a", -5, std::string("b")), "a-5b");
  EXPECT_EQ(StrCat("x", ~uint64_t{0}), "x18446744073709551615");
  EXPECT_EQ(StrCat(0.1f, "f"), "0.1f");
  EXPECT_EQ(StrCat("", "y", StringPiece(), uint8_t{200}, 1LL, 2ULL, 3u, 4L, " and more"),
            "y2001234 and more");
}

TEST(StrCat, Hex) {
  using strings::Hex;
  EXPECT_EQ(StrCat(Hex{0}, ",", Hex{255, 4}, ",", Hex{0xabcde, 2}, ",", Hex{~uint64_t{0}}),
            "0,00ff,abcde,ffffffffffffffff");
}

TEST(StrAppend, KeepsWhatIsThere) {
  std::string text = "ab";
  StrAppend(&text, 1, "", "c");
  EXPECT_EQ(text, "ab1c");
}

TEST(StrAppend, AppendsATextToItself) {
  std::string text(100, 'x');
  text.shrink_to_fit();
  StrAppend(&text, text);
  EXPECT_EQ(text, std::string(200, 'x'));
}

TEST(Join, SeparatesAllItems) {
  EXPECT_EQ(strings::Join(std::vector<std::string>{"", "a", ""}, ", "), ", a, ");
  EXPECT_EQ(strings::Join(std::vector<float>{0.5f, -2}, ","), "0.5,-2");
}

}  // namespace
