// SetAudioBuffer: puts samples into the message that carries them to the host.

#ifndef SPEECH_TTS_ENGINE_UTTERANCE_AUDIO_BUFFER_HELPER_H_
#define SPEECH_TTS_ENGINE_UTTERANCE_AUDIO_BUFFER_HELPER_H_

#include <cstddef>
#include <cstdint>

#include "speech/tts/engine/utterance/audio_buffer.pb.h"

namespace speech::tts {

inline void SetAudioBuffer(const int16_t* samples, size_t count, int sample_rate,
                           AudioBuffer* buffer) {
  buffer->set_samples(samples, count * sizeof(*samples));
  buffer->set_sample_rate(sample_rate);
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_UTTERANCE_AUDIO_BUFFER_HELPER_H_
