// Escaping in Util.

#include <iterator>

#include "base/strings/ascii.h"
#include "base/strings/numbers.h"
#include "base/strings/strcat.h"
#include "base/strings/util.h"
#include "japanese_tokenizer/base/util.h"

namespace tovu {
namespace {

void AppendHex(const char* mark, char byte, std::string* output) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  const auto value = static_cast<unsigned char>(byte);
  *output += mark;
  *output += {kDigits[value >> 4], kDigits[value & 15]};
}

constexpr std::pair<const char*, const char*> kHtmlEntities[] = {
    {"&", "&amp;"}, {"<", "&lt;"}, {">", "&gt;"}, {"\"", "&quot;"}, {"'", "&#39;"}};

}  // namespace

void Util::EncodeURI(StringPiece input, std::string* output) {
  output->clear();
  for (const char c : input) {
    if (ascii_isalnum(c)) {
      *output += c;
    } else {
      AppendHex("%", c, output);
    }
  }
}

void Util::DecodeURI(StringPiece input, std::string* output) {
  output->clear();
  for (size_t i = 0; i < input.size(); ++i) {
    const std::string hex = input.substr(i + 1, 2).ToString();
    if (input[i] == '%' && hex.size() == 2 && ascii_isxdigit(hex[0]) && ascii_isxdigit(hex[1])) {
      *output += static_cast<char>(ParseLeadingHex64Value(hex.c_str(), 0));
      i += 2;
    } else {
      *output += input[i] == '+' ? ' ' : input[i];
    }
  }
}

void Util::AppendCGIParams(const std::vector<std::pair<std::string, std::string>>& params,
                           std::string* base) {
  const char* separator = "";
  for (const auto& [key, value] : params) {
    std::string encoded;
    EncodeURI(value, &encoded);
    StrAppend(base, separator, key, "=", encoded);
    separator = "&";
  }
}

void Util::Escape(StringPiece input, std::string* output) {
  output->clear();
  for (const char c : input) AppendHex("\\x", c, output);
}

void Util::EscapeUrl(StringPiece input, std::string* output) {
  output->clear();
  for (const char c : input) AppendHex("%", c, output);
}

void Util::EscapeHtml(StringPiece text, std::string* output) {
  std::string escaped = text.ToString();
  for (const auto& [character, entity] : kHtmlEntities) {
    GlobalReplaceSubstring(character, entity, &escaped);
  }
  *output += escaped;
}

void Util::UnescapeHtml(StringPiece text, std::string* output) {
  std::string plain = text.ToString();
  // & comes last, so that "&amp;lt;" becomes "&lt;".
  for (size_t i = std::size(kHtmlEntities); i > 0; --i) {
    GlobalReplaceSubstring(kHtmlEntities[i - 1].second, kHtmlEntities[i - 1].first, &plain);
  }
  *output += plain;
}

void Util::EscapeCss(StringPiece text, std::string* output) {
  StringReplace(text, "<", "&lt;", true, output);
}

}  // namespace tovu
