#include "nlp/fst/operations.h"

#include <exception>
#include <istream>

#include "speech/portable/compat/logging.h"

namespace nlp_fst {
namespace {

bool Succeeded(fst::StdVectorFst* result) {
  if (!result->Properties(fst::kError, false)) return true;
  result->DeleteStates();
  return false;
}

// Whether all arcs lead to states. OpenFst doesn't ask when it reads its standard type.
bool ArcsFit(const fst::StdVectorFst& fst) {
  const int num_states = fst.NumStates();
  if (fst.Start() < fst::kNoStateId || fst.Start() >= num_states) return false;
  for (int state = 0; state < num_states; ++state) {
    for (fst::ArcIterator<fst::StdVectorFst> arcs(fst, state); !arcs.Done(); arcs.Next()) {
      const int next = arcs.Value().nextstate;
      if (next < 0 || next >= num_states) return false;
    }
  }
  return true;
}

}  // namespace

std::unique_ptr<fst::StdFst> ReadFst(std::istream& stream, const std::string& source) {
  std::unique_ptr<fst::StdFst> fst;
  try {
    // OpenFst believes the sizes in a file, and would go on for long after its end.
    stream.exceptions(std::ios::badbit | std::ios::failbit | std::ios::eofbit);
    fst.reset(fst::StdFst::Read(stream, fst::FstReadOptions(source)));
  } catch (const std::exception& e) {  // the file has ended, or there is no memory for a size
    LOG(ERROR) << "ReadFst: " << e.what();
  }
  stream.exceptions(std::ios::goodbit);
  const auto* vector_fst = dynamic_cast<const fst::StdVectorFst*>(fst.get());
  if (vector_fst != nullptr && !ArcsFit(*vector_fst)) fst.reset();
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

bool ComposePushdown(const fst::StdFst& left, const fst::StdFst& right, const Brackets& brackets,
                     const std::vector<int>& stacks, fst::StdVectorFst* result) {
  const std::unique_ptr<fst::StdFst> own_left(left.Copy(/*safe=*/true));
  const std::unique_ptr<fst::StdFst> own_right(right.Copy(/*safe=*/true));
  if (stacks.empty()) {
    fst::Compose(*own_left, *own_right, brackets, result,
                 fst::PdtComposeOptions(true, fst::EXPAND_FILTER));
  } else {
    fst::Compose(*own_left, *own_right, brackets, stacks, result,
                 fst::MPdtComposeOptions(true, fst::EXPAND_FILTER));
  }
  return Succeeded(result);
}

bool Concat(const fst::StdFst& left, const fst::StdFst& right, fst::StdVectorFst* result) {
  *result = left;
  fst::Concat(result, right);
  return Succeeded(result);
}

bool Union(const fst::StdFst& left, const fst::StdFst& right, fst::StdVectorFst* result) {
  *result = left;
  fst::Union(result, right);
  return Succeeded(result);
}

bool ShortestPath(const fst::StdFst& fst, fst::StdVectorFst* result) {
  fst::ShortestPath(fst, result);
  return Succeeded(result);
}

bool ShortestPathThrough(const std::vector<const fst::StdFst*>& chain, fst::StdVectorFst* result) {
  std::unique_ptr<const fst::StdFst> composed(chain[0]->Copy(/*safe=*/true));
  for (size_t i = 1; i < chain.size(); ++i) {
    const std::unique_ptr<const fst::StdFst> next(chain[i]->Copy(/*safe=*/true));
    composed = std::make_unique<fst::StdComposeFst>(*composed, *next, fst::CacheOptions(true, 0));
  }
  using Queue = fst::NaturalShortestFirstQueue<int, fst::TropicalWeight>;
  std::vector<fst::TropicalWeight> distances;
  Queue queue(distances);
  fst::ShortestPathOptions<fst::StdArc, Queue, fst::AnyArcFilter<fst::StdArc>> options(
      &queue, fst::AnyArcFilter<fst::StdArc>());
  options.first_path = true;
  fst::ShortestPath(*composed, result, &distances, options);
  return Succeeded(result);
}

bool Minimize(const fst::StdFst& acceptor, fst::StdVectorFst* result) {
  fst::StdVectorFst without_epsilons(acceptor);
  fst::RmEpsilon(&without_epsilons);
  fst::Determinize(without_epsilons, result);
  fst::Minimize(result);
  fst::ArcSort(result, fst::StdILabelCompare());
  return Succeeded(result);
}

}  // namespace nlp_fst
