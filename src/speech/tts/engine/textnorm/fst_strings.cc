#include "speech/tts/engine/textnorm/fst_strings.h"

#include <cstdint>

#include "nlp/fst/operations.h"

namespace speech::tts {

fst::StdVectorFst StringToFst(StringPiece text) {
  const auto* const bytes = reinterpret_cast<const uint8_t*>(text.data());
  return LabelsToFst({bytes, bytes + text.size()});
}

fst::StdVectorFst LabelsToFst(const std::vector<int>& labels) {
  fst::StdVectorFst fst;
  fst.AddStates(labels.size() + 1);
  fst.SetStart(0);
  for (size_t i = 0; i < labels.size(); ++i) {
    fst.AddArc(i, fst::StdArc(labels[i], labels[i], 0, i + 1));
  }
  fst.SetFinal(labels.size(), 0);
  return fst;
}

bool FstToString(const fst::StdFst& fst, FstSide side, std::string* text) {
  fst::StdVectorFst path;
  if (!nlp_fst::ShortestPath(fst, &path) || path.Start() == fst::kNoStateId) return false;
  text->clear();
  for (const int label : PathLabels(path, side)) *text += static_cast<char>(label);
  return true;
}

std::vector<int> PathLabels(const fst::StdVectorFst& path, FstSide side) {
  std::vector<int> labels;
  for (int state = path.Start(); state != fst::kNoStateId && path.NumArcs(state) > 0;) {
    const fst::StdArc arc = fst::ArcIterator<fst::StdVectorFst>(path, state).Value();
    const int label = side == FstSide::kInput ? arc.ilabel : arc.olabel;
    if (label != 0) labels.push_back(label);
    state = arc.nextstate;
  }
  return labels;
}

}  // namespace speech::tts
