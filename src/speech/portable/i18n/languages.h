// Languages, their names and codes.

#ifndef SPEECH_PORTABLE_I18N_LANGUAGES_H_
#define SPEECH_PORTABLE_I18N_LANGUAGES_H_

namespace i18n::languages {

// The enumerators are in languages.inc. The functions below take any value; those that
// name no language have the invalid name and code, and belong to no group.
enum Language : int {
#define NAMED_LANGUAGE(enumerator, name, iso_639_1, iso_639_2, other) enumerator,
#include "speech/portable/i18n/languages.inc"
  NUM_LANGUAGES
};

}  // namespace i18n::languages

// Scripts are known by their number only.
enum UnicodeScript : int {};

i18n::languages::Language default_language();  // ENGLISH
const char* default_language_name();           // "ENGLISH"
const char* default_language_code();           // "en"
const char* invalid_language_name();           // "invalid_language"
const char* invalid_language_code();           // " invalid_language_code", with the blank

const char* LanguageName(i18n::languages::Language language);
const char* LanguageEnumName(i18n::languages::Language language);

// The shortest code there is: "en", "chr" or "zh-TW".
const char* LanguageCode(i18n::languages::Language language);
// The same, but "zh-CN" for Chinese.
const char* LanguageCodeWithDialects(i18n::languages::Language language);
const char* LanguageCodeISO639_1(i18n::languages::Language language);
const char* LanguageCodeISO639_2(i18n::languages::Language language);

// Find a language by any of its names or codes, in either case and, for a code, with '-' or
// '_'. Otherwise the answer is false and UNKNOWN_LANGUAGE. The text may be null.
bool LanguageFromName(const char* name, i18n::languages::Language* language);
bool LanguageFromCode(const char* code, i18n::languages::Language* language);
bool LanguageFromCodeOrName(const char* text, i18n::languages::Language* language);
const char* LanguageNameFromCode(const char* code);

// Turns zh-tw into zh_TW. False, with an empty result, when `out_size` bytes are too few.
bool LanguageCodeToUnderscoreForm(const char* code, char* out, int out_size);

// Finds the language of one of the country codes cn, tw, kr, jp, it and ch.
bool AlwaysPutInExpectedRestrict(const char* restrict_code, i18n::languages::Language* language);

bool IsCJKLanguage(i18n::languages::Language language);
bool IsChineseLanguage(i18n::languages::Language language);
bool IsNorwegianLanguage(i18n::languages::Language language);
bool IsPortugueseLanguage(i18n::languages::Language language);
bool IsRomanianLanguage(i18n::languages::Language language);

// True for equal languages, and for two of the same of the four groups above.
bool IsSameLanguage(i18n::languages::Language a, i18n::languages::Language b);

// Is it written from right to left, always or in some places?
bool IsRightToLeftLanguage(i18n::languages::Language language);
bool IsMaybeRightToLeftLanguage(i18n::languages::Language language);

bool IsScriptRequiringLongerSnippets(UnicodeScript script);

#endif  // SPEECH_PORTABLE_I18N_LANGUAGES_H_
