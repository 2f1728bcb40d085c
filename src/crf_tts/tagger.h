// Tagger: finds the best labels for the tokens of a sentence, by a model's weights.
//
//   auto tagger = model->createTagger();
//   for (Columns& columns : tokens) tagger->add(std::move(columns));
//   if (!tagger->parse()) ... tagger->what() ...
//   for (size_t i = 0; i < tagger->size(); ++i) ... tagger->y2(i) ...
//
// The score of a sequence of labels is the sum of the weights of all its features: the higher, the
// better. A tagger belongs to one thread at a time, and must not outlive its model.
//
// tagger.cc labels; tagger_search.cc finds probabilities and the next best labels, tagger_text.cc
// reads and writes text, and tagger_training.cc is for trainers.

#ifndef CRF_TTS_TAGGER_H_
#define CRF_TTS_TAGGER_H_

#include <cstddef>
#include <cstdint>
#include <deque>
#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "crf_tts/allocator.h"
#include "crf_tts/feature_index.h"

namespace crf_tts {

class Model;
class Param;

// Operations that fail return false, and what() tells why. Positions and labels are not checked.
class Tagger {
 public:
  Tagger() = default;
  Tagger(const Tagger&) = delete;
  Tagger& operator=(const Tagger&) = delete;

  // Use a model's index, which must stay, or one of their own, named by options (see param.h).
  void open(FeatureIndex* index, size_t nbest, unsigned vlevel);
  bool open(const Param& param);
  bool open(int argc, char** argv);
  bool open(const char* arg);
  bool set_model(const Model& model);  // false if that isn't open
  // For a trainer, whose taggers share the lists of features. Every token has one more column, with
  // the label that is right.
  void open(FeatureIndex* index, Allocator* allocator);
  void close();

  // Add a token: columns, of which the model may use only the first ones, or text with tabs or
  // spaces between them.
  bool add(Columns columns);
  bool add(std::string_view line);
  // Forgets the sentence, but not its penalties.
  void clear();

  // Labels the sentence.
  bool parse();

  bool empty() const { return x_.empty(); }
  size_t size() const { return x_.size(); }
  size_t xsize() const { return feature_index_->xsize(); }  // columns that a token needs
  size_t ysize() const { return ysize_; }                   // labels
  size_t dsize() const { return feature_index_->maxid(); }  // weights
  const Columns& x(size_t i) const { return x_[i]; }
  const std::string& x(size_t i, size_t j) const { return x_[i][j]; }
  const std::string& yname(size_t y) const { return feature_index_->tags()[y]; }
  // The label of a token, as a number and by name, and the right one, in training.
  size_t result(size_t i) const { return result_[i]; }
  size_t y(size_t i) const { return result_[i]; }
  const std::string& y2(size_t i) const { return yname(y(i)); }
  size_t answer(size_t i) const { return answer_[i]; }

  // What the next parse() adds to the score of a label at a position.
  void set_penalty(size_t i, size_t y, double penalty);
  double penalty(size_t i, size_t y) const;
  // Scales all scores of the model, also for its other taggers. Ignores what isn't above 0.
  void set_cost_factor(float factor);
  float cost_factor() const;

  // What parse() does besides: for a level above 0 it finds probabilities, for a number of results
  // above 0 it prepares next().
  void set_vlevel(unsigned vlevel) { vlevel_ = vlevel; }
  unsigned vlevel() const { return vlevel_; }
  void set_nbest(size_t nbest) { nbest_ = nbest; }
  size_t nbest() const { return nbest_; }

  // Takes the next best sequence of labels, the best one first. False when there is none.
  bool next();

  // Probabilities of the labels that the tokens have now, and of any label.
  double prob() const;
  double prob(size_t i) const { return prob(i, y(i)); }
  double prob(size_t i, size_t y) const;
  // The logarithm of the sum over all sequences, and its part up to or from a label on.
  double Z() const { return Z_; }
  double alpha(size_t i, size_t y) const { return alpha_[i * ysize_ + y]; }
  double beta(size_t i, size_t y) const { return beta_[i * ysize_ + y]; }

  // The scores of a label, of a pair with the label k of the token after or before, and of the best
  // sequence up to a label.
  double emission_cost(size_t i, size_t y) const { return cost_[i * ysize_ + y]; }
  double next_transition_cost(size_t i, size_t y, size_t k) const {
    return prev_transition_cost(i + 1, k, y);
  }
  double prev_transition_cost(size_t i, size_t y, size_t k) const {
    return transition_cost_[i].empty() ? 0.0 : transition_cost_[i][k * ysize_ + y];
  }
  double best_cost(size_t i, size_t y) const { return best_cost_[i * ysize_ + y]; }
  // The features behind them, which are the same for all labels, and -1.
  const int* emission_vector(size_t i) const { return (*allocator_)[feature_id_ + i]; }
  const int* next_transition_vector(size_t i) const { return prev_transition_vector(i + 1); }
  const int* prev_transition_vector(size_t i) const {
    return (*allocator_)[feature_id_ + size() + i - 1];
  }
  const float* weight_vector() const { return feature_index_->weight_vector(); }

  // Text has a line for each token and an empty one after each sentence. Results have the label
  // behind the columns, from level 1 on its probability, from level 2 on those of all labels.
  bool read(std::istream* is);
  const std::string& toString();
  // Cuts the text if the buffer is too small.
  const char* toString(char* result, size_t size);
  // Label the first sentence of a text. Null on failure, and if the buffer is too small.
  const char* parse(const char* text);
  const char* parse(const char* text, size_t size);
  const char* parse(const char* text, size_t size, char* result, size_t result_size);
  bool parse_stream(std::istream* is, std::ostream* os);

  // Training: makes the lists of features, which the passes below need.
  bool shrink();
  // Adds the expected number of each weight's uses to its entry, less that in the right answer.
  // Returns how unlikely the right answer is: minus the logarithm of its probability.
  double gradient(double* expected);
  // Adds what brings the weights closer to the right answer. Returns by how much the best sequence
  // is better than that.
  double collins(double* updates);
  // The number of wrong labels.
  int eval() const;

  const std::string& what() const { return what_; }

 private:
  // A sequence of labels from a position to the end.
  struct QueueElement {
    size_t position, label;
    const QueueElement* next;
    double fx;  // minus the score of the best whole sequence that ends so
    double gx;  // minus its own score
  };

  bool is_learning() const { return allocator_ != &own_allocator_; }
  bool buildFeatures();
  void buildLattice();
  void viterbi();
  void forwardbackward();
  void initNbest();
  void push(const QueueElement& element);
  void appendSentence(std::string* text) const;
  // Adds to the entries of all weights that a sequence of labels uses, and returns its score.
  double addSequence(const std::vector<uint16_t>& labels, double number, double* weights) const;

  std::unique_ptr<FeatureIndex> own_index_;
  FeatureIndex* feature_index_ = nullptr;
  Allocator own_allocator_;
  Allocator* allocator_ = &own_allocator_;
  size_t ysize_ = 0;
  size_t nbest_ = 0;
  unsigned vlevel_ = 0;

  // One entry for each token.
  std::vector<Columns> x_;
  std::vector<uint16_t> answer_, result_;
  std::vector<std::vector<double>> penalty_;
  size_t feature_id_ = 0;  // the first list of the sentence

  // One entry for each label of each token.
  std::vector<double> cost_, best_cost_, alpha_, beta_;
  std::vector<uint16_t> best_left_;
  // For each token, the pairs of its left neighbour's labels and its own; none without features.
  std::vector<std::vector<double>> transition_cost_;

  double score_ = 0.0;  // of the result
  double Z_ = 0.0;
  std::deque<QueueElement> queue_elements_;
  std::vector<const QueueElement*> agenda_;  // a heap, the best on top

  std::string text_;
  std::string what_;
};

}  // namespace crf_tts

#endif  // CRF_TTS_TAGGER_H_
