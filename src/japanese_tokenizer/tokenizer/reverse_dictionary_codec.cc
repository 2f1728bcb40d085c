// A token consists of a byte of flags, the cost, the part of speech and the value's index.

#include "japanese_tokenizer/tokenizer/reverse_dictionary_codec.h"

#include "japanese_tokenizer/dictionary/character_codes.h"
#include "japanese_tokenizer/dictionary/token_fields.h"
#include "speech/portable/compat/logging.h"

namespace tovu::tokenizer {
namespace {

using dictionary::PosForm;
using dictionary::TokenInfo;

enum : uint8_t {
  kLastToken = 0x80,
  kShortIndex = 0x40,  // of 2 bytes instead of 3
  kPosForm = 0x30,
  kNoAccent = 0x08,
  kAccent = 0x07,
};
constexpr int kPosFormShift = 4;

constexpr dictionary::CompactCode kKeyCode = {0x01, 0x55, 0xb1};

void SwapKana(StringPiece text, std::string* output) {
  dictionary::SwapCharacters({{0x3041, 0x305f, 0x3040},
                              {0x3060, 0x306f, 0x3020},
                              {0x3070, 0x308f, 0x3010},
                              {0x3090, 0x309e, 0x3040},
                              {0x30fb, 0x30fc, 0x30d8},
                              {0xff5e, 0xff5e, 0xff39}},
                             text, output);
}

}  // namespace

void ReverseDictionaryCodec::EncodeKey(StringPiece key, std::string* output) const {
  kKeyCode.Encode(key, output);
}

void ReverseDictionaryCodec::DecodeKey(StringPiece code, std::string* output) const {
  kKeyCode.Decode(code, output);
}

void ReverseDictionaryCodec::EncodeValue(StringPiece value, std::string* output) const {
  SwapKana(value, output);
}

void ReverseDictionaryCodec::DecodeValue(StringPiece code, std::string* output) const {
  SwapKana(code, output);
}

void ReverseDictionaryCodec::EncodeToken(const TokenInfo& token, bool is_last,
                                         std::string* output) const {
  const int accent = token.value.accent, index = token.value.index;
  CHECK(token.value.kind == dictionary::StoredValue::kIndexed && index >= 0 && index < 1 << 24);
  CHECK_LE(accent, kAccent);
  const bool has_short_index = index < 1 << 16;
  output->push_back(static_cast<char>(
      (is_last ? kLastToken : 0) | (has_short_index ? kShortIndex : 0) |
      dictionary::PosFormOf(token) << kPosFormShift | (accent < 0 ? kNoAccent : accent)));
  dictionary::AppendCost(token, output);
  dictionary::AppendPos(token, output);
  dictionary::AppendNumber(index, has_short_index ? 2 : 3, output);
}

bool ReverseDictionaryCodec::DecodeToken(const char* bytes, TokenInfo* token,
                                         int* read_bytes) const {
  const char* p = bytes;
  const uint32_t flags = dictionary::ReadNumber(&p, 1);
  if ((flags & kNoAccent) == 0) token->value.accent = flags & kAccent;
  dictionary::ReadCost(&p, token);
  dictionary::ReadPos(static_cast<PosForm>((flags & kPosForm) >> kPosFormShift), &p, token);
  token->value.index = dictionary::ReadNumber(&p, (flags & kShortIndex) != 0 ? 2 : 3);
  *read_bytes = static_cast<int>(p - bytes);
  return (flags & kLastToken) == 0;
}

StringPiece RemovePronunciationType(StringPiece reading) {
  return reading.substr(0, reading.rfind('_'));
}

}  // namespace tovu::tokenizer
