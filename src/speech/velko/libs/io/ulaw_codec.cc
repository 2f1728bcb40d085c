#include "speech/velko/libs/io/ulaw_codec.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace speech::velko::ulaw {
namespace {

// A code has a sign bit, three bits for the segment and four for the step in it, all inverted.
// Magnitudes are kept with 33 added: those of segment s then have s + 6 bits, and its steps are
// 2^(s + 1) wide.
constexpr int kBias = 33;

constexpr std::array<int16_t, 256> MakeSamples() {
  std::array<int16_t, 256> samples{};
  for (int code = 0; code < 256; ++code) {
    const int bits = ~code;
    const int segment = bits >> 4 & 7;
    const int magnitude = ((((bits & 15) << 1 | kBias) << segment) - kBias);
    samples[code] = static_cast<int16_t>(code < 128 ? -magnitude : magnitude);
  }
  return samples;
}

constexpr std::array<int16_t, 256> kSamples = MakeSamples();

}  // namespace

uint8_t Int16ToUlaw(int16_t sample) {
  const int magnitude = std::min(std::abs(int{sample}), 8158) + kBias;
  const int segment = 26 - __builtin_clz(magnitude);
  const int bits = (sample < 0 ? 0x80 : 0) | segment << 4 | (magnitude >> (segment + 1) & 15);
  return static_cast<uint8_t>(~bits);
}

int16_t UlawToInt16(uint8_t code) { return kSamples[code]; }

}  // namespace speech::velko::ulaw
