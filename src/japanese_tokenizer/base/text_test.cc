#include <gtest/gtest.h>

#include "japanese_tokenizer/base/util.h"
#include "japanese_tokenizer/base/version.h"

namespace tovu {
namespace {

std::string Applied(void (*convert)(StringPiece, std::string*), const std::string& text) {
  std::string output;
  convert(text, &output);
  return output;
}

TEST(Util, TakesCharactersOffTexts) {
  char32 c;
  StringPiece rest;
  EXPECT_TRUE(Util::SplitLastChar32("aあ", &rest, &c));
  EXPECT_EQ(c, U'あ');
  EXPECT_EQ(rest, "a");
  for (const char* const text : {"", "\x80\x80", "a\xe3\x81", "あ\x80"}) {
    EXPECT_FALSE(Util::SplitLastChar32(text, &rest, &c)) << text;
  }
  std::u32string reversed;
  for (ConstChar32ReverseIterator it("\xff漢あa"); !it.Done(); it.Next()) reversed += it.Get();
  EXPECT_EQ(reversed, U"aあ漢");

  EXPECT_EQ(Util::CharsLen("aあ漢"), 3u);
  EXPECT_EQ(Util::SubStringPiece("aあ漢b", 1, 2), "あ漢");
  EXPECT_EQ(Util::SubStringPiece("aあ漢b", 2), "漢b");
  EXPECT_EQ(Util::SubStringPiece("aあ\xe6\xbc", 2), "\xe6\xbc");
  EXPECT_EQ(Util::SubStringPiece("aあ", 5), "");
  std::vector<std::string> characters;
  Util::SplitStringToUtf8Chars("aあ\xe6\xbc", &characters);
  EXPECT_EQ(characters, (std::vector<std::string>{"a", "あ", "\xe6\xbc"}));
}

TEST(Util, ChangesCase) {
  const struct {
    const char *text, *lower, *upper, *capitalized;
  } cases[] = {
      {"aBＣｄ@[", "abｃｄ@[", "ABＣＤ@[", "Abｃｄ@["},
      {"ｅF", "ｅf", "ＥF", "Ｅf"},
      {"A\377B", "a\377B", "A\377B", "A\377B"},
      {"", "", "", ""},
  };
  for (const auto& c : cases) {
    std::string lower = c.text, upper = c.text, capitalized = c.text;
    Util::LowerString(&lower);
    Util::UpperString(&upper);
    Util::CapitalizeString(&capitalized);
    EXPECT_EQ(lower, c.lower);
    EXPECT_EQ(upper, c.upper);
    EXPECT_EQ(capitalized, c.capitalized);
  }
  EXPECT_TRUE(Util::IsCapitalizedAscii("Abc"));
  EXPECT_FALSE(Util::IsCapitalizedAscii("AbC"));
  EXPECT_TRUE(Util::IsUpperOrCapitalizedAscii("ABC"));
  EXPECT_FALSE(Util::IsUpperOrCapitalizedAscii("abc"));
  EXPECT_FALSE(Util::IsLowerOrUpperAscii("Ab"));
}

TEST(Util, Escapes) {
  EXPECT_EQ(Applied(Util::EncodeURI, "a b~あ"), "a%20b%7E%E3%81%82");
  EXPECT_EQ(Applied(Util::DecodeURI, "a+b%41%4%zz%e3"), "a bA%4%zz\xe3");
  std::string url = "?";
  Util::AppendCGIParams({{"a", "1 2"}, {"b", "&"}}, &url);
  EXPECT_EQ(url, "?a=1%202&b=%26");
  EXPECT_EQ(Applied(Util::Escape, "a\xff"), "\\x61\\xFF");
  EXPECT_EQ(Applied(Util::EscapeUrl, "a\n"), "%61%0A");
  EXPECT_EQ(Applied(Util::EscapeHtml, "<a&'\">"), "&lt;a&amp;&#39;&quot;&gt;");
  EXPECT_EQ(Applied(Util::UnescapeHtml, "&lt;&amp;lt;&#39;"), "<&lt;'");
}

TEST(Util, ConvertsLettersAndWidths) {
  const struct {
    void (*convert)(StringPiece, std::string*);
    const char *text, *converted;
  } cases[] = {
      {Util::RomanjiToHiragana, "konnnichiha", "こんにちは"},
      {Util::RomanjiToHiragana, "kkanntt", "っかんっt"},
      {Util::RomanjiToHiragana, "www", "wっw"},
      {Util::RomanjiToHiragana, "zlz,", "→‥"},
      {Util::HiraganaToRomanji, "しんいち", "sin'iti"},
      {Util::HiraganaToRomanji, "がっこうきっき", "gakkoukikki"},
      {Util::HiraganaToRomanji, "っっき漢", "xtukki漢"},
      {Util::HiraganaToHalfwidthKatakana, "がぱう゛ー漢", "ｶﾞﾊﾟｳﾞｰ漢"},
      {Util::HiraganaToFullwidthRomanji, "か", "ｋａ"},
      {Util::HalfWidthToFullWidth, "aB 1-~\\\"ｶﾞﾊﾟﾜﾞｳﾞﾞ｡", "ａＢ　１−〜￥”ガパワ゛ヴ゛。"},
      {Util::FullWidthToHalfWidth, "ａＢ　１−〜￥”ガパワ゛ヴ゛。ヮ", "aB 1-~\\\"ｶﾞﾊﾟﾜﾞｳﾞﾞ｡ヮ"},
  };
  for (const auto& c : cases) EXPECT_EQ(Applied(c.convert, c.text), c.converted);
}

TEST(Util, KnowsScripts) {
  const struct {
    const char* text;
    Util::ScriptType type, type_without_symbols;
  } cases[] = {
      {"", Util::UNKNOWN_SCRIPT, Util::UNKNOWN_SCRIPT},
      {"ー", Util::UNKNOWN_SCRIPT, Util::UNKNOWN_SCRIPT},
      {"カー", Util::KATAKANA, Util::KATAKANA},
      {"らーめん", Util::HIRAGANA, Util::HIRAGANA},
      {"1.5", Util::NUMBER, Util::NUMBER},
      {"a1", Util::UNKNOWN_SCRIPT, Util::UNKNOWN_SCRIPT},
      {"！あ", Util::UNKNOWN_SCRIPT, Util::HIRAGANA},
      {"漢字々", Util::KANJI, Util::KANJI},
      {"漢ー", Util::UNKNOWN_SCRIPT, Util::UNKNOWN_SCRIPT},
      {"😀", Util::EMOJI, Util::EMOJI},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Util::GetScriptType(c.text), c.type) << c.text;
    EXPECT_EQ(Util::GetScriptTypeWithoutSymbols(c.text), c.type_without_symbols) << c.text;
  }
  EXPECT_TRUE(Util::IsScriptType("らーめん", Util::HIRAGANA));
  EXPECT_TRUE(Util::ContainsScriptType("a漢", Util::KANJI));
  EXPECT_FALSE(Util::ContainsScriptType("aあ", Util::KANJI));
  EXPECT_EQ(Util::GetFormType("aｶ"), Util::HALF_WIDTH);
  EXPECT_EQ(Util::GetFormType("カａ"), Util::FULL_WIDTH);
  EXPECT_EQ(Util::GetFormType("aカ"), Util::UNKNOWN_FORM);
  EXPECT_EQ(Util::GetFormType(""), Util::NO_FORM);
  EXPECT_TRUE(Util::IsKanaSymbolContained("aｰ"));
  EXPECT_FALSE(Util::IsHalfWidthKatakanaSymbol("ｰー"));
}

TEST(Util, KnowsCharacterSets) {
  int counts[7] = {};
  for (char32 c = 0; c <= 0x110000; ++c) ++counts[Util::GetCharacterSet(c)];
  EXPECT_EQ(counts[Util::ASCII], 128);
  EXPECT_EQ(counts[Util::JISX0201], 63);
  EXPECT_EQ(counts[Util::JISX0208], 6885);
  EXPECT_EQ(counts[Util::JISX0212], 6066);
  EXPECT_EQ(counts[Util::JISX0213], 1114 + 303);
  EXPECT_EQ(counts[Util::CP932], 38);
  EXPECT_EQ(Util::GetCharacterSet("aｱ"), Util::JISX0201);
  EXPECT_EQ(Util::GetCharacterSet("あ亜ｱ"), Util::JISX0208);
  EXPECT_EQ(Util::GetCharacterSet("丂"), Util::JISX0212);
  EXPECT_EQ(Util::GetCharacterSet("𠀋"), Util::JISX0213);
  EXPECT_EQ(Util::GetCharacterSet("한"), Util::UNICODE_ONLY);
}

TEST(Util, FindsBrackets) {
  std::string partner;
  EXPECT_TRUE(Util::IsOpenBracket("｢", &partner));
  EXPECT_EQ(partner, "｣");
  EXPECT_TRUE(Util::IsCloseBracket("）", &partner));
  EXPECT_EQ(partner, "（");
  for (const char* const text : {"", "<", ")", "（（"}) {
    EXPECT_FALSE(Util::IsOpenBracket(text, &partner)) << text;
  }
}

TEST(Version, ComparesNumbers) {
  EXPECT_TRUE(Version::CompareVersion("1.2.10", "1.10.0"));
  EXPECT_TRUE(Version::CompareVersion("1.2", "1.2.0"));
  EXPECT_FALSE(Version::CompareVersion("1.2.0", "1.2"));
  EXPECT_FALSE(Version::CompareVersion("1.2", "1.2"));
  EXPECT_FALSE(Version::CompareVersion("1.2", "Unknown"));
}

}  // namespace
}  // namespace tovu
