#include "speech/tts/engine/textnorm/fst_strings.h"

#include "nlp/fst/operations.h"

namespace speech::tts {

fst::StdVectorFst StringToFst(StringPiece text) { return nlp_fst::TextPath(text).ToFst(); }

fst::StdVectorFst LabelsToFst(const std::vector<int>& labels) {
  nlp_fst::TextPath path;
  for (const int label : labels) path.arcs.push_back({label, label, 0});
  return path.ToFst();
}

bool FstToString(const fst::StdFst& fst, FstSide side, std::string* text) {
  nlp_fst::TextPath path;
  if (!nlp_fst::ShortestPath(fst, &path)) return false;
  *text = side == FstSide::kInput ? path.Input() : path.Output();
  return true;
}

}  // namespace speech::tts
