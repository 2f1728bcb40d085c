#include "speech/velko/engine/vocoder/speech_frame.h"

#include <cmath>

#include "speech/portable/compat/logging.h"
#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

void SpeechFrame::SetPitch(float sample_rate, float f0_hz, int index) {
  constexpr float kLowest = 40.0f, kHighest = 800.0f;
  if (f0_hz != 0 && f0_hz < kLowest) {
    LOG_WARN("Too small f0 = %.2f. sampling_rate = %f. index = %d.\n", f0_hz, sample_rate, index);
    f0_hz = 0;
  } else if (f0_hz > sample_rate / 4) {
    LOG_WARN("Too high f0 = %.2f. sampling_rate = %f. index = %d.\n", f0_hz, sample_rate, index);
    f0_hz = sample_rate / 4;
  }
  if (f0_hz == 0) {
    t0 = static_cast<int>(std::lround(0.01f * sample_rate));
    f0 = 0;
    return;
  }
  while (f0_hz > kHighest) f0_hz /= 2;
  t0 = static_cast<int>(std::lround(sample_rate / f0_hz));
  f0 = sample_rate / t0;
}

bool IsGoodValue(float value) {
  constexpr float kIrrationallyHighNumberForAnySpeechParameterization = 1e11f;
  SOFT_CHECK_CMP(std::fabs(value), kIrrationallyHighNumberForAnySpeechParameterization, <);
  return true;
}

bool AllValuesAreSane(const std::vector<float>& values) {
  for (const float value : values) SOFT_CHECK(IsGoodValue(value));
  return true;
}

}  // namespace speech::velko
