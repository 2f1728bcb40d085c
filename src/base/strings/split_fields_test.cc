#include "base/strings/split_fields.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Strings = std::vector<std::string>;

TEST(SplitStringWithEscaping, KeepsWhatABackslashProtects) {
  const std::pair<const char*, Strings> cases[] = {
      {R"(a\,b,c)", {"a,b", "c"}}, {R"(a\\,b)", {R"(a\)", "b"}},  {R"(a\tb)", {R"(a\tb)"}},
      {R"(ab\)", {R"(ab\)"}},      {"a,,b,", {"a", "", "b", ""}}, {"", {""}},
  };
  for (const auto& [text, fields] : cases) {
    Strings all;
    SplitStringWithEscapingAllowEmpty(text, strings::CharSet(","), &all);
    EXPECT_EQ(all, fields) << text;
  }
  Strings result = {"x"};
  SplitStringWithEscaping("a,,a", strings::CharSet(","), &result);
  EXPECT_THAT(result, ElementsAre("x", "a", "a"));
  std::set<std::string> sorted;
  SplitStringWithEscapingToSet(R"(b\,,a,,b\,)", strings::CharSet(","), &sorted);
  EXPECT_THAT(sorted, ElementsAre("a", "b,"));
  std::unordered_set<std::string> hashed;
  SplitStringWithEscapingToHashset("b,a;b", strings::CharSet(",;"), &hashed);
  EXPECT_THAT(hashed, UnorderedElementsAre("a", "b"));
  EXPECT_EXIT(SplitStringWithEscaping("", strings::CharSet("\\"), &result),
              testing::ExitedWithCode(1), "is not allowed as a delimiter.");
}

TEST(SplitCSVLine, UnderstandsQuotes) {
  const struct {
    const char* line;
    char delimiter;
    Strings columns;
  } cases[] = {
      {"a, b ,c", ',', {"a", "b", "c"}},
      {R"("a,b",c)", ',', {"a,b", "c"}},
      {R"("say ""hi""",x)", ',', {R"(say "hi")", "x"}},
      {R"("ab" junk,c)", ',', {"ab", "c"}},
      {R"("abc)", ',', {"abc"}},
      {R"("",)", ',', {"", ""}},
      {"a,", ',', {"a", ""}},
      {",a,,b", ',', {"", "a", "", "b"}},
      {"", ',', {}},
      {" ", ',', {""}},
      {"a\t\tb ", '\t', {"a", "", "b"}},
      {R"("a;b")", ';', {R"("a)", R"(b")"}},
  };
  for (const auto& c : cases) {
    Strings columns;
    SplitCSVLineWithDelimiterForStrings(c.line, c.delimiter, &columns);
    EXPECT_EQ(columns, c.columns) << c.line;
  }
}

TEST(SplitStructuredLine, KeepsBracketsTogether) {
  const struct {
    const char *line, *symbols;
    bool has_escapes;
    int mismatch;  // or -1
    Strings columns;
  } cases[] = {
      {"i1,{s1,s2},[5,{6,7}]", "{}[]", false, -1, {"i1", "{s1,s2}", "[5,{6,7}]"}},
      {"a,[b,{c],d}", "{}[]", false, 7, {"a", "[b,{c],d}"}},
      {"a,(b", "()", false, 4, {"a", "(b"}},
      {"a),b", "()", false, 1, {"a),b"}},
      {"a','b,c", "'", false, -1, {"a','b", "c"}},
      {R"(a\,b,c)", "", true, -1, {R"(a\,b)", "c"}},
      {R"(a\,b,c)", "", false, -1, {R"(a\)", "b", "c"}},
      {R"({a\}b},c\)", "{}", true, -1, {R"({a\}b})", R"(c\)"}},
      {"", "{}", false, -1, {""}},
  };
  for (const auto& c : cases) {
    std::vector<StringPiece> pieces;
    const bool matches = c.has_escapes
                             ? SplitStructuredLineWithEscapes(c.line, ',', c.symbols, &pieces)
                             : SplitStructuredLine(c.line, ',', c.symbols, &pieces);
    EXPECT_EQ(matches, c.mismatch < 0) << c.line;
    Strings texts;
    for (const StringPiece piece : pieces) texts.push_back(piece.ToString());
    EXPECT_EQ(texts, c.columns) << c.line;

    std::string line = c.line;
    std::vector<char*> columns;
    char* const mismatch =
        c.has_escapes ? SplitStructuredLineWithEscapes(line.data(), ',', c.symbols, &columns)
                      : SplitStructuredLine(line.data(), ',', c.symbols, &columns);
    EXPECT_EQ(mismatch == nullptr ? -1 : mismatch - line.data(), c.mismatch) << c.line;
    EXPECT_EQ(Strings(columns.begin(), columns.end()), c.columns) << c.line;
  }
}

}  // namespace
