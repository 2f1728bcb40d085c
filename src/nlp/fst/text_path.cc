#include "nlp/fst/text_path.h"

namespace nlp_fst {
namespace {

std::string ToString(const std::vector<TextPath::Arc>& arcs, int TextPath::Arc::*label) {
  std::string text;
  for (const TextPath::Arc& arc : arcs) {
    if (arc.*label != 0) text += static_cast<char>(arc.*label);
  }
  return text;
}

}  // namespace

TextPath::TextPath(std::string_view text) {
  arcs.reserve(text.size());
  for (const unsigned char byte : text) arcs.push_back({byte, byte, 0});
}

fst::StdVectorFst TextPath::ToFst() const {
  fst::StdVectorFst fst;
  fst.AddStates(arcs.size() + 1);
  fst.SetStart(0);
  for (size_t i = 0; i < arcs.size(); ++i) {
    fst.AddArc(i, fst::StdArc(arcs[i].ilabel, arcs[i].olabel, arcs[i].cost, i + 1));
  }
  fst.SetFinal(arcs.size(), final_cost);
  return fst;
}

std::string TextPath::Input() const { return ToString(arcs, &Arc::ilabel); }
std::string TextPath::Output() const { return ToString(arcs, &Arc::olabel); }

}  // namespace nlp_fst
