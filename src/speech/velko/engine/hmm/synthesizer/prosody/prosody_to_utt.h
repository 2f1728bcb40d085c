#ifndef SPEECH_VELKO_ENGINE_HMM_SYNTHESIZER_PROSODY_PROSODY_TO_UTT_H_
#define SPEECH_VELKO_ENGINE_HMM_SYNTHESIZER_PROSODY_PROSODY_TO_UTT_H_

#include "speech/velko/engine/hmm/core/utterance/synth_params.h"
#include "speech/velko/engine/hmm/core/utterance/utterance_hmm.h"
#include "speech/velko/engine/ling_arch/linguistic_utterance.h"
#include "speech/velko/engine/ling_arch/track.h"

namespace speech::velko::hmm {

// Writes into the "uf" of each unit how its model speaks it: the phone as "unit_name", its
// "duration" in seconds, and what the track gives for "f0_first", "f0_leftmid", "f0_mid",
// "f0_rightmid" and "f0_last". These are means over states, in which unvoiced frames count as 0; a
// state without frames has NaN. Logs and returns false for models that have neither 3 nor 5 states.
bool ProsodyToUtt(const SynthParams& params, const UtteranceHmm& utterance_hmm,
                  const Track& f0_track, LinguisticUtterance* utterance);

}  // namespace speech::velko::hmm

#endif  // SPEECH_VELKO_ENGINE_HMM_SYNTHESIZER_PROSODY_PROSODY_TO_UTT_H_
