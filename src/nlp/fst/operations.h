// OpenFst's algorithms over the standard arc, compiled once.
//
// They are templates of which each use takes the compiler up to a minute, so call these
// functions instead, and add here what is missing.

#ifndef NLP_FST_OPERATIONS_H_
#define NLP_FST_OPERATIONS_H_

#include <utility>
#include <vector>

#include "nlp/fst/openfst.h"
#include "nlp/fst/text_path.h"

namespace nlp_fst {

// The operations return false, and leave *result without states, if OpenFst reports an error.
// Compositions also fail, and log it, when there are more states than any text needs.

// The paths of `left` continued by those of `right`, without useless states; looks ahead where
// one of the two can. One of them must be sorted by the labels between them. Any number of
// threads may compose the same transducers.
bool Compose(const fst::StdFst& left, const fst::StdFst& right, fst::StdVectorFst* result);

// The same with a pushdown transducer on the right: some of its labels are brackets, which have
// to nest on each path and are no part of the texts. The right transducer must be sorted by its
// input labels. With two stacks, `stacks` has 1 or 2 for each pair of brackets, and only those on
// the same stack have to nest; with one it is empty.
using Brackets = std::vector<std::pair<int, int>>;
bool ComposePushdown(const fst::StdFst& left, const fst::StdFst& right, const Brackets& brackets,
                     const std::vector<int>& stacks, fst::StdVectorFst* result);

// Each path of `left` with each path of `right` after it.
bool Concat(const fst::StdFst& left, const fst::StdFst& right, fst::StdVectorFst* result);

// The paths of both.
bool Union(const fst::StdFst& left, const fst::StdFst& right, fst::StdVectorFst* result);

// Leads arcs past states that only go on without writing anything, so that a transducer that reads
// what this one writes goes through fewer of them. What is read there gets lost.
void SkipSilentStates(fst::StdVectorFst* fst);

// The path of the lowest weight. False, with an empty path, if there is none.
bool ShortestPath(const fst::StdFst& fst, TextPath* result);

// The path of the lowest weight through transducers that each read what the one before writes. They
// are composed only as far as the search gets, which trusts that weights are not negative: it ends
// with the first path that no other could then beat. From the second on, they must be sorted by
// their input labels.
bool ShortestPathThrough(const std::vector<const fst::StdFst*>& chain, TextPath* result);

// The smallest deterministic form of an acceptor without weights. Its arcs are sorted.
bool Minimize(const fst::StdFst& acceptor, fst::StdVectorFst* result);

}  // namespace nlp_fst

#endif  // NLP_FST_OPERATIONS_H_
