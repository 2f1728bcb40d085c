#include "nlp/fst/compact_stores.h"

namespace nlp_fst {

const std::string& ShrunkArrayFstData::Type() {
  static const std::string* const type = new std::string("shrunk_array");
  return *type;
}

bool ShrunkArrayFstData::Write(std::ostream& stream, const fst::FstWriteOptions& options) const {
  // A transducer without states has no column of states either.
  if (num_states_ > 0 && !columns_->states.Write(stream, options)) return false;
  for (const internal::ShrunkArrayData* column :
       {&columns_->ilabels, &columns_->olabels, &columns_->weights, &columns_->nextstates}) {
    if (!column->Write(stream, options)) return false;
  }
  if (!stream.flush()) LOG(ERROR) << "Write: Write failed: " << options.source;
  return stream.good();
}

bool ShrunkArrayFstData::ReadColumns(std::istream& stream, const fst::FstReadOptions& options,
                                     const fst::FstHeader& header) {
  const auto read = [&](internal::ShrunkArrayData* column, uint32_t count, const char* name) {
    if (column->Read(stream, options, header, count)) return true;
    LOG(ERROR) << "Read: Failed to read " << name;
    return false;
  };
  if (header.NumStates() < 0 || header.NumStates() > INT32_MAX) {
    LOG(ERROR) << "Read: Failed to read states";
    return false;
  }
  num_states_ = header.NumStates();
  num_arcs_ = header.NumArcs();
  start_ = header.Start();
  if (num_states_ > 0) {
    if (!read(&columns_->states, num_states_ + 1, "states")) return false;
    num_elements_ = columns_->states.Get(num_states_);
  }
  if (!read(&columns_->ilabels, num_elements_, "ilabels") ||
      !read(&columns_->olabels, num_elements_, "olabels") ||
      !read(&columns_->weights, num_elements_, "weights") ||
      !read(&columns_->nextstates, num_elements_, "next states")) {
    return false;
  }
  // A column of equal numbers takes no bits, so a small file can claim endless states or arcs that
  // are all alike.
  constexpr uint64_t kMaxAlike = 1000;
  uint64_t num_bits = 0;
  for (const internal::ShrunkArrayData* column :
       {&columns_->states, &columns_->ilabels, &columns_->olabels, &columns_->weights,
        &columns_->nextstates}) {
    num_bits += 64 * column->num_words();
  }
  if (uint64_t{num_states_} + num_elements_ <= kMaxAlike + num_bits) return true;
  LOG(ERROR) << "Read: Too many states or arcs for the file's size";
  return false;
}

}  // namespace nlp_fst
