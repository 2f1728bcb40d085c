#include <spandsp.h>

#include "speech/tts/engine/voice/prompts/prompts.h"

namespace speech::tts {

std::vector<int16_t> DecodeG722(const std::string& bytes) {
  constexpr int kBitRate = 64000;
  std::vector<int16_t> samples(2 * bytes.size());
  g722_decode_state_t* const state = g722_decode_init(nullptr, kBitRate, 0);
  samples.resize(g722_decode(state, samples.data(), reinterpret_cast<const uint8_t*>(bytes.data()),
                             static_cast<int>(bytes.size())));
  g722_decode_free(state);
  return samples;
}

}  // namespace speech::tts
