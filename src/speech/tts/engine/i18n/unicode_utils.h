// Characters of UTF-8 text: decoding, encoding, classes and capitalisation.

#ifndef SPEECH_TTS_ENGINE_I18N_UNICODE_UTILS_H_
#define SPEECH_TTS_ENGINE_I18N_UNICODE_UTILS_H_

#include <string>
#include <vector>

namespace speech::tts {

// Text that isn't UTF-8 never stops these functions: a byte that begins no character
// counts as one, U+FFFD. Surrogates count as characters.
class UnicodeUtils {
 public:
  // Writes the 1 to 4 bytes of a character. False above U+10FFFF; U+FFFD below 0.
  static bool EncodeUtf8Char(wchar_t c, int* len, char* buf);

  // Reads the character at *offset and moves on behind it; always true. The text must end
  // with NUL, as a std::string does.
  static bool DecodeUtf8Char(const char* str, int* offset, wchar_t* c) {
    const auto first = static_cast<unsigned char>(str[*offset]);
    if (first < 0x80) {
      *c = first;
      ++*offset;
    } else {
      *offset += DecodeMultibyte(str + *offset, c);
    }
    return true;
  }

  // Calls visit(character, its first byte, number of bytes) for all characters.
  template <typename Visit>
  static void ForEachChar(const std::string& s, Visit visit) {
    const int size = static_cast<int>(s.size());
    for (int offset = 0; offset < size;) {
      const int start = offset;
      wchar_t c;
      DecodeUtf8Char(s.data(), &offset, &c);
      visit(c, s.data() + start, offset - start);
    }
  }

  // False, with an error logged and the text so far, at a code point above U+10FFFF.
  static bool UnicodeToUtf8(const std::vector<wchar_t>& chars, std::string* out);
  static std::vector<wchar_t> Utf8ToUnicode(const std::string& s);
  static std::vector<std::string> Utf8StringToVector(const std::string& s);
  static std::string ReverseUtf8(const std::string& s);

  static bool IsWideAlpha(wchar_t c);
  static bool IsWideDigit(wchar_t c);
  static bool IsWideWhitespace(wchar_t c);
  static bool IsWidePunct(wchar_t c);  // as the process's locale has it
  static bool IsWideUpper(wchar_t c);
  static bool IsWideLower(wchar_t c);
  // True for what can begin a capitalised word, and so for most upper-case letters.
  static bool IsWideTitle(wchar_t c);

  // Normalise through the Java host; see JniUtils. Composed Latin and Cyrillic text with its
  // punctuation, which is its own NFC form, needs no host.
  static bool Utf8NormalizeToNFC(const std::string& in, std::string* out);
  static bool Utf8NormalizeToNFKC(const std::string& in, std::string* out);

  // The letters' case as in base/strings/case.h, or -1 for text that isn't UTF-8.
  static int GetCapitalizationFromUTF8String(const std::string& s);

 private:
  // Returns the number of bytes.
  static int DecodeMultibyte(const char* str, wchar_t* c);
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_I18N_UNICODE_UTILS_H_
