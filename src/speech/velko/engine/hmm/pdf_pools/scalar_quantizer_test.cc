#include "speech/velko/engine/hmm/pdf_pools/scalar_quantizer.h"

#include <gmock/gmock.h>

namespace speech::velko::hmm::scalar_quant {
namespace {

TEST(ScalarQuantizer, FindsCodewords) {
  const std::vector<float> eight = {0, 1, 2, 3, 4, 5, 6, 7};
  const struct {
    std::vector<float> values;
    size_t num_codewords;
    int max_iterations;
    std::vector<float> codewords;
  } cases[] = {
      {{0, 1, 2, 10, 11, 12}, 2, 100, {1, 11}},
      {{10, 0, 11, 1, 12, 2}, 2, 100, {11, 1}},
      {eight, 3, 100, {0.5f, 3, 6}},
      {eight, 3, 0, {0.5f, 2.5f, 5.5f}},
      // Enough for all values.
      {{5, 4, 5, 5, 4, 6}, 4, 100, {5, 4, 6, 0}},
      {{}, 2, 100, {0, 0}},
  };
  for (const auto& test : cases) {
    EXPECT_EQ(lloyd_max(test.values, test.num_codewords, test.max_iterations, 1e-6f),
              test.codewords);
  }
}

TEST(ScalarQuantizer, TakesTheFirstOfTheNearestCodewords) {
  EXPECT_EQ(lookup_code({5, 1, 3, 3}, 2), 1u);
  EXPECT_EQ(lookup_code({5, 1, 3, 3}, 9), 0u);
  EXPECT_EQ(lookup_code({5, 1, 3, 3}, 2.5f), 2u);
}

}  // namespace
}  // namespace speech::velko::hmm::scalar_quant
