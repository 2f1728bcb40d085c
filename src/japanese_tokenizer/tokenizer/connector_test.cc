#include "japanese_tokenizer/tokenizer/connector.h"

#include <gtest/gtest.h>

#include <random>

#include "base/testing/captured_log.h"
#include "japanese_tokenizer/tokenizer/testing/data_blob.h"

namespace tovu {
namespace {

TEST(Connector, ReadsStoredBytes) {
  const unsigned char image[] = {
      0xab, 0xcd, 10, 0, 3, 0, 3, 0, 100, 0, 7, 0, 50,  0,   0, 0,  // header, defaults
      4,    0,    4,  0, 1, 0, 0, 0, 4,   0, 0, 0, 12,  0,   0, 0,  //
      0,    0,    0,  0, 0, 0, 0, 0,                                //
      4,    0,    4,  0, 1, 0, 0, 0, 5,   0, 0, 0, 255, 254, 0, 0,
  };
  const int costs[3][3] = {{100, 100, 120}, {7, 7, 7}, {300000, 50, 2540}};
  Connector connector;
  ASSERT_TRUE(connector.Init({reinterpret_cast<const char*>(image), sizeof(image)}));
  EXPECT_EQ(connector.num_pos(), 3u);
  EXPECT_EQ(connector.GetResolution(), 10);
  for (int rid = 0; rid < 3; ++rid) {
    for (int lid = 0; lid < 3; ++lid) {
      EXPECT_EQ(connector.GetTransitionCost(rid, lid), costs[rid][lid]) << rid << " " << lid;
    }
  }
}

TEST(Connector, FindsCostsOfLargeMatrices) {
  constexpr int kSize = 301;  // with more than one word of groups
  for (const int resolution : {1, 64}) {
    std::mt19937 random(1);
    std::vector<int> defaults;
    std::vector<std::vector<int>> costs;
    for (int row = 0; row < kSize; ++row) {
      defaults.push_back(random() % 0x10000);
      costs.emplace_back(kSize, defaults.back());
      for (int n = random() % 400; n > 0; --n) {
        costs.back()[random() % kSize] = random() % 250 * resolution;
      }
    }
    const std::string image = tokenizer::ConnectionImage(resolution, defaults, costs);
    Connector connector;
    ASSERT_TRUE(connector.Init(image));
    for (int row = 0; row < kSize; ++row) {
      for (int column = 0; column < kSize; ++column) {
        ASSERT_EQ(connector.GetTransitionCost(row, column), costs[row][column]);
      }
    }
  }
}

TEST(Connector, RefusesDamagedMatrices) {
  const std::string image =
      tokenizer::ConnectionImage(10, {1, 2, 3}, {{1, 10, 20}, {2, 2, 2}, {10, 20, 30}});
  const CapturedLog log;
  for (size_t size = 0; size < image.size(); ++size) {
    EXPECT_FALSE(Connector().Init(image.substr(0, size))) << size;
  }
  for (size_t i = 0; i < image.size(); ++i) {
    for (const char change : {'\x01', '\x04', '\xff'}) {
      std::string damaged = image;
      damaged[i] ^= change;
      Connector connector;
      if (!connector.Init(damaged)) continue;
      for (int pair = 0; pair < 9; ++pair) connector.GetTransitionCost(pair / 3, pair % 3);
    }
  }
}

}  // namespace
}  // namespace tovu
