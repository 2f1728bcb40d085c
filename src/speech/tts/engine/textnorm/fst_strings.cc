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
  nlp_fst::TextPath path;
  if (!nlp_fst::ShortestPath(fst, &path)) return false;
  *text = side == FstSide::kInput ? path.Input() : path.Output();
  return true;
}

}  // namespace speech::tts
