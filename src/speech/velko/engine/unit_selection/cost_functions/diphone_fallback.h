// DiphoneFallback: which units to speak in place of one that a voice lacks.

#ifndef SPEECH_VELKO_ENGINE_UNIT_SELECTION_COST_FUNCTIONS_DIPHONE_FALLBACK_H_
#define SPEECH_VELKO_ENGINE_UNIT_SELECTION_COST_FUNCTIONS_DIPHONE_FALLBACK_H_

#include <string>
#include <vector>

#include "speech/velko/engine/common/core/tree_map.h"

namespace speech::velko {

class DiphoneFallback {
 public:
  // Reads "phoneme_fallback_map", such as { a: ("e" "o") }, from the parameters of a diphone voice.
  explicit DiphoneFallback(const TreeMap& params);

  // Whether there are such a map and a diphone voice.
  bool is_active() const { return map_ != nullptr; }

  // "a-t", then "a-d", "e-t", "e-d", "o-t" and "o-d" for the map above with d for t. Logs and
  // returns false for what isn't a diphone. Only for active ones.
  bool Alternatives(const std::string& unit, std::vector<std::string>* alternatives) const;

 private:
  std::vector<std::string> PhoneAlternatives(const std::string& phone) const;

  const TreeMap* map_ = nullptr;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_UNIT_SELECTION_COST_FUNCTIONS_DIPHONE_FALLBACK_H_
