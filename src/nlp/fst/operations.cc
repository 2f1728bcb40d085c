#include "nlp/fst/operations.h"

#include <exception>

#include "nlp/fst/stream_checks.h"
#include "speech/portable/compat/logging.h"

namespace nlp_fst {
namespace {

bool Succeeded(fst::StdVectorFst* result) {
  if (!result->Properties(fst::kError, false)) return true;
  result->DeleteStates();
  return false;
}

}  // namespace

std::unique_ptr<fst::StdFst> ReadFst(std::istream& stream, const std::string& source) {
  std::unique_ptr<fst::StdFst> fst;
  if (internal::HeaderTextsFit(stream)) {
    try {
      fst.reset(fst::StdFst::Read(stream, fst::FstReadOptions(source)));
    } catch (const std::exception& e) {  // no memory for the sizes that a file claims
      LOG(ERROR) << "ReadFst: " << e.what();
    }
  }
  if (fst == nullptr) LOG(ERROR) << "Cannot read the transducer " << source;
  return fst;
}

bool Compose(const fst::StdFst& left, const fst::StdFst& right, fst::StdVectorFst* result) {
  // Some types cache what they unpack. The copies share all but the cache.
  const std::unique_ptr<fst::StdFst> own_left(left.Copy(/*safe=*/true));
  const std::unique_ptr<fst::StdFst> own_right(right.Copy(/*safe=*/true));
  *result = fst::StdComposeFst(*own_left, *own_right, fst::CacheOptions(true, 0));
  fst::Connect(result);
  return Succeeded(result);
}

bool ShortestPath(const fst::StdFst& fst, fst::StdVectorFst* result) {
  fst::ShortestPath(fst, result);
  return Succeeded(result);
}

}  // namespace nlp_fst
