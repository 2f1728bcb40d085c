// BinaryLexicon: a compiled lexicon that keeps all words under their own identifiers.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_BINARY_LEXICON_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_BINARY_LEXICON_H_

#include <cstdint>
#include <string>
#include <vector>

#include "speech/tts/engine/phonology/lexicon/compiled_lexicon.h"
#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"
#include "speech/velko/engine/common/core/marisa_dictionary.h"
#include "speech/velko/engine/common/core/shrunk_array_storage.h"

namespace speech::tts {

class BinaryLexicon : public CompiledLexicon {
 public:
  explicit BinaryLexicon(const Phonology& phonology) : CompiledLexicon(kBinary, phonology) {}

  // Fills a new lexicon. No identifier may be empty or end with "?".
  bool Compile(const FlexibleLexicon& lexicon);

 private:
  bool FindWord(const std::string& word_id, uint32_t* pronunciation_key) const override;
  std::vector<internal::StoredWord> FindSpelling(const std::string& spelling) const override;
  bool DecodeWord(uint32_t pronunciation_key, internal::SpokenWord* word) const override {
    return pron_coder_.Decode(pronunciation_key, word);
  }
  bool LoadTables(FileResource* file) override;
  bool SaveTables(FileResource* file) const override;

  internal::MarisaPronunciationCoder pron_coder_;
  velko::MarisaDictionary dict_;
  velko::ShrunkArrayStorage id_mappings_;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_BINARY_LEXICON_H_
