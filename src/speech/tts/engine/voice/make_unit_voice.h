// Makes a voice of recorded units: all diphones of the recordings.

#ifndef SPEECH_TTS_ENGINE_VOICE_MAKE_UNIT_VOICE_H_
#define SPEECH_TTS_ENGINE_VOICE_MAKE_UNIT_VOICE_H_

#include "speech/tts/engine/file_resource.h"
#include "speech/tts/engine/voice/labelled_recording.h"
#include "speech/velko/engine/ling_arch/builder/linguistic_attributes.h"

namespace speech::tts {

// Writes what UnitSelectionVoice reads, for cost functions of the set "D". The store must hold the
// recordings in the same order. Logs and returns false on failure.
bool WriteUnitVoice(const velko::LinguisticAttributes& attributes,
                    const LabelledRecordings& recordings, FileResource* file);

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_MAKE_UNIT_VOICE_H_
