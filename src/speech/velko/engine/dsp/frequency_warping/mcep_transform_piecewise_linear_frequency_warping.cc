#include "speech/velko/engine/dsp/frequency_warping/mcep_transform_piecewise_linear_frequency_warping.h"

#include <algorithm>
#include <cmath>

#include "speech/portable/compat/logging.h"
#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/dsp/core/allpass_warping.h"
#include "speech/velko/engine/dsp/core/basic.h"
#include "speech/velko/engine/dsp/core/interpolator_base.h"
#include "speech/velko/engine/dsp/core/mcep_converter.h"

namespace speech::velko {

bool McepTransformPiecewiseLinearFrequencyWarping::Initialize(int order, int number_bins,
                                                              float alpha) {
  order_ = order;
  alpha_ = alpha;
  bins_.resize(number_bins);
  for (int j = 0; j < number_bins; ++j) bins_[j] = (j + 0.5f) * kPi / number_bins;
  return LogSpectrumToMcep(bins_, order + 1, alpha, &spectrum_to_mcep_);
}

bool McepTransformPiecewiseLinearFrequencyWarping::ComputeTransformMatrix(
    const std::vector<float>& source, const std::vector<float>& target,
    Eigen::MatrixXf* transform) const {
  if (source.size() != target.size()) {
    LOG_ERROR("source frequencies size (%zu) != target frequencies size (%zu)", source.size(),
              target.size());
    return false;
  }
  std::vector<float> sources = source, targets = target;
  if (targets.empty() || targets.front() > 0.0f) {
    sources.insert(sources.begin(), 0.0f);
    targets.insert(targets.begin(), 0.0f);
  }
  if (targets.back() < kPi) {
    sources.push_back(kPi);
    targets.push_back(kPi);
  }
  SOFT_CHECK(sigmod::FixDuplicateXAxisEntries(&targets, &sources));
  sigmod::InterpolatorLinear<float> warp;
  SOFT_CHECK(warp.Initialize(targets, sources));

  std::vector<float> warped_bins;
  for (const float bin : bins_) warped_bins.push_back(warp.Interpolate(bin));
  *transform = spectrum_to_mcep_ * McepToLogSpectrum(warped_bins, order_ + 1, alpha_);
  return true;
}

bool McepTransformPiecewiseLinearFrequencyWarping::ComputeTransformMatrix(
    float factor, Eigen::MatrixXf* transform) const {
  SOFT_CHECK_CMP(factor, 0.25f, >);
  SOFT_CHECK_CMP(factor, 3.0f, <);
  return ComputeTransformMatrix({kPi / std::max(1.0f, factor)}, {kPi * std::min(1.0f, factor)},
                                transform);
}

bool McepTransformPiecewiseLinearFrequencyWarping::Transform(
    const std::vector<float>& source, const std::vector<float>& target, bool use_preemphasis,
    bool normalize_power, const std::vector<float>& mcep, std::vector<float>* warped_mcep) const {
  SOFT_CHECK_CMP(mcep.size(), static_cast<size_t>(order_ + 1), ==);
  Eigen::MatrixXf transform;
  if (!ComputeTransformMatrix(source, target, &transform)) return false;
  std::vector<float> tilt(mcep.size());
  if (use_preemphasis) {
    tilt = McepPreemphasis(alpha_, EstimateMcepPreemphasisFactor(alpha_, mcep), order_ + 1);
  }
  const Eigen::Map<const Eigen::VectorXf> input(mcep.data(), mcep.size());
  const Eigen::Map<const Eigen::VectorXf> kept(tilt.data(), tilt.size());
  const Eigen::VectorXf output = transform * (input - kept) + kept;
  warped_mcep->assign(output.begin(), output.end());
  if (normalize_power) {
    float ratio;
    SOFT_CHECK(McepPowerRatio(alpha_, mcep, *warped_mcep, &ratio));
    (*warped_mcep)[0] += 0.5f * std::log(ratio);
  }
  return true;
}

}  // namespace speech::velko
