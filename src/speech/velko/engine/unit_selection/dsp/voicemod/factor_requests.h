// What the items of an utterance can ask for, under "voicemod":
//
//   f0 1.2                                  for most of the item, a factor
//   f0 {0, 1, 0.5, 1.2, 1, 1}               a curve of factors, by relative times: 0 is the start
//                                           of the item, 1 its end
//   dur, power, secpulse, jitter, shimmer   likewise
//   random_f0 2                             at random, up to the second level
//   model_f0_mean {120, 0}                  a value of its own; see prosody_models.h
//   span_0.f0 {0, 1.2, 1, 1.2}              a curve from here to the item that has span_0.end;
//                                           numbers go up from 0
//   span_0.words_per_minute 180             a rate, if the voice's settings tell its own

#ifndef SPEECH_VELKO_ENGINE_UNIT_SELECTION_DSP_VOICEMOD_FACTOR_REQUESTS_H_
#define SPEECH_VELKO_ENGINE_UNIT_SELECTION_DSP_VOICEMOD_FACTOR_REQUESTS_H_

#include <vector>

#include "speech/velko/engine/common/core/tree_map.h"
#include "speech/velko/engine/dsp/core/random_fraction.h"
#include "speech/velko/engine/unit_selection/dsp/voicemod/durations.h"
#include "speech/velko/engine/unit_selection/dsp/voicemod/factor_tracks.h"
#include "speech/velko/engine/unit_selection/dsp/voicemod/prosody_models.h"

namespace speech::velko::voicemod {

// The tracks that the items of some streams ask for. The settings are the voice's. A request that
// can't be met is logged and left out; if it is a model or a span, so are those after it.
FactorTracks CompileVoiceModificationFactors(const std::vector<std::vector<TimedItem>>& streams,
                                             const TreeMap& settings, const SourceProsody& source,
                                             RandomFraction* random);

}  // namespace speech::velko::voicemod

#endif  // SPEECH_VELKO_ENGINE_UNIT_SELECTION_DSP_VOICEMOD_FACTOR_REQUESTS_H_
