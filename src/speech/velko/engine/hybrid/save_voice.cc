#include "speech/velko/engine/hybrid/save_voice.h"

#include <cstdint>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/unit_selection/core/unit_voice_records.h"

namespace speech::velko {
namespace {

using speech::tts::FileResource;

bool LogFailure(bool success) {
  if (!success) LOG_ERROR("Failed to save the voice");
  return success;
}

}  // namespace

bool SaveMemoryMappedVoice(const UnitSelectionVoice& units, const hmm::HmmVoice& hmm_voice,
                           FileResource* file) {
  const bool saved_units = units.kind() == UnitSelectionVoice::kD
                               ? RecordsOf<float>(units).SaveMemoryMapped(file)
                               : RecordsOf<int8_t>(units).SaveMemoryMapped(file);
  return LogFailure(saved_units && hmm_voice.Save(file));
}

bool SaveVoice(const FlexibleVoice& units, const hmm::HmmVoice& hmm_voice, FileResource* file) {
  return LogFailure(units.Save(file) && hmm_voice.Save(file));
}

}  // namespace speech::velko
