// Checks of transducer files, for code that allocates before it reads, or believes what it reads.

#ifndef NLP_FST_STREAM_CHECKS_H_
#define NLP_FST_STREAM_CHECKS_H_

#include <cstdint>
#include <iosfwd>

#include "nlp/fst/openfst.h"

namespace nlp_fst::internal {

// How many bytes follow in the stream. One that can't seek, such as a pipe, has no limit.
int64_t BytesLeft(std::istream& stream);

// Whether the file has all texts of the header that follows and of its symbol tables: OpenFst 1.8
// makes room for a text before it reads it. The stream stays there.
bool TextsFit(std::istream& stream);

// For OpenFst's own types, which believe their files: whether the arcs of the states follow one
// another and the file has them all. The stream stands behind the header and the symbol tables, and
// stays there.
bool StatesFit(std::istream& stream, const fst::FstHeader& header);

}  // namespace nlp_fst::internal

#endif  // NLP_FST_STREAM_CHECKS_H_
