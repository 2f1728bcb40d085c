// Lexicon: how the words of the first generation are pronounced.

#ifndef SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_
#define SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_

#include <string>

namespace speech::velko {

class Lexicon {
 public:
  virtual ~Lexicon() = default;

  // A compiled lexicon numbers the variants of a word, "0". In a text they also have a language,
  // "en-US.0".
  virtual bool IsCompiled() const = 0;
  virtual bool Contains(const std::string& word_id) const = 0;
  // The phones, with blanks between them. Empty if there is no such word or variant.
  virtual std::string PronMap(const std::string& word_id, const std::string& variant) const = 0;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_
