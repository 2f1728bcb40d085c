#include "speech/velko/engine/unit_selection/dsp/voicemod/settings.h"

#include <utility>

namespace speech::velko {

TreeMap* MergeSettings(const TreeMap& voice, std::string_view key, TreeMap* sentence_controls) {
  const Val* const defaults = voice.Find(key);
  const Val* const own = sentence_controls->Find(key);
  if (defaults == nullptr && own == nullptr) return nullptr;
  TreeMap merged;
  if (defaults != nullptr) merged.DeepCopy(defaults->tmval());
  if (own != nullptr) merged.Merge(own->tmval());
  sentence_controls->set(key, std::move(merged));
  return sentence_controls->add(key);
}

}  // namespace speech::velko
