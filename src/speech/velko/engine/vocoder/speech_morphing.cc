#include "speech/velko/engine/vocoder/speech_morphing.h"

#include "speech/portable/compat/logging.h"
#include "speech/velko/engine/dsp/core/basic.h"
#include "speech/velko/engine/voice_conversion/frequency_warp_and_weight.h"

namespace speech::velko {
SpeechMorphing::SpeechMorphing()
    : source_{0.0f, kPi}, target_(source_), mel_source_(source_), mel_target_(source_) {
  map_.Initialize(target_, source_);
  mel_map_.Initialize(mel_target_, mel_source_);
}

bool SpeechMorphing::Initialize(const MelFrequencyWarper& mel_warper,
                                const FrequencyWarpAndWeightTransforms& transforms) {
  SOFT_CHECK(transforms.has_global());
  const FrequencyWarpAndWeightTransform& transform = transforms.global();
  SOFT_CHECK(transform.has_linear_factor());
  if (!IsValid(transform)) return false;
  SOFT_CHECK(transforms.has_prosody());
  const ProsodyAdaptation& prosody = transforms.prosody();
  SOFT_CHECK_CMP(prosody.target_f0_mean().size(), 0, >);
  SOFT_CHECK_CMP(prosody.target_f0_std().size(), 0, >);
  SOFT_CHECK_CMP(prosody.source_f0_mean().size(), 0, >);

  bias_mcep_.assign(transform.frequency_weighting().begin(), transform.frequency_weighting().end());
  log_f0_shift_ =
      static_cast<float>(prosody.target_f0_mean(0)) - static_cast<float>(prosody.source_f0_mean(0));

  // The breakpoints lie between those for 0 and pi. A factor above 1 moves everything upwards, so
  // the highest source frequencies drop out; one below 1 leaves nothing for the highest targets.
  source_.insert(source_.begin() + 1, transform.source_frequency().begin(),
                 transform.source_frequency().end());
  target_.insert(target_.begin() + 1, transform.target_frequency().begin(),
                 transform.target_frequency().end());
  const float factor = static_cast<float>(transform.linear_factor());
  if (factor > 1) {
    for (float& frequency : source_) frequency *= 1 / factor;
  } else {
    for (float& frequency : target_) frequency *= factor;
  }
  mel_source_.clear();
  mel_target_.clear();
  for (const float frequency : source_) mel_source_.push_back(mel_warper.Warp(frequency));
  for (const float frequency : target_) mel_target_.push_back(mel_warper.Warp(frequency));
  SOFT_CHECK(map_.Initialize(target_, source_));
  SOFT_CHECK(mel_map_.Initialize(mel_target_, mel_source_));
  return true;
}

}  // namespace speech::velko
