#include "base/strings/strip.h"

#include <gtest/gtest.h>

#include "base/strings/memutil.h"

namespace {

using std::string;

// Applies `edit` to a copy of the text.
template <typename Edit>
string Edited(const string& text, Edit edit) {
  string copy = text;
  edit(&copy);
  return copy;
}

TEST(Strip, PrefixAndSuffix) {
  EXPECT_EQ(StripPrefixString("foobar", "foo"), "bar");
  EXPECT_EQ(StripPrefixString("foobar", "bar"), "foobar");
  EXPECT_EQ(StripSuffixString("foobar", "bar"), "foo");
  EXPECT_EQ(StripPrefixString(StringPiece(), "x"), "");
  string result;
  EXPECT_TRUE(TryStripSuffixString("foobar", "bar", &result));
  EXPECT_EQ(result, "foo");
  EXPECT_FALSE(TryStripSuffixString("foobar", "baz", &result));
  EXPECT_EQ(result, "foobar");
  EXPECT_TRUE(TryStripPrefixString("foobar", "foobar", &result));
  EXPECT_EQ(result, "");
}

TEST(Strip, Whitespace) {
  const auto strip = [](string* s) { StripWhitespace(s); };
  EXPECT_EQ(Edited(" \t ab c \r\n\v\f", strip), "ab c");
  EXPECT_EQ(Edited("   ", strip), "");
  EXPECT_EQ(Edited("\xa0x\x85", strip), "\xa0x\x85");
  EXPECT_EQ(Edited(string(" a\0b ", 5), StripLeadingWhitespace), string("a\0b ", 4));
  EXPECT_EQ(Edited(" a ", StripTrailingWhitespace), " a");

  const char* text = "  ab  ";
  const char* const begin = text;
  int length = 6;
  StripWhitespace(&text, &length);
  EXPECT_EQ(text, begin + 2);
  EXPECT_EQ(length, 2);

  EXPECT_EQ(Edited("  a  \tb  ", RemoveExtraWhitespace), "a\tb");
  EXPECT_EQ(Edited("  a  \t b  ", RemoveExtraWhitespace), "a b");
  EXPECT_EQ(Edited(" ", RemoveExtraWhitespace), "");
}

TEST(Strip, TrailingNewline) {
  const struct {
    const char *text, *expected;
    bool found;
  } cases[] = {
      {"x\r\n", "x", true}, {"x\n\n", "x\n", true}, {"x\r", "x\r", false}, {"", "", false}};
  for (const auto& c : cases) {
    string text = c.text;
    EXPECT_EQ(StripTrailingNewline(&text), c.found);
    EXPECT_EQ(text, c.expected);
  }
}

TEST(Strip, SetsOfCharacters) {
  const auto edit = [](int expected_count, auto function, const char* set) {
    return [=](string* s) { EXPECT_EQ(function(s, set), expected_count); };
  };
  EXPECT_EQ(Edited("abcab", edit(2, TrimStringLeft, "ab")), "cab");
  EXPECT_EQ(Edited("abcab", edit(2, TrimStringRight, "ab")), "abc");
  EXPECT_EQ(Edited("aaa", edit(3, TrimStringRight, "ab")), "");
  EXPECT_EQ(Edited("aaa", edit(3, TrimStringLeft, "ab")), "");

  EXPECT_EQ(Edited("  a   b  ", [](string* s) { TrimRunsInString(s, " "); }), "a b");
  EXPECT_EQ(Edited("x__y-", [](string* s) { TrimRunsInString(s, "-_"); }), "x-y");
  EXPECT_EQ(Edited("a,b;", [](string* s) { StripString(s, ",;", ' '); }), "a b ");
  char text[] = "a,b;";
  StripString(text, ",;", ' ');
  EXPECT_STREQ(text, "a b ");
}

TEST(Strip, Brackets) {
  EXPECT_EQ(Edited("a(b)c(d", [](string* s) { StripBrackets('(', ')', s); }), "ac(d");
  EXPECT_EQ(Edited("{a{b}c}", StripCurlyBraces), "c}");
  EXPECT_EQ(Edited("a<b>c<d", StripMarkupTags), "ac");
  EXPECT_EQ(OutputWithMarkupTagsStripped("x>y"), "x>y");
}

TEST(Strip, SingleCharacters) {
  const auto strip_a_from = [](int start, int expected_count) {
    return [=](string* s) { EXPECT_EQ(StripDupCharacters(s, 'a', start), expected_count); };
  };
  EXPECT_EQ(Edited("aaabaa", strip_a_from(-1, 3)), "aba");
  EXPECT_EQ(Edited("aaabaa", strip_a_from(1, 2)), "aaba");
  EXPECT_EQ(Edited("aaabaa", strip_a_from(7, 0)), "aaabaa");
  EXPECT_EQ(Edited(string("\0a\0b", 4), RemoveNullsInString), "ab");

  char text[] = "hello world";
  EXPECT_EQ(strrmm(text, "lo"), 6);
  EXPECT_STREQ(text, "he wrd");
  EXPECT_EQ(strrm(text, 'e'), 5);
  EXPECT_STREQ(text, "h wrd");
  EXPECT_EQ(memrm(text, 3, ' '), 2);
  EXPECT_EQ(memrm(text, -1, ' '), 0);
}

TEST(MemUtil, ComparesAndSearches) {
  EXPECT_LT(memcasecmp("ABC", "abd", 3), 0);
  EXPECT_EQ(memcasecmp("ABC", "abd", 2), 0);
  EXPECT_EQ(memspn("aab", 3, "a"), 2u);
  EXPECT_EQ(memspn("aab", 2, "a"), 2u);
  EXPECT_EQ(memcspn("xyz", 3, "q"), 3u);
  const char* const xyz = "xyz";
  EXPECT_EQ(mempbrk(xyz, 3, "zy"), xyz + 1);
  EXPECT_EQ(mempbrk(xyz, 1, "zy"), nullptr);

  const char* const text = "heLLO";
  EXPECT_EQ(int_memmatch<false>(text, 5, "Lo", 2), text + 3);
  EXPECT_EQ(int_memmatch<true>(text, 5, "Lo", 2), nullptr);
  EXPECT_EQ(memmatch(text, 5, "LLO", 3), text + 2);
  EXPECT_EQ(memmatch(text, 4, "LLO", 3), nullptr);
  EXPECT_EQ(memmatch(text, 0, "", 0), text);

  char* const copy = memdup(text, 3);
  EXPECT_EQ(string(copy, 3), "heL");
  free(copy);
}

}  // namespace
