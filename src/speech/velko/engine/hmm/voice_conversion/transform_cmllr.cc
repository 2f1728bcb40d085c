#include "speech/velko/engine/hmm/voice_conversion/transform_cmllr.h"

#include <Eigen/Eigenvalues>
#include <cmath>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/hmm/voice_conversion/pdf_columns.h"

namespace speech::velko::hmm {
namespace {

size_t GetSize(const LinearTransformProto::SquareMatrixProto& block) {
  return static_cast<size_t>(std::sqrt(block.vals_size()));
}

// The inverse of the diagonal of the inverse matrix. Directions in which the numbers hardly vary
// are left out.
Eigen::VectorXf GetConditionalVariances(const Eigen::MatrixXd& covariance) {
  const Eigen::SelfAdjointEigenSolver<Eigen::MatrixXd> solver(covariance);
  const Eigen::VectorXd& variances = solver.eigenvalues();  // ascending
  const double least = variances[variances.size() - 1] * 1e-8;
  const Eigen::VectorXd precisions =
      (variances.array() > least).select(variances.cwiseInverse(), 0.0);
  const Eigen::VectorXd diagonal = solver.eigenvectors().cwiseAbs2() * precisions;
  return diagonal.cwiseInverse().cwiseMax(1e-30).cwiseMin(1e30).cast<float>();
}

}  // namespace

bool ApplyTransformCmllr(const LinearTransformProto& transform, bool accurate_cov_diag,
                         std::vector<OneDimPdf>* pdf) {
  if (static_cast<size_t>(transform.bias_size()) != pdf->size()) {
    LOG_ERROR("Wrong bias size (xform bias dim: %d, vec dim: %zu)!", transform.bias_size(),
              pdf->size());
    return false;
  }
  size_t sum = 0;
  for (const auto& block : transform.blocks()) sum += GetSize(block);
  if (sum > pdf->size()) {
    LOG_ERROR("Wrong dimensions when applying transformation");
    return false;
  }

  OneDimPdf* part = pdf->data();
  const float* bias = transform.bias().data();
  for (const auto& block : transform.blocks()) {
    const size_t size = GetSize(block);
    if (size == 0) continue;
    using RowMajor = Eigen::Matrix<float, Eigen::Dynamic, Eigen::Dynamic, Eigen::RowMajor>;
    const Eigen::Map<const RowMajor> matrix(block.vals().data(), size, size);
    const Eigen::Map<const Eigen::VectorXf> center(bias, size);
    PdfColumn means = Means(part, size), variances = Variances(part, size);
    means = matrix * (means - center);
    if (accurate_cov_diag) {
      const Eigen::MatrixXd wide = matrix.cast<double>();
      variances =
          GetConditionalVariances(wide * variances.cast<double>().asDiagonal() * wide.transpose());
    } else {
      variances = matrix.cwiseAbs2() * variances;
    }
    part += size;
    bias += size;
  }
  return true;
}

}  // namespace speech::velko::hmm
