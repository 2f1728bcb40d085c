// CompactLabelReachableData: which labels can follow each state of a grammar, for composition
// that looks ahead.
//
// OpenFst's LabelReachable renumbers the labels such that those that can follow a state form
// few intervals, and keeps these with the transducer. Here they are stored in the narrow
// type Alpha:
//
//   uint8    1: input labels, 0: output labels
//   uint8    whether the new numbers follow
//   int64    their number, and for each the label and its new number as int32
//   int32    the number that stands for the end of a path
//   int64    number of states
//   for each state:
//     Alpha  number of intervals, and for each its begin and its end (excluded) as Alpha

#ifndef NLP_FST_COMPACT_LABEL_REACHABLE_DATA_H_
#define NLP_FST_COMPACT_LABEL_REACHABLE_DATA_H_

#include <algorithm>
#include <cstdint>
#include <limits>
#include <memory>
#include <unordered_map>
#include <vector>

#include "nlp/fst/openfst.h"
#include "speech/portable/compat/logging.h"

namespace nlp_fst::grm_utils::internal {

// A data class for fst::LabelReachable.
template <class Alpha>
class CompactLabelReachableData {
 public:
  using LabelIntervalSet = fst::IntervalSet<int32_t>;
  using Interval = LabelIntervalSet::Interval;

  explicit CompactLabelReachableData(bool reach_input, bool keep_relabel_data = true)
      : reach_input_(reach_input), keep_relabel_data_(keep_relabel_data) {}

  bool ReachInput() const { return reach_input_; }

  const LabelIntervalSet& GetIntervalSet(int state) const { return interval_sets_[state]; }
  int NumIntervalSets() const { return interval_sets_.size(); }
  std::vector<LabelIntervalSet>* MutableIntervalSets() { return &interval_sets_; }

  // The new numbers of the labels. Files need not have them.
  bool HaveRelabelData() const { return have_relabel_data_; }
  const std::unordered_map<int32_t, int32_t>* Label2Index() const { return &label2index_; }
  std::unordered_map<int32_t, int32_t>* MutableLabel2Index() { return &label2index_; }

  int32_t FinalLabel() const { return final_label_; }
  void SetFinalLabel(int32_t label) { final_label_ = label; }

  // Null if the stream ends too early.
  static CompactLabelReachableData* Read(std::istream& stream, const fst::FstReadOptions&) {
    const auto read = [&](auto value) {
      fst::ReadType(stream, &value);
      return value;
    };
    const bool reach_input = read(uint8_t{0}) != 0;
    const bool keep_relabel_data = read(uint8_t{0}) != 0;
    auto data = std::make_unique<CompactLabelReachableData>(reach_input, keep_relabel_data);
    data->have_relabel_data_ = keep_relabel_data;
    if (keep_relabel_data) {
      for (int64_t count = read(int64_t{0}); count > 0 && stream; --count) {
        const int32_t label = read(int32_t{0});
        data->label2index_[label] = read(int32_t{0});
      }
    }
    data->final_label_ = read(int32_t{0});
    for (int64_t states = read(int64_t{0}); states > 0 && stream; --states) {
      std::vector<Interval>* intervals = data->interval_sets_.emplace_back().MutableIntervals();
      for (Alpha count = read(Alpha{0}); count > 0 && stream; --count) {
        const Alpha begin = read(Alpha{0});
        intervals->emplace_back(begin, read(Alpha{0}));
      }
    }
    return stream ? data.release() : nullptr;
  }

  // Sets the stream's failbit if an interval doesn't fit Alpha.
  bool Write(std::ostream& stream, const fst::FstWriteOptions&) const {
    fst::WriteType(stream, reach_input_);
    fst::WriteType(stream, keep_relabel_data_);
    if (keep_relabel_data_) fst::WriteType(stream, label2index_);
    // Without an end to any path, LabelReachable sets no label for it.
    fst::WriteType(stream, std::max(final_label_, 0));
    fst::WriteType(stream, static_cast<int64_t>(interval_sets_.size()));
    const auto write = [&](int64_t number) {
      if (number < 0 || number > std::numeric_limits<Alpha>::max()) return false;
      fst::WriteType(stream, static_cast<Alpha>(number));
      return true;
    };
    for (const LabelIntervalSet& set : interval_sets_) {
      bool fits = write(set.Size());
      for (const Interval* it = set.Intervals(); fits && it != set.Intervals() + set.Size(); ++it) {
        fits = write(it->begin) && write(it->end);
      }
      if (!fits) {
        LOG(ERROR) << "Can't fit interval set into an AlphaType.";
        stream.setstate(std::ios::failbit);
        return false;
      }
    }
    return true;
  }

 private:
  bool reach_input_;
  bool keep_relabel_data_;
  bool have_relabel_data_ = true;
  int32_t final_label_ = fst::kNoLabel;
  std::unordered_map<int32_t, int32_t> label2index_;
  std::vector<LabelIntervalSet> interval_sets_;
};

}  // namespace nlp_fst::grm_utils::internal

#endif  // NLP_FST_COMPACT_LABEL_REACHABLE_DATA_H_
