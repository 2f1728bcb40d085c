// ShrunkArrayData: one packed column of numbers in a transducer file.

#ifndef NLP_FST_SHRUNK_ARRAY_DATA_H_
#define NLP_FST_SHRUNK_ARRAY_DATA_H_

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <vector>

#include "nlp/fst/openfst.h"
#include "nlp/fst/shrunk_array.h"

namespace nlp_fst::internal {

// Filled once, by Construct or Read; then read by any number of threads.
class ShrunkArrayData {
 public:
  ShrunkArrayData() = default;
  ShrunkArrayData(const ShrunkArrayData&) = delete;
  ShrunkArrayData& operator=(const ShrunkArrayData&) = delete;

  void Construct(const std::vector<uint32_t>& values);

  // Read a column of `count` numbers, or write one. On failure they log the cause and
  // return false; a column that was not read can only be destroyed.
  bool Read(std::istream& stream, const fst::FstReadOptions& options, const fst::FstHeader& header,
            uint32_t count);
  bool Write(std::ostream& stream, const fst::FstWriteOptions& options) const;

  uint32_t Get(uint32_t index) const { return reader_.SharedGet(index); }
  uint64_t num_words() const { return num_words_; }

 private:
  uint64_t header_[2] = {};
  uint64_t num_words_ = 0;
  std::vector<uint64_t> constructed_words_;
  std::unique_ptr<fst::MappedFile> region_;  // the words of a column that was read
  ShrunkArray::Reader reader_;
};

}  // namespace nlp_fst::internal

#endif  // NLP_FST_SHRUNK_ARRAY_DATA_H_
