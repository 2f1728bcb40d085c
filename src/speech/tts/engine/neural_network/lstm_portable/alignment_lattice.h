// AlignmentLattice: the ways in which frames can show a sequence of labels.

#ifndef SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_ALIGNMENT_LATTICE_H_
#define SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_ALIGNMENT_LATTICE_H_

#include <Eigen/Core>
#include <vector>

#include "nlp/fst/openfst.h"

namespace lstm_portable {

// Each path is one way. An arc that writes label u + 1 is a frame that shows unit u, one that
// writes nothing takes no time.
//
// The functions take the logarithm of how well a frame fits a unit, with a row for each unit and a
// column for each frame. They return an empty matrix if no path fits.
class AlignmentLattice {
 public:
  explicit AlignmentLattice(const fst::StdVectorFst& paths);

  // The probability of each unit in each frame, given all paths.
  Eigen::MatrixXf LabelPosteriors(const Eigen::MatrixXd& scores) const;
  // 1 for the units of the best path, 0 for all others.
  Eigen::MatrixXf BestPath(const Eigen::MatrixXd& scores) const;

 private:
  struct Arc {
    int from, to;
    int unit;  // -1 if it takes no time
    double score;
  };

  // How well all paths fit that go on from a state, in a row, before a frame, in a column; the last
  // column is the end. `add` joins the scores of two ways.
  template <typename Add>
  Eigen::MatrixXd ScoresOfRest(const Eigen::MatrixXd& scores, Add add) const;
  // The part that an arc has in them.
  static double Score(const Arc& arc, const Eigen::MatrixXd& scores, const Eigen::MatrixXd& rest,
                      Eigen::Index frame);

  int start_;
  std::vector<double> final_scores_;  // by state
  // Sorted so that those which take no time come after all such arcs into their state.
  std::vector<Arc> arcs_;
};

}  // namespace lstm_portable

#endif  // SPEECH_TTS_ENGINE_NEURAL_NETWORK_LSTM_PORTABLE_ALIGNMENT_LATTICE_H_
