// Makes an HMM voice sound like another speaker.

#ifndef SPEECH_VELKO_ENGINE_HMM_VOICE_CONVERSION_VOICE_CONVERTER_H_
#define SPEECH_VELKO_ENGINE_HMM_VOICE_CONVERSION_VOICE_CONVERTER_H_

#include "speech/velko/engine/hmm/core/regression_class_mapping.h"
#include "speech/velko/engine/hmm/core/utterance/synth_params.h"
#include "speech/velko/engine/hmm/core/utterance/utterance_hmm.h"
#include "speech/velko/public/speech_morphing_transform.pb.h"

namespace speech::velko::hmm {

// Changes the densities of an utterance's models, which come from the voice's pools, but not their
// durations. `classes` are the voice's; they matter for transforms without `frequency_warp_weight`.
// Logs and returns false when the speaker's data doesn't fit the voice.
bool ConvertVoice(const SynthParams& params, const SpeechMorphingTransform& speaker,
                  const RegressionClassMapping& classes, UtteranceHmm* utterance_hmm);

}  // namespace speech::velko::hmm

#endif  // SPEECH_VELKO_ENGINE_HMM_VOICE_CONVERSION_VOICE_CONVERTER_H_
