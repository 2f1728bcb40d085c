#include "base/strings/ascii.h"

#include <gtest/gtest.h>

namespace {

TEST(Ascii, PropertyBits) {
  const struct {
    int first, last, bits;
  } ranges[] = {
      {0x00, 0x08, 0x40}, {'\t', '\t', 0x68}, {'\n', '\r', 0x48}, {0x0e, 0x1f, 0x40},
      {' ', ' ', 0x28},   {'!', '/', 0x10},   {'0', '9', 0x84},   {':', '@', 0x10},
      {'A', 'F', 0x85},   {'G', 'Z', 0x05},   {'[', '`', 0x10},   {'a', 'f', 0x85},
      {'g', 'z', 0x05},   {'{', '~', 0x10},   {0x7f, 0x7f, 0x40}, {0x80, 0xff, 0x00},
  };
  int next = 0;
  for (const auto& range : ranges) {
    ASSERT_EQ(range.first, next);
    for (; next <= range.last; ++next) EXPECT_EQ(kAsciiPropertyBits[next], range.bits) << next;
  }
  EXPECT_EQ(next, 256);
}

TEST(Ascii, OnlyLettersHaveCase) {
  EXPECT_EQ(ascii_tolower('Q'), 'q');
  EXPECT_EQ(ascii_toupper('q'), 'Q');
  for (int c = 0; c < 256; ++c) {
    if (ascii_isalpha(static_cast<char>(c))) continue;
    EXPECT_EQ(ascii_tolower(static_cast<char>(c)), static_cast<char>(c));
    EXPECT_EQ(ascii_toupper(static_cast<char>(c)), static_cast<char>(c));
  }
}

}  // namespace
