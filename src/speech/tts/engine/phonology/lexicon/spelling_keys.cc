#include "speech/tts/engine/phonology/lexicon/spelling_keys.h"

#include "base/strings/strcat.h"
#include "speech/portable/compat/logging.h"

namespace speech::tts::internal {

std::string SpellingWithId(const std::string& spelling, uint32_t number) {
  return number == 0 ? spelling : StrCat(spelling, number);
}

std::map<std::string, const LexicalWord*> WordsBySpellingKey(const FlexibleLexicon& lexicon) {
  std::map<std::string, const LexicalWord*> words_by_key;
  for (const auto& [spelling, words] : lexicon.spelling_index()) {
    uint32_t number = 0;
    for (const LexicalWord* word : words) {
      words_by_key.emplace(SpellingWithId(spelling, number++), word);
      // Also behind the last word, where look-ups expect no key.
      const std::string next_key = SpellingWithId(spelling, number);
      if (lexicon.ContainsSpelling(next_key)) {
        LOG(WARNING) << "Spelling \"" << next_key << "\" can't be told from a word of \""
                     << spelling << "\"";
      }
    }
  }
  return words_by_key;
}

}  // namespace speech::tts::internal
