// OpenFst's algorithms over the standard arc, compiled once.
//
// They are templates of which each use takes the compiler up to a minute, so call these
// functions instead, and add here what is missing.

#ifndef NLP_FST_OPERATIONS_H_
#define NLP_FST_OPERATIONS_H_

#include <iosfwd>
#include <memory>
#include <string>

#include "nlp/fst/openfst.h"

namespace nlp_fst {

// Reads a transducer of any registered type. Null if it is damaged; the log then has the
// cause and the name of the source.
std::unique_ptr<fst::StdFst> ReadFst(std::istream& stream, const std::string& source);

// The operations return false, and leave *result without states, if OpenFst reports an error.

// The paths of `left` continued by those of `right`, without useless states; looks ahead where
// one of the two can. One of them must be sorted by the labels between them. Any number of
// threads may compose the same transducers.
bool Compose(const fst::StdFst& left, const fst::StdFst& right, fst::StdVectorFst* result);

// The path of the lowest weight. No states if there is none.
bool ShortestPath(const fst::StdFst& fst, fst::StdVectorFst* result);

}  // namespace nlp_fst

#endif  // NLP_FST_OPERATIONS_H_
