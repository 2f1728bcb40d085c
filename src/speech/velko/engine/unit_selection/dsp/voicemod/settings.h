// Settings that a voice has and a sentence may change.

#ifndef SPEECH_VELKO_ENGINE_UNIT_SELECTION_DSP_VOICEMOD_SETTINGS_H_
#define SPEECH_VELKO_ENGINE_UNIT_SELECTION_DSP_VOICEMOD_SETTINGS_H_

#include <string_view>

#include "speech/velko/engine/common/core/tree_map.h"

namespace speech::velko {

// Adds to the tree under a key of the sentence controls what only the voice's tree has, and returns
// it. Null if neither has one.
TreeMap* MergeSettings(const TreeMap& voice, std::string_view key, TreeMap* sentence_controls);

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_UNIT_SELECTION_DSP_VOICEMOD_SETTINGS_H_
