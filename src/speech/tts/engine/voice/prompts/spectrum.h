// How a recording sounds at one place.

#ifndef SPEECH_TTS_ENGINE_VOICE_PROMPTS_SPECTRUM_H_
#define SPEECH_TTS_ENGINE_VOICE_PROMPTS_SPECTRUM_H_

#include <cstdint>
#include <vector>

namespace speech::tts {

// 13 coefficients of the spectrum's shape, for each frame of 80 samples. The distance of two such
// lists tells how much the sounds differ to the ear.
std::vector<std::vector<float>> Cepstra(const std::vector<int16_t>& samples);

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_PROMPTS_SPECTRUM_H_
