// LexiconHelper: questions to the lexicon entries that come with a sentence.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_HELPER_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_HELPER_H_

#include <google/protobuf/repeated_field.h>

#include <algorithm>
#include <string>

#include "speech/tts/public/lexicon.pb.h"

namespace speech::tts {

struct LexiconHelper {
  static bool ContainsWordId(const google::protobuf::RepeatedPtrField<LexiconProto_Entry>& entries,
                             const std::string& word_id) {
    return std::any_of(entries.begin(), entries.end(),
                       [&](const LexiconProto_Entry& entry) { return entry.id() == word_id; });
  }
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_HELPER_H_
