#include "speech/tts/engine/textnorm/pronounce/g2p_fst_decoder.h"

#include <istream>
#include <memory>
#include <utility>

#include "nlp/fst/operations.h"
#include "nlp/fst/read_fst.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/i18n/unicode_utils.h"
#include "speech/tts/engine/phonology/base/label_util.h"
#include "speech/tts/engine/phonology/base/phonotactic_grammar_compiler.h"
#include "speech/tts/engine/resource_stream_buffer.h"
#include "speech/tts/engine/textnorm/fst_strings.h"

namespace speech::tts {
bool G2pFstDecoder::Load(FileResource* file, const Phonology& phonology) {
  LOG(INFO) << "Loading FST from \"" << file->filename() << "\" ...";
  ResourceStreamBuffer buffer(file);
  std::istream stream(&buffer);
  std::unique_ptr<const fst::StdFst> loaded = nlp_fst::ReadFst(stream, file->filename());
  if (loaded == nullptr) return false;
  if (loaded->InputSymbols() == nullptr) {
    LOG(ERROR) << "FST does not contain grapheme symbols!";
    return false;
  }
  if (loaded->OutputSymbols() == nullptr) {
    LOG(ERROR) << "FST does not contain phoneme symbols!";
    return false;
  }
  if (!PhonotacticGrammarCompiler(&phonology, loaded->OutputSymbols(), &phonotactics_).Compile()) {
    LOG(ERROR) << "Failed to compile phonotactic grammar!";
    return false;
  }
  if (!loaded->Properties(fst::kILabelSorted, false)) {
    auto sorted = std::make_unique<fst::StdVectorFst>(*loaded);
    fst::ArcSort(sorted.get(), fst::ILabelCompare<fst::StdArc>());
    loaded = std::move(sorted);
  }
  fst_ = std::move(loaded);
  is_korean_ = phonology.language_region() == "ko-KR";
  LOG(INFO) << "G2P FST loaded (" << fst_->InputSymbols()->NumSymbols() << " graphemes and "
            << fst_->OutputSymbols()->NumSymbols() << " phonemes).";
  return true;
}

std::vector<std::string> G2pFstDecoder::Decode(const std::string& spelling) const {
  const fst::StdVectorFst graphemes = LabelsToFst(GraphemeLabels(spelling));
  nlp_fst::TextPath path;
  std::vector<std::string> phonemes;
  if (!nlp_fst::ShortestPathThrough({&graphemes, fst_.get(), &phonotactics_}, &path)) return {};
  for (const auto& arc : path.arcs) {
    if (arc.olabel != 0) phonemes.push_back(fst_->OutputSymbols()->Find(arc.olabel));
  }
  return phonemes;
}

std::vector<int> G2pFstDecoder::GraphemeLabels(const std::string& spelling) const {
  std::vector<int> labels;
  for (const std::string& character :
       UnicodeUtils::Utf8StringToVector(is_korean_ ? HangeulToJamo(spelling) : spelling)) {
    const auto label = fst_->InputSymbols()->Find(character);
    if (label != fst::kNoSymbol) labels.push_back(static_cast<int>(label));
  }
  return labels;
}

}  // namespace speech::tts
