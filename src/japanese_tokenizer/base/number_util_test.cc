#include "japanese_tokenizer/base/number_util.h"

#include <gtest/gtest.h>

#include "base/strings/strcat.h"

namespace tovu {
namespace {

TEST(NumberUtil, KnowsDigits) {
  for (const char* const text : {"0", "１２３", "12９"}) {
    EXPECT_TRUE(NumberUtil::IsArabicNumber(text)) << text;
  }
  for (const char* const text : {"", "一", "1a", "-1", "/", ":", "／", "："}) {
    EXPECT_FALSE(NumberUtil::IsArabicNumber(text)) << text;
  }
}

TEST(NumberUtil, ReadsNumbers) {
  const struct {
    const char *text, *kanji, *arabic;
  } cases[] = {
      {"二千十五", "二千十五", "2015"},
      {"１２万", "一二万", "120000"},
      {"1億2345万6789", "一億二三四五万六七八九", "123456789"},
      {"千万", "千万", "10000000"},
      {"百1", "百一", "101"},
      {"百12", "百一二", "112"},
      {"百万千", "百万千", "1001000"},
      {"三千廿", "三千廿", "3020"},
      {"一千零五", "一千零五", "1005"},
      {"005", "〇〇五", "005"},
      {"00", "〇〇", "00"},
      {"1844京6744兆0737億0955万1615", "一八四四京六七四四兆〇七三七億〇九五五万一六一五",
       "18446744073709551615"},
      {"18446744073709551615", "一八四四六七四四〇七三七〇九五五一六一五", "18446744073709551615"},
  };
  for (const auto& c : cases) {
    std::string kanji, arabic;
    EXPECT_TRUE(NumberUtil::NormalizeNumbers(c.text, false, &kanji, &arabic)) << c.text;
    EXPECT_EQ(kanji, c.kanji);
    EXPECT_EQ(arabic, c.arabic);
  }
  std::string kanji, arabic, suffix = "old";
  for (const char* const text :
       {"", "一万一億", "万億", "〇", "一百", "12345万", "千2345", "三十百", "二二百", "20二十",
        "一三一十億", "卅", "三個", "18446744073709551616", "1845京"}) {
    EXPECT_FALSE(NumberUtil::NormalizeNumbers(text, false, &kanji, &arabic)) << text;
  }
  EXPECT_TRUE(NumberUtil::NormalizeNumbersWithSuffix("005", true, &kanji, &arabic, &suffix));
  EXPECT_EQ(arabic, "5");
  EXPECT_EQ(suffix, "old");
  EXPECT_TRUE(NumberUtil::NormalizeNumbersWithSuffix("三個", true, &kanji, &arabic, &suffix));
  EXPECT_EQ(suffix, "個");
  NumberUtil::KanjiNumberToArabicNumber("二十三個", &arabic);
  EXPECT_EQ(arabic, "2103個");
}

TEST(NumberUtil, WritesNumbers) {
  using Write = bool (*)(StringPiece, std::vector<NumberUtil::NumberString>*);
  const struct {
    Write write;
    const char *number, *forms;
  } cases[] = {
      {NumberUtil::ArabicToSeparatedArabic, "1234567.89",
       "1:1,234,567.89 2:１，２３４，５６７．８９ "},
      {NumberUtil::ArabicToSeparatedArabic, "0123", ""},
      {NumberUtil::ArabicToSeparatedArabic, "1.2.3", ""},
      {NumberUtil::ArabicToWideArabic, "10", "10:一〇 0:１０ "},
      {NumberUtil::ArabicToKanji, "10", "5:十 6:壱拾 6:拾 "},
      {NumberUtil::ArabicToKanji, "20", "5:二十 6:弐拾 6:廿 "},
      {NumberUtil::ArabicToKanji, "1000", "5:千 6:壱阡 6:阡 "},
      {NumberUtil::ArabicToKanji, "20000", "3:2万 4:２万 5:二万 6:弐萬 "},
      {NumberUtil::ArabicToKanji, "100001010",
       "3:1億1010 4:１億１０１０ 5:一億千十 6:壱億壱阡壱拾 "},
      {NumberUtil::ArabicToKanji, "00", "6:零 "},
      {NumberUtil::ArabicToKanji, "100000000000000000000", ""},
      {NumberUtil::ArabicToOtherForms, "12", "7:Ⅻ 8:ⅻ 9:⑫ "},
      {NumberUtil::ArabicToOtherForms, "50", "9:㊿ "},
      {NumberUtil::ArabicToOtherForms, "0", ""},
      {NumberUtil::ArabicToOtherRadixes, "10", "11:0xa 12:012 13:0b1010 "},
      {NumberUtil::ArabicToOtherRadixes, "2", "13:0b10 "},
      {NumberUtil::ArabicToOtherRadixes, "1", ""},
  };
  for (const auto& c : cases) {
    std::vector<NumberUtil::NumberString> output;
    const bool has_forms = c.write(c.number, &output);
    EXPECT_EQ(has_forms, !output.empty());
    std::string forms;
    for (const auto& form : output) StrAppend(&forms, int{form.style}, ":", form.value, " ");
    EXPECT_EQ(forms, c.forms);
  }
}

}  // namespace
}  // namespace tovu
