// Byte-level helpers for UTF-8 text.

#ifndef SPEECH_PORTABLE_I18N_UTF8_UTILS_H_
#define SPEECH_PORTABLE_I18N_UTF8_UTILS_H_

#include <string>
#include <vector>

namespace speech {

class Utf8Utils {
 public:
  // True for well-formed UTF-8.
  static bool IsStructurallyValid(const char* text, int len);

  // True when every byte is below 0x80.
  static bool IsASCII7BIT(const char* text, int text_len);

  // True for the bytes that continue a character.
  static constexpr bool IsTrailByte(char c) { return (c & 0xc0) == 0x80; }

  // The start of the character that ends at `end`, but nothing before `start`.
  static const char* BackUpOneUTF8Character(const char* start, const char* end);

  // One string per character. Trail bytes stay with what stands before them, whether
  // they belong there or not.
  static void SplitIntoCharacters(const std::string& s, std::vector<std::string>* out);

  // Lower-cases text of the Latin-1 characters. At any other character, and at control
  // characters other than tab and line and page ends, stops with false and the text so far.
  static bool Latin1ToLower(std::string* s);
};

}  // namespace speech

#endif  // SPEECH_PORTABLE_I18N_UTF8_UTILS_H_
