// MarisaPronunciationCoder: the pronunciations of a lexicon's words, stored once for all words
// that share them and have the same syntax. These also share a pronunciation key.
//
// marisa_pronunciation_coder.cc explains the record.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_MARISA_PRONUNCIATION_CODER_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_MARISA_PRONUNCIATION_CODER_H_

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "speech/tts/engine/file_resource.h"
#include "speech/tts/engine/phonology/base/phonology.h"
#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"
#include "speech/tts/engine/phonology/lexicon/pronunciation_char_mapping.h"
#include "speech/tts/public/lexicon.pb.h"
#include "speech/velko/engine/common/core/marisa_dictionary.h"

namespace speech::tts::internal {

class MarisaPronunciationCoder {
 public:
  // Takes up all words, and adds their pronunciation keys to the map, by identifier.
  bool Build(const Phonology& phonology, const FlexibleLexicon& lexicon,
             std::map<std::string, uint32_t>* keys);

  // Gives the pronunciations as texts. Any number of threads may call it at the same time.
  bool DecodePronunciations(uint32_t key, std::vector<std::string>* pronunciations,
                            LexiconProto_Entry_Syntax* syntax) const;

  // Uses the record where it stands if the file lies in memory, which must then stay.
  bool Load(FileResource* file);
  bool Save(FileResource* file) const;
  uint32_t SizeInBytes() const { return prons_.SizeInBytes() + phone_mapping_.SizeInBytes(); }

 private:
  bool Encode(const LexicalWord& word, std::string* code) const;
  int SyntaxValueOffset() const { return static_cast<int>(phone_mapping_.size()) + 1; }

  velko::MarisaDictionary prons_;
  PronunciationCharMapping phone_mapping_;
};

}  // namespace speech::tts::internal

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_MARISA_PRONUNCIATION_CODER_H_
