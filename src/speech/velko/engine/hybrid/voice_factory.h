// VoiceFactory: the kind of recorded voice that a configuration asks for.

#ifndef SPEECH_VELKO_ENGINE_HYBRID_VOICE_FACTORY_H_
#define SPEECH_VELKO_ENGINE_HYBRID_VOICE_FACTORY_H_

#include <memory>

#include "speech/velko/engine/common/core/tree_map.h"
#include "speech/velko/engine/unit_selection/core/flexible/flexible_voice.h"
#include "speech/velko/engine/unit_selection/core/unit_selection_voice.h"

namespace speech::velko {

class VoiceFactory {
 public:
  // An empty voice, for its file to be loaded. Null, with the cause logged, if the configuration
  // has no use for recorded units.
  static std::unique_ptr<UnitSelectionVoice> Manufacture(const TreeMap& configuration);

  // The same for a file of text, which has to be converted before the engine can speak with it.
  static std::unique_ptr<FlexibleVoice> ManufactureFlexible(const TreeMap& configuration);
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_HYBRID_VOICE_FACTORY_H_
