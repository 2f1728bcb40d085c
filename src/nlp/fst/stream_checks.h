// Checks of sizes in transducer files, which OpenFst allocates or reads without asking what the
// file still holds. A stream that can't seek, such as a pipe, passes them all.

#ifndef NLP_FST_STREAM_CHECKS_H_
#define NLP_FST_STREAM_CHECKS_H_

#include <cstdint>
#include <iosfwd>

namespace nlp_fst::internal {

// How many bytes follow in the stream.
int64_t BytesLeft(std::istream& stream);

// Whether the texts in the transducer's header, with which the stream continues, end before
// the stream does.
bool HeaderTextsFit(std::istream& stream);

}  // namespace nlp_fst::internal

#endif  // NLP_FST_STREAM_CHECKS_H_
