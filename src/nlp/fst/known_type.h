#ifndef NLP_FST_KNOWN_TYPE_H_
#define NLP_FST_KNOWN_TYPE_H_

#include "nlp/fst/openfst.h"

namespace nlp_fst::internal {

// Calls f with the transducer, as a StdConstFst if it is one. Grammars mostly are, and the
// iterators of that type take a fraction of the time: worth it for passes over all arcs.
template <class F>
auto WithKnownType(const fst::StdFst& fst, const F& f) {
  const auto* const known = dynamic_cast<const fst::StdConstFst*>(&fst);
  return known == nullptr ? f(fst) : f(*known);
}

}  // namespace nlp_fst::internal

#endif  // NLP_FST_KNOWN_TYPE_H_
