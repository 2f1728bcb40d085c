// Makes an HMM voice that knows how long the speaker of the prompts says a unit, and nothing else.
// Recorded units are chosen by it.

#ifndef SPEECH_TTS_ENGINE_VOICE_PROMPTS_DURATION_VOICE_H_
#define SPEECH_TTS_ENGINE_VOICE_PROMPTS_DURATION_VOICE_H_

#include <string>
#include <vector>

#include "speech/tts/engine/pipeline/velko1/velko1_voice_resources.h"
#include "speech/tts/engine/voice/labelled_recording.h"
#include "speech/velko/engine/unit_selection/core/arrange_units.h"

namespace speech::tts {

// Gives the units of the recordings labels.
void WriteDurationVoice(const TreeMapConfigResource& voice, const std::string& path,
                        LabelledRecordings* recordings);

// An HMM voice tells only how long a unit is, not where its middle lies. So that each half can be
// compared with half of that, this changes the noted durations as if all phones took equally long.
void EvenOutHalves(std::vector<velko::RecordedUnit<float>>* units);

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_PROMPTS_DURATION_VOICE_H_
