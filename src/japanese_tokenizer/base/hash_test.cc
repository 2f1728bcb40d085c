#include "japanese_tokenizer/base/hash.h"

#include <gtest/gtest.h>

namespace tovu {
namespace {

TEST(Hash, HasTheValuesOfStoredNames) {
  EXPECT_EQ(Hash::Fingerprint32WithSeed("", 0), 0xbd49d10du);
  EXPECT_EQ(Hash::FingerprintWithSeed("key", 0x12345678), 0xd7723803d9b2c138u);
  EXPECT_EQ(Hash::FingerprintWithSeed("freq_pos", 0x12345678), 0xe0f623c6dcc85c60u);
}

}  // namespace
}  // namespace tovu
