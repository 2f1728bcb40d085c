// Lexicon: where the words come from.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_

#include <string>
#include <vector>

#include "speech/tts/engine/phonology/base/lexical_word.h"

namespace speech::tts {

// Finds words by identifier, which is unique, and by spelling, which several can share. Both
// are compared byte by byte: a caller who wants to ignore case asks for the text in lower case.
class Lexicon {
 public:
  virtual ~Lexicon() = default;

  // False when there is no such word; what the result then holds depends on the lexicon.
  virtual bool GetWord(const std::string& word_id, LexicalWord* word) const = 0;
  virtual bool GetWordsFromSpelling(const std::string& spelling,
                                    std::vector<LexicalWord>* words) const = 0;

  virtual bool ContainsWordId(const std::string& word_id) const = 0;
  virtual bool ContainsSpelling(const std::string& spelling) const = 0;

  // The number of words, or -1 if the lexicon doesn't count them.
  virtual int Size() const = 0;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_
