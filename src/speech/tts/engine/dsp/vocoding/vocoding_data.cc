#include "speech/tts/engine/dsp/vocoding/vocoding_data.h"

#include <cmath>
#include <limits>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/parametric_synthesis_utils.h"

namespace speech::tts {
namespace {

constexpr int kLargeMcepSize = 80;

}  // namespace

bool VocodingData::Init(const AcousticFrameConfig& spec, const velko::LindethParams& params,
                        const velko::SpeechMorphingTransformPalette& palette) {
  SOFT_CHECK(spec.has_amplitude_spec());
  SOFT_CHECK(spec.has_aperiodicity_spec());
  SOFT_CHECK(ParametricSynthesisUtils::IsValid(spec));
  amplitude_size_ = spec.amplitude_spec().dimensionality() / spec.amplitude_spec().windows_size();
  aperiodicity_size_ =
      spec.aperiodicity_spec().dimensionality() / spec.aperiodicity_spec().windows_size();
  SOFT_CHECK_CMP(amplitude_size_, 0, >);
  SOFT_CHECK_CMP(aperiodicity_size_, 0, >);
  use_linear_ap_ = spec.use_linear_ap();

  switch (spec.dsp_type()) {
    case PROC_TYPE_SWOP_APR_MGC_LF0:
    case PROC_TYPE_SWOP_APR_MGC_LF0_D_A:
      sampler_kind_ = spec.mgc_gamma_stage() == 0
                          ? velko::SpectralSamplerKind::kMcepWithBandAperiodicitiesAndPostFilter
                          : velko::SpectralSamplerKind::kMelLspWithBandAperiodicities;
      break;
    case PROC_TYPE_SWOP_APR_LF0:
    case PROC_TYPE_SWOP_APR_LF0_D_A:
      sampler_kind_ = velko::SpectralSamplerKind::kMcepWithDbAperiodicitiesAndPostFilter;
      SOFT_CHECK(
          mcep_converter_.Initialize(amplitude_size_, kLargeMcepSize, spec.frequency_warping()));
      break;
    default:
      LOG(ERROR) << "No vocoder for frames of type " << DspCoderType_Name(spec.dsp_type());
      return false;
  }

  // Rounded to single precision first, as voices are trained: 44100 Hz and 0.005 s make 221.
  sample_rate_ = spec.sample_rate();
  const float frame_period = sample_rate_ * spec.frame_shift();
  SOFT_CHECK_CMP(frame_period, 0.5f, >=);
  SOFT_CHECK_CMP(frame_period, std::numeric_limits<int>::max(), <);
  frame_period_ = static_cast<int>(std::floor(frame_period + 0.5));
  SOFT_CHECK(precomputed_.Initialize(sample_rate_));
  lindeth_params_ = params;
  morphing_palette_ = palette;
  return true;
}

}  // namespace speech::tts
