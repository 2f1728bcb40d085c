// What the inputs of a voice's networks mean.
//
// An input vector begins with the linguistic features of a unit: those that are true or false as
// 1 or 0, the integers through the logistic function, the real numbers as they are. Texts are for
// labels, not for networks. The network that predicts speech parameters also learns, in the last
// values, where in the unit a frame lies and how long the unit lasts.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_NEURAL_NETWORK_UTILS_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_NEURAL_NETWORK_UTILS_H_

#include <Eigen/Core>

#include "speech/tts/engine/utterance/features.pb.h"

namespace speech::tts {

// An input vector or a part of one: a column of a matrix, a network's own buffer.
using InputValues = Eigen::Ref<Eigen::VectorXf>;

// Fills `frame` with a unit's features. Logs and returns false if it has not exactly their size.
bool FeatureToFrame(const FeatureData& features, InputValues frame);

// Fills `extra_features` for frame `frame_index`, from 0, of the `num_frames` of a unit that lasts
// `dur` seconds: the last value with the duration, all others with the code of the frame's place.
// Logs and returns false unless the duration is above 0.
bool SetExtraFeatures(float dur, int num_frames, int frame_index, InputValues extra_features);

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_NEURAL_NETWORK_UTILS_H_
