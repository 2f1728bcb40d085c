// G.711 mu-law: a sample in one byte.

#ifndef SPEECH_VELKO_LIBS_IO_ULAW_CODEC_H_
#define SPEECH_VELKO_LIBS_IO_ULAW_CODEC_H_

#include <cstdint>

namespace speech::velko::ulaw {

// Samples count as 14-bit values, the ones that the standard codes: what is louder than 8158 is
// cut off there, and other programs hear these codes four times as loud.
uint8_t Int16ToUlaw(int16_t sample);
int16_t UlawToInt16(uint8_t code);

}  // namespace speech::velko::ulaw

#endif  // SPEECH_VELKO_LIBS_IO_ULAW_CODEC_H_
