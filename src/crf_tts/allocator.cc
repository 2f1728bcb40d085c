#include "crf_tts/allocator.h"

namespace crf_tts {

void Allocator::add(const std::vector<int>& features) {
  begins_.push_back(features_.size());
  features_.insert(features_.end(), features.begin(), features.end());
  features_.push_back(-1);
}

void Allocator::clear() {
  features_.clear();
  begins_.clear();
}

void Allocator::shrink(const std::map<int, int>& new_numbers) {
  Allocator shrunk;
  std::vector<int> kept;
  for (size_t list = 0; list < size(); ++list) {
    kept.clear();
    for (const int* feature = (*this)[list]; *feature != -1; ++feature) {
      const auto it = new_numbers.find(*feature);
      if (it != new_numbers.end()) kept.push_back(it->second);
    }
    shrunk.add(kept);
  }
  *this = std::move(shrunk);
}

}  // namespace crf_tts
