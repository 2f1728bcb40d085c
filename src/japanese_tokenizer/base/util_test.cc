#include "japanese_tokenizer/base/util.h"

#include <gtest/gtest.h>

namespace tovu {
namespace {

TEST(Util, EncodesWhatItDecodes) {
  for (const char32 c : {0x1u, 0x7fu, 0x80u, 0x7ffu, 0x800u, 0xd800u, 0xffffu, 0x10000u, 0x1f600u,
                         0x1fffffu, 0x200000u, 0x3ffffffu, 0x4000000u, 0x7fffffffu}) {
    std::string text = "a";
    Util::UCS4ToUTF8(c, &text);
    size_t length = 0;
    EXPECT_EQ(Util::UTF8ToUCS4(text.data(), text.data() + text.size(), &length), c);
    EXPECT_EQ(length, text.size());
  }
  std::string text;
  Util::UCS4ToUTF8Append(0x1f600, &text);
  Util::UCS4ToUTF8Append(0, &text);
  EXPECT_EQ(text, "\xf0\x9f\x98\x80");
}

TEST(Util, StopsWhereTextIsNotUTF8) {
  for (const std::string text : {"", "\xe3\x81", "\xc0\x80", "\xe0\x9f\xbf", "\x80", "\xff",
                                 "\xfe\x80\x80\x80\x80\x80\x80", "\xe3\x81z"}) {
    size_t length = 7;
    EXPECT_EQ(Util::UTF8ToUCS4(text.data(), text.data() + text.size(), &length), 0u);
    EXPECT_EQ(length, 0u) << testing::PrintToString(text);
  }
  std::u32string characters;
  for (ConstChar32Iterator it(StringPiece("a\0あ\377b", 7)); !it.Done(); it.Next()) {
    characters += it.Get();
  }
  EXPECT_EQ(characters, std::u32string(U"a\0あ", 3));
}

TEST(Util, SplitsLinesIntoFields) {
  const struct {
    StringPiece line;
    std::vector<std::string> fields;
  } cases[] = {
      {"", {}},
      {",", {"", ""}},
      {"a, \"b\"\"c\" ,d,", {"a", "b\"c", "d", ""}},
      {"名詞,\t数 ,*", {"名詞", "数 ", "*"}},
      {"\"a,b\",", {"a,b"}},
      {"\"a,b", {"a,b"}},
      {"a, ", {"a", ""}},
      {StringPiece("a\0b,c", 5), {"a", "c"}},
  };
  for (const auto& c : cases) {
    std::vector<std::string> fields = {"old"};
    Util::SplitCSV(c.line, &fields);
    EXPECT_EQ(fields, c.fields) << c.line;
  }
}

TEST(Util, StripsWhiteSpaces) {
  std::string text = "old";
  Util::StripWhiteSpaces(" \t東 京\r\n", &text);
  EXPECT_EQ(text, "東 京");
  Util::StripWhiteSpaces("  ", &text);
  EXPECT_EQ(text, "");
}

TEST(Util, ConvertsKana) {
  std::string text;
  Util::HiraganaToKatakana("ぁんゔう゛ーゕ漢a", &text);
  EXPECT_EQ(text, "ァンヴヴーゕ漢a");
  Util::KatakanaToHiragana("ァンヴウ゛ーヵ漢a\xe3\x82", &text);
  EXPECT_EQ(text, "ぁんゔう゛ーヵ漢a\xe3\x82");
}

}  // namespace
}  // namespace tovu
