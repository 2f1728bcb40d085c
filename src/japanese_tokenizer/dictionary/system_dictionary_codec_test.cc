#include "japanese_tokenizer/dictionary/system_dictionary_codec.h"

#include <gtest/gtest.h>

namespace tovu::dictionary {
namespace {

const SystemDictionaryCodec kCodec;
const InternalSystemDictionaryCodec kInternalCodec;

TEST(SystemDictionaryCodec, StoresText) {
  const struct {
    const char *value, *code, *internal_code;
  } cases[] = {
      {"ぁゔァー", "\x4b\x9e\x9f\xfa", "\x01\x54\x55\xb0"},
      {"一丁", "\xfd\x4e\x01\x01", "\xfd\x4e\xb1\x01"},
      {"aゕヽ", "\xfc\x61\xfe\x30\x95\xfe\x30\xfd", "\xfc\x61\xfe\x30\x95\xfe\x30\xfd"},
      {"𠀀𪘚", "\xff\xc2\xff\x02\xa6\x1a", "\xff\xc2\xff\x02\xa6\x1a"},
  };
  for (const auto& c : cases) {
    std::string code, internal_code, value, internal_value;
    kCodec.EncodeValue(c.value, &code);
    kInternalCodec.EncodeValue(c.value, &internal_code);
    EXPECT_EQ(code, c.code);
    EXPECT_EQ(internal_code, c.internal_code);
    kCodec.DecodeValue(code, &value);
    kInternalCodec.DecodeValue(internal_code, &internal_value);
    EXPECT_EQ(value, c.value);
    EXPECT_EQ(internal_value, c.value);
  }
  std::string code, key;
  kCodec.EncodeKey("あだちー・A漢", &code);
  EXPECT_EQ(code, "\x02\x40\x41\x77\x76ち漢");
  kCodec.DecodeKey(code, &key);
  EXPECT_EQ(key, "あだちー・A漢");
}

TEST(SystemDictionaryCodec, StoresTokens) {
  TokenInfo first, second, third;
  first.pos_kind = TokenInfo::kFrequentPos;
  first.frequent_pos_index = 9;
  first.cost = 300;
  first.is_cost_small = true;
  first.value.index = 0x123456;
  second.value.kind = StoredValue::kKeyInKatakana;
  second.lid = 0x123;
  second.rid = 0x456;
  second.cost = 0x1234;
  third.value.index = 0x010203;
  third.pos_kind = TokenInfo::kSamePosAsPrevious;
  third.attributes = 1;
  std::string bytes;
  kCodec.EncodeTokens({first, second, third}, &bytes);
  EXPECT_EQ(bytes, std::string("\x52\x09\x81\x56\x34"
                               "\x06\x23\x61\x45\x12\x34"
                               "\x9c\x00\x00\x03\x02\x01",
                               17));
  kInternalCodec.EncodeTokens({first, second, third}, &bytes);
  EXPECT_EQ(bytes.substr(0, 11), "\x52\x81\x09\x56\x34\x06\x12\x34\x23\x61\x45");
  std::vector<TokenInfo> tokens;
  kInternalCodec.DecodeTokens(bytes.data(), &tokens);
  ASSERT_EQ(tokens.size(), 3u);
  EXPECT_EQ(tokens[0].cost, 256);
  EXPECT_EQ(tokens[0].value.index, 0x123456);
  EXPECT_EQ(tokens[1].value.kind, StoredValue::kKeyInKatakana);
  EXPECT_EQ(tokens[1].rid, 0x456);
  EXPECT_EQ(tokens[2].value.index, 0x010203);
  EXPECT_EQ(tokens[2].attributes, 1);
}

// Such a list could not be told from the end of all lists.
TEST(SystemDictionaryCodecDeathTest, RefusesTheTerminationFlag) {
  TokenInfo token;
  token.pos_kind = TokenInfo::kFrequentPos;
  token.frequent_pos_index = 0;
  token.value.index = 0x3f0000;
  std::string bytes;
  EXPECT_DEATH(kCodec.EncodeTokens({token}, &bytes), "");
}

}  // namespace
}  // namespace tovu::dictionary
