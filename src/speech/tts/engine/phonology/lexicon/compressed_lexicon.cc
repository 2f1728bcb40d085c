#include "speech/tts/engine/phonology/lexicon/compressed_lexicon.h"

namespace speech::tts {

std::vector<internal::StoredWord> CompressedLexicon::FindSpelling(
    const std::string& spelling) const {
  std::vector<internal::StoredWord> words = tables_.FindSpelling(spelling, "");
  // Files of the first generation.
  if (words.empty() && !spelling.empty()) words = tables_.FindSpelling(spelling, "0");
  return words;
}

bool CompressedLexicon::ContainsSpelling(const std::string& spelling) const {
  return CompiledLexicon::ContainsSpelling(spelling) || tables_.IsRemoved(spelling);
}

}  // namespace speech::tts
