#include "speech/velko/engine/common/core/fixed_point_coder.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::velko {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

std::vector<float> Decoded(const FixedPointCoderArray& array) {
  std::vector<float> values;
  EXPECT_TRUE(array.Decode(&values));
  return values;
}

TEST(FixedPointCoder, TakesTheNarrowestFormatThatIsExactEnough) {
  const struct {
    std::vector<double> values;
    double epsilon;
    int m, n;
    std::vector<int> codes;
  } cases[] = {
      {{0.1, 0.2, -0.3}, 1e-2, 1, 6, {6, 13, -19}},
      {{0.1, 0.2, -0.3}, 1e-4, 1, 14, {1638, 3277, -4915}},
      {{0.1, 0.2, -0.3}, 1e-7, 1, 30, {107374182, 214748365, -322122547}},
      {{16.0, -3.5}, 0.1, 4, 3, {127, -28}},           // 16 itself is beyond the largest code
      {{16.5, 0.25}, 1, 5, 10, {16896, 256}},          // 2 fraction bits would be too few
      {{0.3125, -0.3125, 9}, 0.1, 4, 3, {3, -3, 72}},  // halves are rounded away from zero
      {{0.0, 0.0}, 0.1, 1, 6, {0, 0}},
  };
  for (const auto& c : cases) {
    FixedPointCoderArray array;
    double rmse;
    ASSERT_TRUE(array.Compile(c.values, c.epsilon, &rmse));
    EXPECT_LT(rmse, c.epsilon);
    const std::string record = SavedRecord(array);
    const int size = static_cast<int>(c.values.size());
    EXPECT_EQ(record.substr(0, 12), Bytes<int32_t>({c.m, c.n, size}));
    std::vector<float> values;
    for (const int code : c.codes) values.push_back(std::ldexp(code, -c.n));
    EXPECT_EQ(Decoded(array), values);

    MemoryFile file(record.data(), record.size());
    FixedPointCoderArray loaded;
    ASSERT_TRUE(loaded.Load(&file));
    EXPECT_EQ(Decoded(loaded), values);
    float value;
    EXPECT_TRUE(loaded.Decode(size - 1, &value));
    EXPECT_EQ(value, values.back());
    EXPECT_FALSE(loaded.Decode(size, &value));
    EXPECT_FALSE(loaded.Decode(-1, &value));
  }
}

TEST(FixedPointCoder, WritesTheKnownRecord) {
  FixedPointCoderArray array;
  double rmse;
  ASSERT_TRUE(array.Compile({0.1, 0.2, -0.3}, 1e-4, &rmse));
  EXPECT_EQ(SavedRecord(array), Bytes<uint32_t>({1, 14, 3, 16, 0, 0, 0, 1, 0xcd0c6606, 0xcdec}));
}

TEST(FixedPointCoder, RefusesWhatItCannotCode) {
  FixedPointCoderArray array;
  double rmse = 7;
  const std::vector<double> lists[] = {
      {}, {1e9, 0.5}, {1.0, std::nan("")}, {std::numeric_limits<double>::infinity()}};
  for (const auto& values : lists) {
    CapturedLog log;
    EXPECT_FALSE(array.Compile(values, 1e-4, &rmse));
    EXPECT_THAT(log.text(),
                HasSubstr(values.empty() ? "Nothing to encode!"
                                         : "Neither encoding can satisfy epsilon of 0.0001"));
    EXPECT_THAT(Decoded(array), IsEmpty());
  }
  EXPECT_EQ(rmse, 7);
}

TEST(FixedPointCoder, DamagedRecords) {
  // m, n, count, header, number of words, word
  const std::string records[] = {
      Bytes<int32_t>({-1, 8, 1, 8, 0, 0, 0, 1, 5, 0}),  // no format
      Bytes<int32_t>({8, -1, 1, 8, 0, 0, 0, 1, 5, 0}),
      Bytes<int32_t>({1 << 30, 1 << 30, 1, 8, 0, 0, 0, 1, 5, 0}),
      Bytes<int32_t>({1, 6, 9, 8, 0, 0, 0, 1, 5, 0}),  // more values than the word has
      Bytes<int32_t>({1, 6, -1, 8, 0, 0, 0, 1, 5, 0}),
      Bytes<int32_t>({1, 6, 1, 8, 0, 0, 0, 2, 5, 0}),  // cut
  };
  for (const std::string& record : records) {
    MemoryFile file(record.data(), record.size());
    FixedPointCoderArray array;
    EXPECT_FALSE(array.Load(&file));
    EXPECT_EQ(array.size(), 0);
  }
  const std::string seven_bits = Bytes<int32_t>({3, 3, 1, 8, 0, 0, 0, 1, 5, 0});
  MemoryFile file(seven_bits.data(), seven_bits.size());
  FixedPointCoderArray array;
  ASSERT_TRUE(array.Load(&file));
  CapturedLog log;
  std::vector<float> values;
  EXPECT_FALSE(array.Decode(&values));
  EXPECT_THAT(log.text(), HasSubstr("Corrupt encoding size: 7"));
}

}  // namespace
}  // namespace speech::velko
