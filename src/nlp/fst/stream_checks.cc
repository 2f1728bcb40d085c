#include "nlp/fst/stream_checks.h"

#include <istream>
#include <limits>

namespace nlp_fst::internal {

int64_t BytesLeft(std::istream& stream) {
  const auto position = stream.tellg();
  if (position < 0) return std::numeric_limits<int64_t>::max();
  stream.seekg(0, std::ios::end);
  const auto end = stream.tellg();
  stream.seekg(position);
  return end - position;
}

}  // namespace nlp_fst::internal
