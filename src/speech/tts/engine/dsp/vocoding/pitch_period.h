// For tests: the pitch of some speech.

#ifndef SPEECH_TTS_ENGINE_DSP_VOCODING_PITCH_PERIOD_H_
#define SPEECH_TTS_ENGINE_DSP_VOCODING_PITCH_PERIOD_H_

#include <cstddef>
#include <cstdint>
#include <vector>

namespace speech::tts {

// The distance, from 40 to 400 samples, at which a part of the speech is most like itself.
inline int PitchPeriod(const std::vector<int16_t>& samples, size_t begin, size_t end) {
  int best = 0;
  double highest = 0;
  for (int distance = 40; distance <= 400; ++distance) {
    double similarity = 0;
    for (size_t i = begin; i < end; ++i)
      similarity += double{1} * samples[i] * samples[i + distance];
    if (similarity > 1.01 * highest) {  // multiples of the period are as good
      highest = similarity;
      best = distance;
    }
  }
  return best;
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_DSP_VOCODING_PITCH_PERIOD_H_
