#include "speech/lstm/layer_weights.h"

#include "speech/lstm/weight_matrix.h"
#include "speech/portable/compat/logging.h"

namespace portable_lstm {

bool FindWeights(const lstm::Parameters& parameters, const std::vector<WantedMatrix>& wanted) {
  for (const lstm::WeightMatrix& matrix : parameters.weight_matrix()) {
    for (const WantedMatrix& weights : wanted) {
      if (matrix.name() != weights.name) continue;
      SOFT_CHECK_MSG(nn::CompareColumns(matrix) == nn::Columns::kEqual, matrix.name());
      SOFT_CHECK_CMP_MSG(matrix.column_vector_size(), weights.columns, ==, matrix.name());
      SOFT_CHECK_CMP_MSG(matrix.column_vector(0).value_size(), weights.rows, ==, matrix.name());
      *weights.matrix = &matrix;
      break;
    }
  }
  for (const WantedMatrix& weights : wanted) {
    SOFT_CHECK_MSG(weights.need == kOptional || *weights.matrix != nullptr,
                   "The model lacks the matrix " << weights.name << ".");
  }
  return true;
}

Matrix CopyWeightMatrix(const lstm::WeightMatrix& stored) {
  const int columns = stored.column_vector_size(), rows = stored.column_vector(0).value_size();
  LOG(INFO) << "Copying matrix: " << stored.name();
  LOG(INFO) << "#columns: " << columns;
  LOG(INFO) << "#rows: " << rows;
  Matrix matrix(rows, columns);
  nn::CopyColumns(stored, matrix.column(0));
  return matrix;
}

Matrix CopyWeightVector(const lstm::WeightMatrix* stored, size_t size) {
  Matrix vector(size, 1);
  if (stored != nullptr) {
    LOG(INFO) << "Copying vector: " << stored->name();
    LOG(INFO) << "#rows: " << size;
    nn::CopyColumns(*stored, vector.column(0));
  }
  return vector;
}

}  // namespace portable_lstm
