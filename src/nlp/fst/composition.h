// OpenFst's composition for the usual case, several times as fast and in less memory.

#ifndef NLP_FST_COMPOSITION_H_
#define NLP_FST_COMPOSITION_H_

#include <cstdint>

#include "nlp/fst/openfst.h"

namespace nlp_fst::internal {

// The paths of `left` continued by those of `right`, without useless states. States, arcs and their
// order are those that OpenFst gives, on which it depends which of several equal paths is the best
// one. `right` must be known to be sorted by its input labels, and none of them look ahead. False
// if there are more than `max_states`, useless ones included.
bool ComposeSorted(const fst::StdFst& left, const fst::StdFst& right, int64_t max_states,
                   fst::StdVectorFst* result);

}  // namespace nlp_fst::internal

#endif  // NLP_FST_COMPOSITION_H_
