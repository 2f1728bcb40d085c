#include "speech/velko/engine/dsp/core/dynamic_range_compression.h"

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

void AdaptiveDynamicRangeCompression::Initialize(float output_gain, float sample_rate) {
  static constexpr float kGains[] = {1, 2, 3, 4, 5};
  static constexpr float kKnees[] = {-8, -8, -8.5, -9, -10};
  constexpr float kTauAttack = 0.001f, kTauRelease = 0.015f;  // seconds

  *this = AdaptiveDynamicRangeCompression();
  sigmod::InterpolatorLinear<float> threshold_table;
  threshold_table.Initialize(kGains, kKnees, std::size(kGains));
  threshold_db_ = threshold_table.Interpolate(output_gain);
  threshold_ = threshold_db_ * 0.115129255f + 10.397177f;  // ln(10) / 20 and ln(32767)
  attack_coefficient_ = std::exp(-1.0f / (kTauAttack * sample_rate));
  release_coefficient_ = std::exp(-1.0f / (kTauRelease * sample_rate));
}

float AdaptiveDynamicRangeCompression::CompressNormalSpeed(float x) {
  Follow(std::log(std::max(kMinLogAbsValue, std::fabs(x))) - threshold_);
  return ClipToFixedPoint(std::exp(state_) * x);
}

float AdaptiveDynamicRangeCompression::CompressSlow(float x) {
  Follow(20.0f * std::log10(std::max(1e-6f, std::fabs(x) / 32767.0f)) - threshold_db_);
  return ClipToFixedPoint(std::pow(10.0f, state_ / 20.0f) * x);
}

RangeCompression RangeCompressionByName(const std::string& name) {
  if (name == "linear") return RangeCompression::kLinear;
  if (name == "adaptive") return RangeCompression::kAdaptive;
  if (name != "non") {
    LOG_ERROR(
        "dynamic range compression algorithm `%s` is not supported. no compression is used, just "
        "clipping",
        name.c_str());
  }
  return RangeCompression::kNone;
}

void DynamicRangeCompression::Initialize(RangeCompression type, float output_gain,
                                         float sample_rate) {
  static constexpr float kSignalRange[] = {-65534, -29490, -kBend, kBend, 29490, 65534};
  static constexpr float kSignalCompressedRange[] = {-32767, -26214, -kBend, kBend, 26214, 32767};
  type_ = type;
  linear_.Initialize(kSignalRange, kSignalCompressedRange, std::size(kSignalRange));
  adaptive_.Initialize(output_gain, sample_rate);
}

}  // namespace speech::velko
