#include "speech/lstm/weight_matrix.h"

#include <gtest/gtest.h>

#include <vector>

#include "speech/lstm/model.pb.h"
#include "speech/tts/engine/neural_network/lstm_portable/model.pb.h"

namespace nn {
namespace {

template <typename WeightMatrix>
class WeightMatrixTest : public testing::Test {};
using Packages = testing::Types<lstm::WeightMatrix, lstm_portable::WeightMatrix>;
TYPED_TEST_SUITE(WeightMatrixTest, Packages);

TYPED_TEST(WeightMatrixTest, ComparesAndCopiesColumns) {
  const struct {
    std::vector<std::vector<float>> columns;
    Columns shape;
    std::vector<float> copied;
  } cases[] = {
      {{}, Columns::kNone, {}},
      {{{1, 2}, {3, 4}, {5, 6}}, Columns::kEqual, {1, 2, 3, 4, 5, 6}},
      {{{1, 2}, {3, 4}, {5}}, Columns::kShort, {}},
      {{{1, 2}, {3, 4, 9}, {5}}, Columns::kShort, {}},
      {{{1, 2}, {3, 4, 9}, {5, 6}}, Columns::kLonger, {1, 2, 3, 4, 5, 6}},
      {{{}, {}}, Columns::kEqual, {}},
  };
  for (const auto& [columns, shape, copied] : cases) {
    TypeParam stored;
    for (const std::vector<float>& column : columns) {
      auto* values = stored.add_column_vector();
      for (const float value : column) values->add_value(value);
    }
    ASSERT_EQ(CompareColumns(stored), shape);
    if (shape < Columns::kEqual) continue;
    std::vector<float> matrix(copied.size());
    CopyColumns(stored, matrix.data());
    EXPECT_EQ(matrix, copied);
  }
}

}  // namespace
}  // namespace nn
