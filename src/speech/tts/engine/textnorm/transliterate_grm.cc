#include "speech/tts/engine/textnorm/transliterate_grm.h"

#include <algorithm>
#include <utility>

#include "base/strings/ascii.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/i18n/unicode_utils.h"
#include "speech/tts/engine/phonology/lexicon/lexicon_helper.h"
#include "speech/tts/engine/utterance/linguistic_structure_helper.h"
#include "speech/tts/engine/utterance/token_type.h"

namespace speech::tts {
namespace {

constexpr char kDefaultRule[] = "TRANS";

bool CanBeTransliterated(const Word& word, const Sentence& request) {
  const std::string& spelling = word.spelling();
  return word.type() == Word::EXL && spelling.size() > 1 &&
         std::all_of(spelling.begin(), spelling.end(), ascii_islower) &&
         !LexiconHelper::ContainsSpelling(request.entry(), spelling);
}

}  // namespace

TransliterateGrm::TransliterateGrm(const GrmManager& grm, const TextnormParams& params,
                                   const Lexicon& lexicon)
    : GrmAlgorithm("transliterate_grm", &grm, kDefaultRule), lexicon_(lexicon) {
  for (const FstRule& rule : params.translit_rule()) rules_.push_back(rule.name());
  if (rules_.empty()) rules_.push_back(kDefaultRule);
}

bool TransliterateGrm::Run(Utterance* utterance, bool diagnostics) const {
  TextnormDiagnostics* const notes = GetDiagnostics(utterance, diagnostics);
  for (Word& word : *utterance->mutable_linguistic()->mutable_words()) {
    std::string respelled;
    if (!CanBeTransliterated(word, utterance->sentence()) ||
        !Transliterate(word.spelling(), &respelled, notes)) {
      continue;
    }
    word.set_spelling(respelled);
    word.clear_id();
    SetWordType(lexicon_, &word);
  }
  VLOG(1) << "Transliterate: Words\n"
          << LinguisticStructureHelper(*utterance).WordsToString() << "\n\n";
  return true;
}

// All results of a rule go on to the next one: the best of them may lead nowhere.
bool TransliterateGrm::Transliterate(const std::string& word, std::string* respelled,
                                     TextnormDiagnostics* diagnostics) const {
  fst::StdVectorFst results = StringToFst(word);
  for (const std::string& rule : rules_) {
    fst::StdVectorFst rewritten;
    if (!Rewrite(rule, results, &rewritten, diagnostics)) {
      LOG(ERROR) << "Failed to rewrite \"" << word << "\" using rule \"" << rule << "\"!";
      return false;
    }
    results = std::move(rewritten);
  }
  std::string best;
  return FstToString(results, &best) && UnicodeUtils::Utf8NormalizeToNFC(best, respelled);
}

}  // namespace speech::tts
