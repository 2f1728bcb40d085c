// What a new unit voice knows about a unit or a base type, such as "val_f0_mid". The first word of
// the name tells the type. In text, the value stands on the line below the name:
//
//   <CHARACTERISATION> val_f0_mid
//   121.500000
//   <CHARACTERISATION> frame_mfc_first 2
//   0.500000 1.250000

#ifndef SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_FLEXIBLE_ACOUSTIC_CHARACTERISATION_H_
#define SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_FLEXIBLE_ACOUSTIC_CHARACTERISATION_H_

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

#include "speech/velko/engine/ling_arch/track.h"

namespace speech::velko {

// The value of a name that begins with "val_", "index_", "frame_", "proto_" or "track_".
using AcousticCharacterisation =
    std::variant<float, int32_t, std::vector<float>, std::string, Track>;
using AcousticCharacterisations = std::map<std::string, AcousticCharacterisation>;

// Log and return false for a value of another type than its name says, and for damaged text.
// Reading begins behind the tag.
bool Save(const AcousticCharacterisations& characterisations, speech::tts::FileResource* file);
bool ReadCharacterisation(speech::tts::FileResource* file,
                          AcousticCharacterisations* characterisations);

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_FLEXIBLE_ACOUSTIC_CHARACTERISATION_H_
