#include "nlp/fst/stream_checks.h"

#include <istream>
#include <limits>

#include "nlp/fst/openfst.h"

namespace nlp_fst::internal {

int64_t BytesLeft(std::istream& stream) {
  const auto position = stream.tellg();
  if (position < 0) return std::numeric_limits<int64_t>::max();
  stream.seekg(0, std::ios::end);
  const auto end = stream.tellg();
  stream.seekg(position);
  return end - position;
}

bool HeaderTextsFit(std::istream& stream) {
  const auto position = stream.tellg();
  if (position < 0) return true;
  bool fit = true;
  int32_t size = 4;  // the magic number's, then those of the two texts
  for (int i = 0; i < 2 && fit; ++i) {
    stream.seekg(size, std::ios::cur);
    fit = fst::ReadType(stream, &size) && size >= 0 && size <= BytesLeft(stream);
  }
  stream.clear();
  stream.seekg(position);
  return fit;
}

}  // namespace nlp_fst::internal
