#include "speech/tts/engine/textnorm/japanese/tokenizer/japanese_transliterator.h"

#include "base/strings/case.h"
#include "base/strings/strcat.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/textnorm/japanese/tts_utils.h"

namespace speech::tts {

using japanese::TTSUtils;

JapaneseTransliterator::JapaneseTransliterator(const GrmManager& grm)
    : GrmAlgorithm("japanese_transliterator", &grm) {}

bool JapaneseTransliterator::Run(Utterance* utterance, bool diagnostics) const {
  TextnormDiagnostics* const notes = GetDiagnostics(utterance, diagnostics);
  for (Token& token : *utterance->mutable_linguistic()->mutable_tokens()) {
    if (token.type() != Token::SEMIOTIC_CLASS || token.skip() || !token.has_verbatim() ||
        !ShouldTransliterate(token.verbatim())) {
      continue;
    }
    std::string reading;
    if (!Transliterate(token.verbatim(), &reading, notes) || reading.empty()) {
      LOG(WARNING) << "Could not transliterate [" << token.verbatim() << "]";
      continue;
    }
    token.set_type(Token::WORD);
    token.set_next_space(true);
    token.set_wordid(StrCat(reading, "_", TTSUtils::AccentTypeOfAdoptedWord(reading)));
    token.set_spelling(reading);
  }
  return true;
}

bool JapaneseTransliterator::ShouldTransliterate(const std::string& word) {
  return (word.size() > 4 && TTSUtils::IsAllAlphabets(word)) ||
         (word.size() > 2 && TTSUtils::IsProperNounInAlphabets(word));
}

bool JapaneseTransliterator::Transliterate(const std::string& word, std::string* reading,
                                           TextnormDiagnostics* diagnostics) const {
  std::string lower = word, phonemes;
  LowerString(&lower);
  return RewriteBytes("ROMAJI", lower, reading, diagnostics) ||
         (RewriteBytes("EN_TO_JA_PHONEMES", lower, &phonemes, diagnostics) &&
          RewriteBytes("JA_PHONEMES_TO_HIRAGANA", phonemes, reading, diagnostics));
}

}  // namespace speech::tts
