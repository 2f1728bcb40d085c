// ASCII character classes and case mapping, independent of the locale.
//
// Bytes from 0x80 up belong to no class and have no case, so UTF-8 text passes
// through unchanged.

#ifndef BASE_STRINGS_ASCII_H_
#define BASE_STRINGS_ASCII_H_

#include <array>
#include <cstdint>

namespace ascii_internal {

constexpr bool Between(int c, int first, int last) { return first <= c && c <= last; }

constexpr std::array<uint8_t, 256> PropertyBits() {
  std::array<uint8_t, 256> bits{};
  for (int c = 0; c < 128; ++c) {
    const bool digit = Between(c, '0', '9');
    const bool letter = Between(c, 'A', 'Z') || Between(c, 'a', 'z');
    const bool space = Between(c, '\t', '\r') || c == ' ';
    const bool control = c < 0x20 || c == 0x7f;
    const bool hex = digit || Between(c, 'A', 'F') || Between(c, 'a', 'f');
    bits[c] = (letter ? 0x01 : 0) | (letter || digit ? 0x04 : 0) | (space ? 0x08 : 0) |
              (!letter && !digit && !control && c != ' ' ? 0x10 : 0) |
              (c == '\t' || c == ' ' ? 0x20 : 0) | (control ? 0x40 : 0) | (hex ? 0x80 : 0);
  }
  return bits;
}

constexpr std::array<char, 256> CaseMap(char first, char last, int shift) {
  std::array<char, 256> map{};
  for (int c = 0; c < 256; ++c) {
    map[c] = static_cast<char>(Between(c, first, last) ? c + shift : c);
  }
  return map;
}

}  // namespace ascii_internal

// The classes of each byte: 0x01 letter, 0x04 letter or digit, 0x08 whitespace,
// 0x10 punctuation, 0x20 blank, 0x40 control, 0x80 hexadecimal digit.
inline constexpr std::array<uint8_t, 256> kAsciiPropertyBits = ascii_internal::PropertyBits();
inline constexpr std::array<char, 256> kAsciiToLower = ascii_internal::CaseMap('A', 'Z', 'a' - 'A');
inline constexpr std::array<char, 256> kAsciiToUpper = ascii_internal::CaseMap('a', 'z', 'A' - 'a');

constexpr bool ascii_isalpha(char c) { return kAsciiPropertyBits[static_cast<uint8_t>(c)] & 0x01; }
constexpr bool ascii_isalnum(char c) { return kAsciiPropertyBits[static_cast<uint8_t>(c)] & 0x04; }
constexpr bool ascii_isspace(char c) { return kAsciiPropertyBits[static_cast<uint8_t>(c)] & 0x08; }
constexpr bool ascii_ispunct(char c) { return kAsciiPropertyBits[static_cast<uint8_t>(c)] & 0x10; }
constexpr bool ascii_isxdigit(char c) { return kAsciiPropertyBits[static_cast<uint8_t>(c)] & 0x80; }
constexpr bool ascii_isdigit(char c) { return c >= '0' && c <= '9'; }
constexpr bool ascii_isupper(char c) { return c >= 'A' && c <= 'Z'; }
constexpr bool ascii_islower(char c) { return c >= 'a' && c <= 'z'; }
constexpr char ascii_tolower(char c) { return kAsciiToLower[static_cast<uint8_t>(c)]; }
constexpr char ascii_toupper(char c) { return kAsciiToUpper[static_cast<uint8_t>(c)]; }

#endif  // BASE_STRINGS_ASCII_H_
