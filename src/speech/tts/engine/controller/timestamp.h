// The clock of events and sessions.

#ifndef SPEECH_TTS_ENGINE_CONTROLLER_TIMESTAMP_H_
#define SPEECH_TTS_ENGINE_CONTROLLER_TIMESTAMP_H_

#include <chrono>
#include <cstdint>

#include "speech/tts/engine/controller/api/tts_controller_event.pb.h"

namespace speech::tts {

// Milliseconds since 1970.
inline int64_t GetTimestamp() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

inline void UpdateEventTimestamp(TtsControllerEvent* event) {
  event->set_timestamp(GetTimestamp());
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_CONTROLLER_TIMESTAMP_H_
