#include "speech/velko/engine/dsp/core/ap_bands.h"

#include "speech/portable/compat/logging.h"

namespace speech::velko::dsp::me {

bool ApBands::Init() {
  switch (sample_rate_) {
    case 8000:
      edges_ = {0, 1000, 1500, 2000, 3000, 4000};
      return true;
    case 16000:
      edges_ = {0, 1000, 2000, 4000, 6000, 8000};
      return true;
    case 22050:
    case 48000:
      edges_ = {0, 900, 2400, 4400, 6200, 8000, 10000, 11025};
      if (sample_rate_ == 48000) edges_.insert(edges_.end(), {13000, 16000, 18000, 24000});
      return true;
    default:
      LOG(ERROR) << "Unsupported sampling rate (in Hz): " << sample_rate_;
      return false;
  }
}

}  // namespace speech::velko::dsp::me
