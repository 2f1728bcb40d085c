#include "speech/velko/engine/hmm/dsp/aperiodicity.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/dsp/core/basic.h"

namespace speech::velko::dsp::me {
namespace {

struct BinRange {
  int first, last;
};

// The bin on an edge belongs to the band below it.
BinRange BinsOfBand(const ApBands& bands, int band, int fft_size) {
  const auto bin = [&](double hz) {
    return static_cast<int>(std::ceil(hz * fft_size / bands.sample_rate()));
  };
  return {band == 0 ? 0 : bin(bands.Start(band)) + 1, bin(bands.End(band))};
}

}  // namespace

AperiodicityConverter::AperiodicityConverter(int fft_size, const ApBands& bands)
    : bands_(bands), f_ap_(fft_size), f_inv_ap_(fft_size) {}

void AperiodicityConverter::ToFrequency(const float* ap, ApType type) {
  const int fft_size = static_cast<int>(f_ap_.size()), num_bins = fft_size / 2 + 1;
  if (type == ApType::kSpectrumDb) {
    std::transform(ap, ap + num_bins, f_ap_.begin(), DbToLinear);
  } else {
    for (int band = 0; band < bands_.NumBands(); ++band) {
      const BinRange bins = BinsOfBand(bands_, band, fft_size);
      const float value = type == ApType::kBandDb ? DbToLinear(ap[band]) : ap[band];
      std::fill(&f_ap_[bins.first], &f_ap_[bins.last] + 1, value);
    }
  }
  for (int k = 0; k < num_bins; ++k) {
    const int mirror = (fft_size - k) % fft_size;
    f_ap_[k] = f_ap_[mirror] = std::max(0.01f, std::min(1.0f, 1.536f * f_ap_[k]));
    f_inv_ap_[k] = f_inv_ap_[mirror] = std::sqrt(1.0f - f_ap_[k] * f_ap_[k]);
  }
}

int DspApFFTSize(int sample_rate) {
  if (sample_rate == 16000) return 512;
  if (sample_rate == 22050 || sample_rate == 44100) return 2048;
  LOG_ERROR("No matching DspApFFTSize for stated sample_rate");
  return 0;
}

Track GetConstantApBands(const std::vector<float>& ap, int sample_rate, int fft_size) {
  ApBands bands(sample_rate);
  bands.Init();
  const int num_bins = fft_size / 2 + 1;
  Track track;
  track.resize(static_cast<int>(ap.size()) / num_bins, bands.NumBands());
  for (int band = 0; band < bands.NumBands(); ++band) {
    const auto [first, last] = BinsOfBand(bands, band, fft_size);
    for (int i = 0; i < track.num_frames(); ++i) {
      const float* const frame = &ap[static_cast<size_t>(i) * num_bins];
      track.value(i, band) =
          std::accumulate(frame + first, frame + last + 1, 0.0f) / std::max(last - first, 1);
    }
  }
  return track;
}

}  // namespace speech::velko::dsp::me
