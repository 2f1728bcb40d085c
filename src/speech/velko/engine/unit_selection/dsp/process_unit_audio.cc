#include "speech/velko/engine/unit_selection/dsp/process_unit_audio.h"

#include "speech/velko/engine/dsp/core/basic.h"
#include "speech/velko/engine/unit_selection/dsp/unit_commands.h"

namespace speech::velko {

namespace {

// Up to the first pitch mark and from the last one on, where neighbours overlap.
void FadeEnds(UnitAudio* unit) {
  std::vector<int16_t>& samples = unit->samples;
  if (unit->first_frame_centre > 0) {
    sigmod::ApplyFadeIn(0, unit->first_frame_centre, &samples);
  }
  const int size = static_cast<int>(samples.size());
  const float step = 1.0f / static_cast<float>(size - unit->last_frame_centre);
  for (int k = unit->last_frame_centre + 1; k < size; ++k) {
    samples[k] = static_cast<int16_t>(static_cast<float>(size - k) * step * samples[k]);
  }
}

}  // namespace

void ProcessUnitAudio::ProcessSingleUnit(UnitAudio* unit) const {
  FadeEnds(unit);
  if (const Val* command = unit->item->Find("voicemod_command")) {
    ApplyVoicemodCommand(command->tmval(), unit);
  }
}

}  // namespace speech::velko
