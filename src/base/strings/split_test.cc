#include "base/strings/split.h"

#include <gmock/gmock.h>

namespace {

using std::string;
using strings::SkipEmpty;
using strings::Split;
using strings::delimiter::AnyOf;
using strings::delimiter::FixedLength;
using strings::delimiter::LimitImpl;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

using Strings = std::vector<string>;
using Pieces = std::vector<StringPiece>;

TEST(Split, Delimiters) {
  EXPECT_THAT(Strings(Split("a,,b", ",")), ElementsAre("a", "", "b"));
  EXPECT_THAT(Strings(Split(",a,", ',')), ElementsAre("", "a", ""));
  EXPECT_THAT(Strings(Split("a,b,c", ", ")), ElementsAre("a,b,c"));
  EXPECT_THAT(Strings(Split("aaa", "aa")), ElementsAre("", "a"));
  EXPECT_THAT(Strings(Split("a b,c;;d", AnyOf(" ,;"))), ElementsAre("a", "b", "c", "", "d"));
  EXPECT_THAT(Strings(Split("x\xffy", AnyOf("\xff\x80"))), ElementsAre("x", "y"));
  EXPECT_THAT(Strings(Split("abc", "")), ElementsAre("a", "b", "c"));
  EXPECT_THAT(Strings(Split("abc", AnyOf(""))), ElementsAre("a", "b", "c"));
  EXPECT_THAT(Strings(Split("abcde", FixedLength(2))), ElementsAre("ab", "cd", "e"));
  EXPECT_THAT(Strings(Split("abcd", FixedLength(2))), ElementsAre("ab", "cd"));
  EXPECT_EXIT(FixedLength(0), testing::ExitedWithCode(1), "Check failed: length>0 0>0");
}

TEST(Split, Limit) {
  const auto split = [](int limit) {
    return Strings(Split("a,b,c", LimitImpl(AnyOf(","), limit)));
  };
  EXPECT_THAT(split(0), ElementsAre("a,b,c"));
  EXPECT_THAT(split(1), ElementsAre("a", "b,c"));
  EXPECT_THAT(split(5), ElementsAre("a", "b", "c"));
}

TEST(Split, EmptyAndNullTexts) {
  EXPECT_THAT(Strings(Split("", ',')), ElementsAre(""));
  EXPECT_THAT(Strings(Split("", "")), ElementsAre(""));
  EXPECT_THAT(Strings(Split("", FixedLength(2))), ElementsAre(""));
  EXPECT_THAT(Strings(Split(string(), ',')), ElementsAre(""));
  EXPECT_THAT(Strings(Split("", ',', SkipEmpty())), IsEmpty());
  EXPECT_THAT(Strings(Split(",,", ',', SkipEmpty())), IsEmpty());
  EXPECT_THAT(Strings(Split(StringPiece(), ',')), IsEmpty());
}

TEST(Split, PiecesArePartsOfTheText) {
  const string text = "a,b";
  const Pieces pieces = Split(text, ',');
  ASSERT_EQ(pieces.size(), 2u);
  EXPECT_EQ(pieces[1].data(), text.data() + 2);
}

TEST(Split, KeepsTemporaryStrings) {
  string joined;
  for (const StringPiece piece : Split(string("a,b"), ',')) piece.AppendToString(&joined);
  EXPECT_EQ(joined, "ab");
  const auto splitter = Split(string(100, 'x'), ',');
  const auto copy = splitter;
  EXPECT_THAT(Strings(copy), ElementsAre(string(100, 'x')));
}

TEST(Split, Containers) {
  EXPECT_THAT(std::set<string>(Split("b,a,b", ',')), ElementsAre("a", "b"));
  using Map = std::unordered_map<string, string>;
  EXPECT_THAT(Map(Split("color,red,size", ',')),
              UnorderedElementsAre(Pair("color", "red"), Pair("size", "")));
  EXPECT_THAT(Map(Split("k,1,k,2", ',')), UnorderedElementsAre(Pair("k", "2")));
  EXPECT_THAT(Map(Split("k,1,k", ',')), UnorderedElementsAre(Pair("k", "1")));
}

TEST(SplitString, AddsToVectors) {
  Strings result = {"x"};
  SplitStringUsing(" a;b ", " ;", &result);
  EXPECT_THAT(result, ElementsAre("x", "a", "b"));
  result.clear();
  SplitStringAllowEmpty(" a ", " ", &result);
  EXPECT_THAT(result, ElementsAre("", "a", ""));
  result.clear();
  SplitStringUsing("ab", nullptr, &result);
  EXPECT_THAT(result, ElementsAre("a", "b"));

  Pieces pieces;
  SplitStringPieceToVector("x||y", "|", &pieces, true);
  SplitStringPieceToVector("x||y", "|", &pieces, false);
  EXPECT_THAT(pieces, ElementsAre("x", "y", "x", "", "y"));
}

TEST(SplitString, IntoAtMostNPieces) {
  const auto split = [](const char* text, int pieces) {
    Strings result;
    SplitStringIntoNPiecesAllowEmpty(text, ",", pieces, &result);
    return result;
  };
  EXPECT_THAT(split("a,b,c", 0), ElementsAre("a", "b", "c"));
  EXPECT_THAT(split("a,b,c", 2), ElementsAre("a", "b,c"));
  EXPECT_THAT(split("a,b,c", 1), ElementsAre("a,b,c"));
  EXPECT_THAT(split("a,b,c", -3), ElementsAre("a,b,c"));
  EXPECT_THAT(split(",,", 2), ElementsAre("", ","));
}

TEST(SplitString, AddsToSetsAndMaps) {
  std::set<string> set = {"c"};
  SplitStringToSetUsing("b a b", " ", &set);
  EXPECT_THAT(set, ElementsAre("a", "b", "c"));
  std::unordered_set<string> hash_set;
  SplitStringToHashsetUsing("b a b", " ", &hash_set);
  EXPECT_THAT(hash_set, UnorderedElementsAre("a", "b"));
  std::unordered_map<string, string> map = {{"a", "0"}, {"b", "0"}, {"c", "0"}};
  SplitStringToHashmapUsing("a 1 b", " ", &map);
  EXPECT_THAT(map, UnorderedElementsAre(Pair("a", "1"), Pair("b", ""), Pair("c", "0")));
}

TEST(SplitString, KeyAndValues) {
  const struct {
    const char *line, *key_delimiters, *value_delimiters;
    bool complete;
    string key;
    Strings values;
  } cases[] = {
      {"key = red,blue", " =", ",", true, "key", {"red", "blue"}},
      {"key", "=", ",", false, "", {}},
      {"key=", "=", ",", false, "key", {}},
      {"key=,", "=", ",", false, "key", {}},
      {"=v", "=", ",", true, "", {"v"}},
      {"k=a b ", "=", "", true, "k", {"a b "}},
  };
  for (const auto& c : cases) {
    string key = "old";
    Strings values = {"old"};
    EXPECT_EQ(SplitStringIntoKeyValues(c.line, c.key_delimiters, c.value_delimiters, &key, &values),
              c.complete);
    EXPECT_EQ(key, c.key) << c.line;
    EXPECT_EQ(values, c.values) << c.line;
  }
}

TEST(SplitString, KeyValuePairs) {
  std::vector<std::pair<string, string>> pairs;
  EXPECT_TRUE(SplitStringIntoKeyValuePairs("a=1;b=2", "=", ";", &pairs));
  EXPECT_THAT(pairs, ElementsAre(Pair("a", "1"), Pair("b", "2")));
  EXPECT_FALSE(SplitStringIntoKeyValuePairs("b;a=1", "=", ";", &pairs));
  EXPECT_THAT(pairs, ElementsAre(Pair("", ""), Pair("a", "1")));
  EXPECT_TRUE(SplitStringIntoKeyValuePairs("", "=", ";", &pairs));
  EXPECT_THAT(pairs, IsEmpty());
  EXPECT_FALSE(SplitStringIntoKeyValuePairs("", "=", "", &pairs));
  EXPECT_THAT(pairs, ElementsAre(Pair("", "")));
}

TEST(SplitString, InPlaceAndByCursor) {
  using testing::StrEq;
  std::vector<const char*> result;
  char text[] = "a,,b", same[] = "a,,b";
  SplitToVector(text, ",", &result, false);
  SplitToVector(same, ",", &result, true);
  SplitToVector(nullptr, ",", &result, false);
  EXPECT_THAT(result, ElementsAre(StrEq("a"), StrEq(""), StrEq("b"), StrEq("a"), StrEq("b")));

  const char* cursor = "ab;cd";
  EXPECT_EQ(SplitOneStringToken(&cursor, ",;"), "ab");
  EXPECT_STREQ(cursor, "cd");
  EXPECT_EQ(SplitOneStringToken(&cursor, ","), "cd");
  EXPECT_EQ(cursor, nullptr);
  EXPECT_EQ(SplitOneStringToken(&cursor, ","), "");
}

}  // namespace
