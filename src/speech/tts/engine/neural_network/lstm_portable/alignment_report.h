// What an aligner layer tells those who watch a training.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_ALIGNMENT_REPORT_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_ALIGNMENT_REPORT_H_

#include <Eigen/Core>
#include <string>
#include <vector>

#include "nlp/fst/openfst.h"

namespace lstm_portable {

// Both take probabilities with a row for each unit and a column for each frame, and the names of
// units.

// The likeliest units, each with the number of its frames: " a*2 b*3".
std::string DescribeAlignment(const Eigen::MatrixXf& probabilities,
                              const fst::SymbolTable& symbols);

// A table with a line for each frame: those units that are labels, then the sum of all others. The
// labels stand in front, spread evenly over the lines.
std::string DescribeProbabilities(const Eigen::MatrixXf& probabilities,
                                  const std::vector<int>& labels, const fst::SymbolTable& symbols);

// Writes a text into a new temporary file, whose name begins with `name`, and logs where it is.
void DumpText(const std::string& name, const std::string& text);

}  // namespace lstm_portable

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_ALIGNMENT_REPORT_H_
