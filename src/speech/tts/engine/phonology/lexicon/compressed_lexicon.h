// CompressedLexicon: the smallest form of a lexicon. Most words lose their identifier.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_COMPRESSED_LEXICON_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_COMPRESSED_LEXICON_H_

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "speech/tts/engine/phonology/lexicon/compiled_lexicon.h"
#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"
#include "speech/velko/engine/common/core/marisa_dictionary.h"
#include "speech/velko/engine/common/core/marisa_key_value_trie.h"

namespace speech::tts {

// Only fixed words keep the identifier that they had. The others are found by spelling, and have
// their pronunciation key for an identifier, which words that sound the same can share.
class CompressedLexicon : public CompiledLexicon {
 public:
  explicit CompressedLexicon(const Phonology& phonology)
      : CompiledLexicon(kCompressed, phonology) {}

  // Fills a new lexicon. Removed spellings count as known although they have no words. Adds the
  // pronunciation keys of all words to the map, by the identifiers that they had.
  bool Compile(const FlexibleLexicon& lexicon, const std::set<std::string>& fixed_word_ids,
               const std::set<std::string>& removed_spellings,
               std::map<std::string, uint32_t>* pronunciation_keys);

  bool ContainsSpelling(const std::string& spelling) const override;

 private:
  bool FindWord(const std::string& word_id, uint32_t* pronunciation_key) const override;
  std::vector<StoredWord> FindSpelling(const std::string& spelling) const override;
  bool LoadTables(FileResource* file) override;
  bool SaveTables(FileResource* file) const override;
  bool FixWords(const FlexibleLexicon& lexicon, const std::set<std::string>& word_ids,
                const std::map<std::string, uint32_t>& pronunciation_keys);

  velko::MarisaKeyValueTrie spelling_trie_;
  velko::MarisaKeyValueTrie spelling_to_fixed_wordid_trie_;
  velko::MarisaKeyValueTrie fixed_wordid_to_pron_trie_;
  velko::MarisaDictionary removed_spellings_;
  velko::MarisaDictionary fixed_wordids_;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_COMPRESSED_LEXICON_H_
