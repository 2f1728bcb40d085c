#include "speech/tts/engine/textnorm/pronounce/chinese_pronounce.h"

#include <re2/re2.h>

#include <vector>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/i18n/unicode_utils.h"

namespace speech::tts {

void ChinesePronounce::FallBackPopulateEntry(const Utterance& utterance, Word* word,
                                             LexicalWord* entry,
                                             TextnormDiagnostics* diagnostics) const {
  static const auto& chinese_word = *new const RE2("\\p{Han}+");
  if (!RE2::FullMatch(word->spelling(), chinese_word)) {
    return Pronounce::FallBackPopulateEntry(utterance, word, entry, diagnostics);
  }
  LexicalPronunciation pronunciation;
  for (const std::string& character : UnicodeUtils::Utf8StringToVector(word->spelling())) {
    LexicalWord part = EmptyEntry();
    if (!FindCharacter(character, &part)) lexicon().GetWord(kSilence, &part);
    const LexicalPronunciation& syllables = VariantOrDefault(part, word->variant());
    for (int i = 0; i < syllables.syllable_size(); ++i) {
      pronunciation.add_syllable(syllables.syllable(i));
    }
  }
  entry->SetSpelling(phonology().language() + ".0", word->spelling());
  entry->SetPronunciation(phonology().language_region() + ".0", pronunciation);
  entry->set_comment("Chinese_pronounce generated");
  entry->set_wordid(word->spelling());
  word->set_id(word->spelling());
}

bool ChinesePronounce::FindCharacter(const std::string& character, LexicalWord* entry) const {
  std::vector<LexicalWord> words;
  lexicon().GetWordsFromSpelling(character, &words);
  if (words.empty()) return false;
  if (words.size() == 1) {
    *entry = words[0];
    return true;
  }
  const std::string* default_id = nullptr;  // the last one
  const auto definitions = homographs_.find(character);
  if (definitions != homographs_.end()) {
    for (const HomographDefinition& each : definitions->second) {
      if (each.is_default()) default_id = &each.wordid();
    }
  }
  if (default_id == nullptr) {
    LOG(ERROR) << "Chinese_pronounce missing default pronunciation for homograph[" << character
               << "]";
    return false;
  }
  for (const LexicalWord& word : words) {
    if (word.wordid() != *default_id) continue;
    *entry = word;
    return true;
  }
  LOG(ERROR) << "The default wordid [" << *default_id
             << "] in resolve_homographs_simple.pb for homograph [" << character
             << "] is missing from the lexicon";
  return false;
}

}  // namespace speech::tts
