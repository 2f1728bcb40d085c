// Lexicon: how the words of the first generation are spoken and written.
//
// CombinedLexicon is a text that can be edited, MarisaLexicon its compiled form. LexiconAdapter
// shows either to the newer stages.

#ifndef SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_
#define SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "speech/tts/engine/file_resource.h"
#include "speech/tts/public/lexicon.pb.h"

namespace speech::velko {

// Words have an identifier, one or more pronunciations (phones between blanks), and spellings,
// which several can share. What a lexicon doesn't have is empty.
class Lexicon {
 public:
  enum Type : int32_t { kCombined = 0, kCompressedSpellingsMarisa = 4, kUndefined = 5 };

  // Tell by its header what a file holds. Reading goes on behind that, or at the start of a text.
  // The cause is logged if that is no lexicon or, with ReadType(), none that can be read here.
  static Type ReadType(speech::tts::FileResource* file);
  static bool IsValid(speech::tts::FileResource* file);
  static const char* TypeToString(Type type);

  virtual ~Lexicon() = default;
  Type type() const { return type_; }
  bool IsCompiled() const { return type_ != kCombined; }

  virtual bool Contains(const std::string& word_id) const = 0;
  virtual bool ContainsPron(const std::string& word_id, const std::string& pron_id) const = 0;

  // A pronunciation has a number from 0 up, and an identifier: the number in a compiled lexicon,
  // "en-US.0" in a text. An error line tells of numbers that the word doesn't have.
  virtual std::string Pron(const std::string& word_id, int variant) const = 0;
  virtual std::string PronMap(const std::string& word_id, const std::string& pron_id) const = 0;
  virtual std::vector<std::string> AllProns(const std::string& word_id) const = 0;
  virtual std::map<std::string, std::string> AllPronsMap(const std::string& word_id) const = 0;
  int NumProns(const std::string& word_id) const;
  std::vector<std::string> PronAsVector(const std::string& word_id, int variant) const;
  std::vector<std::string> PronAsVector(const std::string& word_id,
                                        const std::string& pron_id) const;

  virtual std::vector<std::string> WordIdsFromSpelling(const std::string& spelling) const = 0;
  virtual bool IsValidSpelling(const std::string& spelling) const;

  // Only texts know these. Other lexicons log that and return nothing.
  virtual std::vector<std::string> AllWordIds() const;
  virtual std::vector<std::string> AllSpellings() const;
  virtual std::vector<std::string> AllSpellings(const std::string& word_id) const;
  virtual speech::tts::LexiconProto_Entry_Syntax Syntax(const std::string& word_id) const;
  virtual int Size() const;
  // The same without a message. The map is by identifier.
  virtual std::map<std::string, std::string> AllSpellingsMap(const std::string& word_id) const;
  virtual bool Morphology(const std::string& word_id,
                          speech::tts::LexiconProto_Morphology* morphology) const;

  // False, with the first difference logged, if there is one. True, with a warning, for two
  // lexicons that can't be compared.
  virtual bool CompareToOther(const Lexicon& other) const;

 protected:
  explicit Lexicon(Type type) : type_(type) {}

 private:
  Type type_;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_PHONOLOGY_LEXICON_LEXICON_H_
