// A check of sizes in transducer files, for code that allocates before it reads.

#ifndef NLP_FST_STREAM_CHECKS_H_
#define NLP_FST_STREAM_CHECKS_H_

#include <cstdint>
#include <iosfwd>

namespace nlp_fst::internal {

// How many bytes follow in the stream. One that can't seek, such as a pipe, has no limit.
int64_t BytesLeft(std::istream& stream);

}  // namespace nlp_fst::internal

#endif  // NLP_FST_STREAM_CHECKS_H_
