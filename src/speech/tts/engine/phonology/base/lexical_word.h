// The words of a lexicon, with their pronunciations cut into syllables.
//
// A pronunciation is written as the names of its phonemes between blanks. A vowel is followed
// by its stress as one digit, and "." separates syllables:
//
//   h e0 . l o1
//
// Which tokens are vowels tells the list of legal vowels, which holds each in all forms that
// it may take there: "e0", "e1", ... Whatever reads a text needs that list; it belongs to a
// phonology or a lexicon and must outlive the entries.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_BASE_LEXICAL_WORD_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_BASE_LEXICAL_WORD_H_

#include <map>
#include <string>
#include <vector>

#include "speech/tts/public/lexicon.pb.h"

namespace speech::tts {

// The name of silence: as a phoneme, as a vowel and as a word.
inline constexpr char kSilence[] = "sil";

// A vowel with the consonants around it. Stresses are values of `Stress`, -1 when not known.
// Silence is a syllable with that vowel.
class LexicalSyllable {
 public:
  explicit LexicalSyllable(const std::vector<std::string>* legal_vowels = nullptr)
      : legal_vowels_(legal_vowels) {}

  const std::vector<std::string>& onset() const { return onset_; }
  const std::string& vowel() const { return vowel_; }
  const std::vector<std::string>& coda() const { return coda_; }
  int stress() const { return stress_; }
  void set_onset(std::vector<std::string> onset) { onset_ = std::move(onset); }
  void set_vowel(const std::string& vowel) { vowel_ = vowel; }
  void set_coda(std::vector<std::string> coda) { coda_ = std::move(coda); }
  void set_stress(int stress) { stress_ = stress; }
  void Clear();

  // All names in order, without stress.
  std::vector<std::string> phonemes() const;

  // "h e0". An unknown stress and that of silence are left out.
  std::string ToString(bool with_stress = true) const;
  // Reads such a text. If that fails, the syllable is empty, and the reason goes to `error` or,
  // without it, to the log.
  bool FromString(const std::string& text, std::string* error = nullptr);

  bool IsEqual(const LexicalSyllable& other) const;

 private:
  std::vector<std::string> onset_;
  std::string vowel_;
  std::vector<std::string> coda_;
  int stress_ = -1;
  const std::vector<std::string>* legal_vowels_;
};

class LexicalPronunciation {
 public:
  explicit LexicalPronunciation(const std::vector<std::string>* legal_vowels = nullptr)
      : legal_vowels_(legal_vowels) {}

  int syllable_size() const { return static_cast<int>(syllables_.size()); }
  const LexicalSyllable& syllable(int i) const { return syllables_[i]; }
  LexicalSyllable& syllable(int i) { return syllables_[i]; }
  int stress(int i) const { return syllables_[i].stress(); }
  std::vector<int> stresses() const;

  void add_syllable(const LexicalSyllable& syllable) { syllables_.push_back(syllable); }
  // These return the new, empty syllable, which moves when the pronunciation changes again.
  LexicalSyllable* add_syllable();
  LexicalSyllable* add_syllable_to_front();
  void remove_syllable(int i) { syllables_.erase(syllables_.begin() + i); }
  void Clear() { syllables_.clear(); }

  // All names in order. With stress, every vowel is followed by it, also by -1.
  std::vector<std::string> phonemes(bool with_stress = false) const;
  // The texts of the syllables, without "." between them.
  std::string phoneme_string(bool with_stress = false) const;

  std::string ToString() const;
  // Reads what ToString() writes. If that fails, the syllables before the fault stay, and the
  // reason goes to `error` or, without it, to the log.
  bool FromString(const std::string& text, std::string* error = nullptr);

  bool IsEqual(const LexicalPronunciation& other) const;

 private:
  std::vector<LexicalSyllable> syllables_;
  const std::vector<std::string>* legal_vowels_;
};

// Words that are neither function words nor letters nor silence. Unknown values count as
// content.
bool IsContent(unsigned syntax);
// The value's name, empty for an unknown value.
std::string LexiconSyntaxToString(unsigned syntax);

// An entry of a lexicon: pronunciations and spellings, each under an identifier such as
// "en-US.0" and "en.0".
class LexicalWord {
 public:
  explicit LexicalWord(const std::vector<std::string>* legal_vowels = nullptr)
      : legal_vowels_(legal_vowels) {}

  const std::string& wordid() const { return wordid_; }
  const std::string& comment() const { return comment_; }
  LexiconProto_Entry_Syntax syntax() const { return syntax_; }
  const LexiconProto_Morphology& morphology() const { return morphology_; }
  void set_wordid(const std::string& wordid) { wordid_ = wordid; }
  void set_comment(const std::string& comment) { comment_ = comment; }
  void set_syntax(LexiconProto_Entry_Syntax syntax) { syntax_ = syntax; }
  LexiconProto_Morphology* mutable_morphology() { return &morphology_; }
  // Only the legal vowels stay.
  void Clear();

  bool IsContentWord() const { return IsContent(syntax_); }
  bool IsFunctionWord() const;
  bool IsForeign() const;
  bool IsLetter() const;

  const std::map<std::string, LexicalPronunciation>& p() const { return pronunciations_; }
  const std::map<std::string, std::string>& s() const { return spellings_; }
  int p_size() const { return static_cast<int>(pronunciations_.size()); }
  int s_size() const { return static_cast<int>(spellings_.size()); }
  std::vector<std::string> pronunciationids() const;
  std::vector<std::string> spellingids() const;
  bool ContainsPronunciation(const std::string& id) const { return pronunciations_.count(id) > 0; }
  bool ContainsSpelling(const std::string& id) const { return spellings_.count(id) > 0; }

  // "default" stands for the first pronunciation. What the word doesn't have is empty or null.
  const LexicalPronunciation& p(const std::string& id) const;
  LexicalPronunciation* mutable_p(const std::string& id);
  const std::string& s(const std::string& id) const;

  // These replace what is stored under the identifier.
  void SetPronunciation(const std::string& id, const LexicalPronunciation& pronunciation);
  void SetSpelling(const std::string& id, const std::string& text);
  // Only removes it if the word has the same pronunciation under another identifier.
  void SetUniquePronunciation(const std::string& id, const LexicalPronunciation& pronunciation);

  // Keep or remove the pronunciations with the text anywhere in their identifier.
  void KeepPronunciation(const std::string& part) { RemovePronunciations(part, false); }
  void RemovePronunciation(const std::string& part) { RemovePronunciations(part, true); }
  void RemovePronunciationById(const std::string& id) { pronunciations_.erase(id); }

  // One line of a text lexicon: w {id: "hello" p {id: "en-US.0" v: "h e0 . l o1"} ...}
  std::string ToString() const;
  // Reads what stands between the outer braces of such a line.
  bool FromString(const std::string& text);

  // Adds what an entry holds, as far as its identifiers begin with the prefixes. False, with
  // the reason logged, when no pronunciation or spelling does (silence needs no spelling), or
  // when a pronunciation can't be read; the word may then hold a part of the entry.
  bool FromProto(const LexiconProto_Entry& entry, const std::string& spelling_prefix = "",
                 const std::string& pronunciation_prefix = "");

 private:
  void RemovePronunciations(const std::string& part, bool containing);

  std::map<std::string, LexicalPronunciation> pronunciations_;
  std::map<std::string, std::string> spellings_;
  std::string wordid_;
  std::string comment_;
  LexiconProto_Entry_Syntax syntax_ = LexiconProto_Entry_Syntax_UNSPECIFIED;
  LexiconProto_Morphology morphology_;
  const std::vector<std::string>* legal_vowels_;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_BASE_LEXICAL_WORD_H_
