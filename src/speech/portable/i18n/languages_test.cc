#include "speech/portable/i18n/languages.h"

#include <gtest/gtest.h>

#include <string>

using namespace i18n::languages;

namespace {

// Stored data names languages by number.
TEST(LanguagesTest, KeepTheirNumbers) {
  EXPECT_EQ(NUM_LANGUAGES, 183);
  EXPECT_EQ(UNKNOWN_LANGUAGE, 26);
  EXPECT_EQ(CHINESE_T, 69);
  EXPECT_EQ(WARAY_PHILIPPINES, 182);
}

TEST(LanguagesTest, HaveNamesAndCodes) {
  EXPECT_STREQ(LanguageName(JAPANESE), "Japanese");
  EXPECT_STREQ(LanguageEnumName(JAPANESE), "JAPANESE");
  EXPECT_STREQ(LanguageName(POLISH), "POLISH");
  EXPECT_STREQ(LanguageCode(POLISH), "pl");
  EXPECT_STREQ(LanguageCode(CHINESE_T), "zh-TW");
  EXPECT_STREQ(LanguageCode(CHEROKEE), "chr");
  EXPECT_STREQ(LanguageCodeISO639_2(SERBO_CROATIAN), " invalid_language_code");
  EXPECT_STREQ(LanguageCode(CHINESE), "zh");
  EXPECT_STREQ(LanguageCodeWithDialects(CHINESE), "zh-CN");
  for (const int invalid : {-1, 183}) {
    const auto language = static_cast<Language>(invalid);
    EXPECT_STREQ(LanguageName(language), "invalid_language");
    EXPECT_STREQ(LanguageEnumName(language), "NUM_LANGUAGES");
    EXPECT_STREQ(LanguageCode(language), " invalid_language_code");
    EXPECT_FALSE(IsSameLanguage(language, language));
  }
}

// Each name and code leads back to its language, so none stands for two.
TEST(LanguagesTest, AreFoundByEachNameAndCode) {
  Language found;
  for (int i = 0; i < NUM_LANGUAGES; ++i) {
    const auto language = static_cast<Language>(i);
    EXPECT_TRUE(LanguageFromName(LanguageName(language), &found));
    EXPECT_EQ(found, language);
    EXPECT_TRUE(LanguageFromName(LanguageEnumName(language), &found));
    EXPECT_EQ(found, language);
    for (const char* code :
         {LanguageCode(language), LanguageCodeISO639_1(language), LanguageCodeISO639_2(language)}) {
      if (code == std::string(invalid_language_code())) continue;
      EXPECT_TRUE(LanguageFromCode(code, &found));
      EXPECT_EQ(found, language) << code;
    }
  }
}

TEST(LanguagesTest, AreFoundByOtherSpellings) {
  const struct {
    const char* text;
    bool is_code, is_name;
    Language language;
  } cases[] = {
      {"zh_tw", true, false, CHINESE_T},
      {"ZH-TW", true, false, CHINESE_T},
      {"he", true, false, HEBREW},
      {"in", true, false, INDONESIAN},
      {"jv", true, false, JAVANESE},
      {"und", true, false, UNKNOWN_LANGUAGE},
      {"korean", false, true, KOREAN},
      {"ChineseT", false, true, CHINESE_T},
      {"hatian_creole", false, true, HAITIAN_CREOLE},
      {"CHINESE-T", false, false, UNKNOWN_LANGUAGE},
      {"qq", false, false, UNKNOWN_LANGUAGE},
      {"", false, false, UNKNOWN_LANGUAGE},
      {nullptr, false, false, UNKNOWN_LANGUAGE},
  };
  for (const auto& c : cases) {
    Language found = ENGLISH;
    EXPECT_EQ(LanguageFromCode(c.text, &found), c.is_code);
    EXPECT_EQ(found, c.is_code ? c.language : UNKNOWN_LANGUAGE);
    EXPECT_EQ(LanguageFromName(c.text, &found), c.is_name);
    EXPECT_EQ(LanguageFromCodeOrName(c.text, &found), c.is_code || c.is_name);
    EXPECT_EQ(found, c.language);
  }
  EXPECT_STREQ(LanguageNameFromCode("jpn"), "Japanese");
  EXPECT_STREQ(LanguageNameFromCode("qq"), "invalid_language");

  Language found;
  EXPECT_TRUE(AlwaysPutInExpectedRestrict("ch", &found));
  EXPECT_EQ(found, GERMAN);
  EXPECT_FALSE(AlwaysPutInExpectedRestrict("CN", &found));
  EXPECT_EQ(found, UNKNOWN_LANGUAGE);
}

TEST(LanguagesTest, WriteTheirCodesWithUnderscores) {
  char out[16];
  EXPECT_TRUE(LanguageCodeToUnderscoreForm("zh-tw", out, 6));
  EXPECT_STREQ(out, "zh_TW");
  EXPECT_FALSE(LanguageCodeToUnderscoreForm("zh-tw", out, 5));
  EXPECT_STREQ(out, "");
  EXPECT_TRUE(LanguageCodeToUnderscoreForm("sr-Latn", out, sizeof(out)));
  EXPECT_STREQ(out, "sr_LATN");
  EXPECT_FALSE(LanguageCodeToUnderscoreForm("en", out, 0));
}

TEST(LanguagesTest, BelongToGroups) {
  EXPECT_TRUE(IsSameLanguage(PORTUGUESE_B, PORTUGUESE_P));
  EXPECT_TRUE(IsSameLanguage(MOLDAVIAN, ROMANIAN));
  EXPECT_TRUE(IsSameLanguage(DANISH, DANISH));
  EXPECT_FALSE(IsSameLanguage(NORWEGIAN, DANISH));
  EXPECT_FALSE(IsSameLanguage(CHINESE, PORTUGUESE));
  EXPECT_TRUE(IsCJKLanguage(CHINESE_T) && IsCJKLanguage(KOREAN) && !IsCJKLanguage(THAI));
  EXPECT_TRUE(IsRightToLeftLanguage(HEBREW) && IsMaybeRightToLeftLanguage(HEBREW));
  EXPECT_TRUE(!IsRightToLeftLanguage(TATAR) && IsMaybeRightToLeftLanguage(TATAR));
  for (int script = 0; script < 30; ++script) {
    EXPECT_EQ(IsScriptRequiringLongerSnippets(static_cast<UnicodeScript>(script)),
              script >= 9 && script <= 17);
  }
}

}  // namespace
