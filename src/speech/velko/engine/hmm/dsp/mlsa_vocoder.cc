#include "speech/velko/engine/hmm/dsp/mlsa_vocoder.h"

#include "speech/portable/compat/logging.h"

namespace speech::velko::hmm::dsp {

bool MlsaVocoder::Initialize(const MlsaVocoderParams& params, int order) {
  SOFT_CHECK_CMP(order, 0, >);
  SOFT_CHECK(output_stage_.Initialize(params.dynamic_range_compression_type, params.output_gain,
                                      params.apply_low_shelf_equalizer, params.sample_rate));
  params_ = params;
  order_ = order;
  if (params.gamma_stage != 0) {
    SOFT_CHECK(params.gamma_stage > 0 && params.gamma_stage <= WarpedDelayLines::kLines);
    SOFT_CHECK(params.postfilter_coef > 0 && params.postfilter_coef <= 1);
    filter_ = std::make_unique<MglsaFilter>(order, params.alpha, params.gamma_stage);
    return true;
  }

  if (order > 1 && params.postfilter_coef >= 0) {
    mlsa_postfilter_.emplace(order, params.alpha, params.postfilter_coef);
  } else {
    LOG(ERROR) << "No postfilter for order " << order << ", factor " << params.postfilter_coef;
  }
  if (params.mcep_wlf) {
    const int fft_order = params.wlf_conversion_fft_order;
    SOFT_CHECK(fft_order == 64 || fft_order == 128 || fft_order == 256 || fft_order == 512);
    SOFT_CHECK(params.wlf_filter_order > 0 && params.wlf_filter_order < fft_order);
    mcep_to_reflection_.emplace(fft_order, params.wlf_filter_order);
    filter_ = std::make_unique<WarpedLatticeFilter>(params.wlf_filter_order, params.alpha);
  } else {
    filter_ = std::make_unique<MlsaFilter>(order, params.alpha);
  }
  return true;
}

void MlsaVocoder::FilterFirstFrame(const float* frame) {
  frame_index_ = 0;
  ComputeCoefficients(frame);
  coefficients_ = next_coefficients_;
}

void MlsaVocoder::FilterNextFrame(const float* frame, const float* excitation, int16_t* samples) {
  ComputeCoefficients(frame);
  ++frame_index_;
  steps_.resize(coefficients_.size());
  for (size_t i = 0; i < steps_.size(); ++i) {
    steps_[i] = (next_coefficients_[i] - coefficients_[i]) / params_.frame_period;
  }
  for (int n = 0; n < params_.frame_period; ++n) {
    const float sample = filter_->Filter(excitation[n], coefficients_.data());
    samples[n] = static_cast<int16_t>(output_stage_.Process(sample));
    for (size_t i = 0; i < steps_.size(); ++i) coefficients_[i] += steps_[i];
  }
  coefficients_ = next_coefficients_;
}

void MlsaVocoder::ComputeCoefficients(const float* frame) {
  std::vector<float>& c = next_coefficients_;
  c.assign(frame, frame + order_ + 1);
  if (params_.gamma_stage != 0) LspToMgc(&c);
  if (pole_scaling_postfilter_ != nullptr) pole_scaling_postfilter_->ApplyToFrame(frame_index_, &c);

  if (params_.gamma_stage != 0) {
    const float gamma = -1.0f / params_.gamma_stage;
    mc2b(params_.alpha, &c);
    gnorm(gamma, &c);
    for (size_t i = 1; i < c.size(); ++i) c[i] *= gamma;
    return;
  }
  if (!mcep_to_reflection_) mc2b(params_.alpha, &c);
  if (mlsa_postfilter_) mlsa_postfilter_->Apply(&c);
  if (mcep_to_reflection_) mcep_to_reflection_->Convert(&c);
}

// K / A^stages is a generalised cepstrum with gamma = -1 / stages.
void MlsaVocoder::LspToMgc(std::vector<float>* c) {
  lsparrange(c);
  LSPPostfilter(params_.postfilter_coef, params_.num_pf_iter, c);
  if (!((*c)[0] > 0)) (*c)[0] = 0.01f;
  lsp2lpc_.Convert(c);
  ignorm(-1.0f / params_.gamma_stage, c);
  for (size_t i = 1; i < c->size(); ++i) (*c)[i] *= -params_.gamma_stage;
}

}  // namespace speech::velko::hmm::dsp
