#include "speech/tts/engine/textnorm/fst_strings.h"

#include <cstdint>

#include "nlp/fst/operations.h"

namespace speech::tts {

fst::StdVectorFst StringToFst(StringPiece text) {
  fst::StdVectorFst fst;
  fst.AddStates(text.size() + 1);
  fst.SetStart(0);
  for (size_t i = 0; i < text.size(); ++i) {
    const uint8_t label = text[i];
    fst.AddArc(i, fst::StdArc(label, label, 0, i + 1));
  }
  fst.SetFinal(text.size(), 0);
  return fst;
}

bool FstToString(const fst::StdFst& fst, FstSide side, std::string* text) {
  fst::StdVectorFst path;
  if (!nlp_fst::ShortestPath(fst, &path) || path.Start() == fst::kNoStateId) return false;
  text->clear();
  for (int state = path.Start(); path.NumArcs(state) > 0;) {
    const fst::StdArc arc = fst::ArcIterator<fst::StdVectorFst>(path, state).Value();
    const int label = side == FstSide::kInput ? arc.ilabel : arc.olabel;
    if (label != 0) *text += static_cast<char>(label);
    state = arc.nextstate;
  }
  return true;
}

}  // namespace speech::tts
