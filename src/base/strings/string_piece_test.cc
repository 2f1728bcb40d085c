#include "base/strings/string_piece.h"

#include <gtest/gtest.h>

#include <iomanip>
#include <sstream>

namespace {

constexpr size_t npos = StringPiece::npos;

TEST(StringPiece, SearchesAtTheEdges) {
  const StringPiece none;
  const StringPiece abc = "abc";
  EXPECT_EQ(none.find("", 0), 0u);
  EXPECT_EQ(none.find("", 1), npos);
  EXPECT_EQ(abc.find("", 3), 3u);
  EXPECT_EQ(abc.find("", 4), npos);
  EXPECT_EQ(StringPiece("abab").rfind("ab"), 2u);
  EXPECT_EQ(StringPiece("abab").rfind("ab", 1), 0u);
  EXPECT_EQ(abc.rfind("", 10), 3u);
  EXPECT_EQ(none.rfind('a'), npos);
  EXPECT_EQ(abc.find_first_of(""), npos);
  EXPECT_EQ(abc.find_first_not_of("", 1), 1u);
  EXPECT_EQ(abc.find_first_not_of("", 3), npos);
  EXPECT_EQ(abc.find_last_not_of(""), 2u);
  EXPECT_EQ(none.find_last_not_of("x"), npos);
  EXPECT_EQ(StringPiece("abba c").find_first_not_of("ab"), 4u);
  EXPECT_EQ(StringPiece("aab").find_first_not_of("a"), 2u);
  EXPECT_EQ(StringPiece("a,b;c").find_last_of(",;"), 3u);
  EXPECT_EQ(StringPiece("a,b;c").find_last_of(",;", 2), 1u);
  EXPECT_EQ(StringPiece("a,b;c").find_last_of(",;", 0), npos);
  EXPECT_EQ(StringPiece("x\xe9y").find_first_of("\xe9\xff"), 1u);
}

TEST(StringPiece, Parts) {
  const StringPiece abc = "abc";
  EXPECT_EQ(abc.substr(5, 2).data(), abc.data() + 3);
  EXPECT_TRUE(abc.substr(5, 2).empty());
  EXPECT_EQ(abc.substr(1), "bc");
  EXPECT_EQ(StringPiece(abc, 1, 9), "bc");

  StringPiece rest = abc;
  EXPECT_FALSE(rest.Consume("abcd"));
  EXPECT_TRUE(rest.Consume("ab"));
  EXPECT_EQ(rest, "c");
  rest = abc;
  EXPECT_FALSE(rest.ConsumeFromEnd("xc"));
  EXPECT_TRUE(rest.ConsumeFromEnd("bc"));
  EXPECT_EQ(rest, "a");

  char buffer[9] = "........";
  EXPECT_EQ(StringPiece("abcdef").copy(buffer, 10, 2), 4u);
  EXPECT_EQ(std::string(buffer, 5), "cdef.");
}

TEST(StringPiece, Orders) {
  EXPECT_LT(StringPiece("ab"), StringPiece("abc"));
  EXPECT_LT(StringPiece("abc"), StringPiece("abd"));
  EXPECT_LT(StringPiece("z"), StringPiece("\xe9"));
  EXPECT_EQ(StringPiece(static_cast<const char*>(nullptr)), StringPiece(""));
}

TEST(StringPiece, MemeqSeesEveryByte) {
  for (const size_t n : {0, 1, 7, 8, 15, 16, 17, 24, 79, 80, 200}) {
    const std::string a(n, 'x');
    std::string b = a;
    EXPECT_TRUE(strings::memeq(a.data(), b.data(), n));
    for (char& c : b) {
      c = 'y';
      EXPECT_FALSE(strings::memeq(a.data(), b.data(), n)) << n << " at " << &c - b.data();
      c = 'x';
    }
  }
}

TEST(StringPiece, StreamsUnformatted) {
  std::ostringstream out;
  out << std::setw(5) << StringPiece("ab");
  EXPECT_EQ(out.str(), "ab");
}

TEST(StringPieceDeathTest, RefusesWhatAnIntCannotCount) {
  EXPECT_EXIT(StringPiece::LogFatalSizeTooBig(2147483648u, "why"), testing::ExitedWithCode(1),
              "size too big: 2147483648 details: why");
}

}  // namespace
