// Allocator: the features of sentences, as lists of their numbers.
//
// A tagger has one of its own. Those of a trainer share one, which holds the whole training text.

#ifndef CRF_TTS_ALLOCATOR_H_
#define CRF_TTS_ALLOCATOR_H_

#include <cstddef>
#include <map>
#include <vector>

namespace crf_tts {

class Allocator {
 public:
  void add(const std::vector<int>& features);
  void clear();

  size_t size() const { return begins_.size(); }
  // The features of a list, and -1. Valid until the next change.
  const int* operator[](size_t list) const { return &features_[begins_[list]]; }

  // Renumbers all features. Those that the map lacks are dropped.
  void shrink(const std::map<int, int>& new_numbers);

 private:
  std::vector<int> features_;  // list after list, each with its -1
  std::vector<size_t> begins_;
};

}  // namespace crf_tts

#endif  // CRF_TTS_ALLOCATOR_H_
