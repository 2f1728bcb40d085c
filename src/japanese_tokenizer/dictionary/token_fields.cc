#include "japanese_tokenizer/dictionary/token_fields.h"

#include "speech/portable/compat/logging.h"

namespace tovu::dictionary {

void AppendNumber(uint32_t number, int num_bytes, std::string* output) {
  for (; num_bytes > 0; --num_bytes, number >>= 8) output->push_back(static_cast<char>(number));
}

uint32_t ReadNumber(const char** bytes, int num_bytes) {
  uint32_t number = 0;
  for (int i = 0; i < num_bytes; ++i) {
    number |= uint32_t{static_cast<uint8_t>(*(*bytes)++)} << 8 * i;
  }
  return number;
}

void AppendCost(const TokenInfo& token, std::string* output) {
  CHECK(token.cost >= 0 && token.cost < 0x8000) << token.cost;
  const int high = token.cost >> 8;
  AppendNumber(token.is_cost_small ? 0x80 | high : high, 1, output);
  if (!token.is_cost_small) AppendNumber(token.cost, 1, output);
}

void ReadCost(const char** bytes, TokenInfo* token) {
  const uint32_t high = ReadNumber(bytes, 1);
  token->is_cost_small = (high & 0x80) != 0;
  token->cost = (high & 0x7f) << 8;
  if (!token->is_cost_small) token->cost += ReadNumber(bytes, 1);
}

PosForm PosFormOf(const TokenInfo& token) {
  switch (token.pos_kind) {
    case TokenInfo::kFrequentPos:
      return kTableIndex;
    case TokenInfo::kSamePosAsPrevious:
      return kNothing;
    default:
      return token.lid == token.rid ? kOneId : kTwoIds;
  }
}

void AppendPos(const TokenInfo& token, std::string* output) {
  switch (PosFormOf(token)) {
    case kTableIndex:
      CHECK(token.frequent_pos_index >= 0 && token.frequent_pos_index < 0x100);
      return AppendNumber(token.frequent_pos_index, 1, output);
    case kTwoIds:
      CHECK(token.lid < 0x1000 && token.rid < 0x1000);
      return AppendNumber(token.lid | token.rid << 12, 3, output);
    case kOneId:
      CHECK_LT(token.lid, 0x1000);
      return AppendNumber(token.lid, 2, output);
    case kNothing:
      return;
  }
}

void ReadPos(PosForm form, const char** bytes, TokenInfo* token) {
  switch (form) {
    case kTableIndex:
      token->pos_kind = TokenInfo::kFrequentPos;
      token->frequent_pos_index = ReadNumber(bytes, 1);
      return;
    case kTwoIds: {
      const uint32_t ids = ReadNumber(bytes, 3);
      token->lid = ids & 0xfff;
      token->rid = ids >> 12;
      return;
    }
    case kOneId:
      token->lid = token->rid = ReadNumber(bytes, 2);
      return;
    case kNothing:
      token->pos_kind = TokenInfo::kSamePosAsPrevious;
      return;
  }
}

}  // namespace tovu::dictionary
