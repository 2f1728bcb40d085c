// Natural logarithms of probabilities, which themselves would be too small for a double.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_LOG_PROBABILITY_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_LOG_PROBABILITY_H_

#include <algorithm>
#include <cmath>
#include <limits>

namespace lstm_portable {

constexpr double kImpossible = -std::numeric_limits<double>::infinity();

// The logarithm of the sum of two probabilities.
inline double AddLogProb(double a, double b) {
  const double larger = std::max(a, b), smaller = std::min(a, b);
  return larger == kImpossible ? kImpossible : larger + std::log1p(std::exp(smaller - larger));
}

}  // namespace lstm_portable

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_LOG_PROBABILITY_H_
