#include "nlp/fst/stream_checks.h"

#include <istream>
#include <limits>

namespace nlp_fst::internal {
namespace {

// Type "const": a final weight, the number of the first arc, and three counts of arcs: all of them,
// without input labels, without output labels.
bool ConstStatesFit(std::istream& stream, const fst::FstHeader& header) {
  int64_t num_arcs = 0;
  for (int64_t state = 0; state < header.NumStates(); ++state) {
    uint32_t record[5];
    if (!stream.read(reinterpret_cast<char*>(record), sizeof(record))) return false;
    if (record[1] != num_arcs) return false;
    num_arcs += record[2];
  }
  return num_arcs == header.NumArcs();
}

// Types with elements of any number for each state: the numbers of the states' first elements.
bool CompactStatesFit(std::istream& stream, const fst::FstHeader& header) {
  uint32_t last = 0;
  for (int64_t state = 0; state <= header.NumStates(); ++state) {
    uint32_t first = 0;
    if (!fst::ReadType(stream, &first) || first < last || (state == 0 && first != 0)) return false;
    last = first;
  }
  return true;
}

}  // namespace

int64_t BytesLeft(std::istream& stream) {
  const auto position = stream.tellg();
  if (position < 0) return std::numeric_limits<int64_t>::max();
  stream.seekg(0, std::ios::end);
  const auto end = stream.tellg();
  stream.seekg(position);
  return end - position;
}

bool StatesFit(std::istream& stream, fst::FstHeader header) {
  const std::string& type = header.FstType();
  const bool is_const = type == "const";
  const bool is_compact = type == "compact_acceptor" || type == "compact_unweighted" ||
                          type == "compact_unweighted_acceptor";
  if (!is_const && !is_compact) return true;
  const auto position = stream.tellg();
  const bool is_aligned = header.Version() == 1 || header.GetFlags() & fst::FstHeader::IS_ALIGNED;
  if (is_aligned && !fst::AlignInput(stream)) return false;
  const bool fit = is_const ? ConstStatesFit(stream, header) : CompactStatesFit(stream, header);
  stream.seekg(position);
  return fit;
}

}  // namespace nlp_fst::internal
