// Files of compiled lexicons begin with two lines of text:
//
//   TERVO_LANIQUE lexicon
//   Format 05                   or 06: see compressed_lexicon.cc and binary_lexicon.cc
//
// The tables follow at once. All numbers in them are little-endian.

#include "speech/tts/engine/phonology/lexicon/compiled_lexicon.h"

#include <utility>

#include "base/strings/strcat.h"
#include "speech/portable/compat/logging.h"

namespace speech::tts {

bool CompiledLexicon::Save(FileResource* file) const {
  const std::string header =
      StrCat("TERVO_LANIQUE lexicon\nFormat ", type_ == kCompressed ? "05" : "06", "\n");
  return file->fputs(header.c_str()) > 0 && SaveTables(file) && file->flush();
}

bool CompiledLexicon::Load(std::unique_ptr<FileResource> file) {
  file_ = std::move(file);
  Type type;
  return Check(ReadType(file_.get(), &type), "Failed to read lexicon type!") &&
         Check(type == type_, "Wrong type of lexicon!") && LoadTables(file_.get());
}

bool CompiledLexicon::Check(bool success, const char* failure) {
  if (!success) LOG(ERROR) << failure;
  return success;
}

bool CompiledLexicon::EncodePronunciations(const FlexibleLexicon& lexicon,
                                           std::map<std::string, uint32_t>* pronunciation_keys) {
  return Check(pron_coder_.Build(phonology_, lexicon, pronunciation_keys),
               "Failed to encode pronunciations");
}

bool CompiledLexicon::GetWord(const std::string& word_id, LexicalWord* word) const {
  StoredWord stored = {word_id, 0};
  if ((word_id == kSilence || FindWord(word_id, &stored.pronunciation_key)) &&
      Decode(stored, word)) {
    return true;
  }
  word->Clear();
  return false;
}

bool CompiledLexicon::GetWordsFromSpelling(const std::string& spelling,
                                           std::vector<LexicalWord>* words) const {
  words->clear();
  for (const StoredWord& stored : FindSpelling(spelling)) {
    if (Decode(stored, &words->emplace_back())) continue;
    words->clear();
    return false;
  }
  return !words->empty();
}

bool CompiledLexicon::Decode(const StoredWord& stored, LexicalWord* word) const {
  std::vector<std::string> pronunciations = {kSilence};
  LexiconProto_Entry_Syntax syntax = LexiconProto_Entry_Syntax_UNSPECIFIED;
  if (stored.word_id != kSilence &&
      !pron_coder_.DecodePronunciations(stored.pronunciation_key, &pronunciations, &syntax)) {
    return false;
  }
  *word = LexicalWord(&phonology_.legal_vowels());
  word->set_wordid(stored.word_id);
  word->SetSpelling(StrCat(phonology_.language(), ".0"), stored.word_id);
  word->set_syntax(syntax);
  int number = 0;
  for (const std::string& text : pronunciations) {
    LexicalPronunciation pronunciation(&phonology_.legal_vowels());
    if (!pronunciation.FromString(text)) return false;
    word->SetPronunciation(StrCat(phonology_.language_region(), ".", number++), pronunciation);
  }
  return true;
}

bool CompiledLexicon::ContainsWordId(const std::string& word_id) const {
  LexicalWord word;
  return GetWord(word_id, &word);
}

bool CompiledLexicon::ContainsSpelling(const std::string& spelling) const {
  return !FindSpelling(spelling).empty();
}

int CompiledLexicon::Size() const {
  LOG(ERROR) << "Unimplemented for " << (type_ == kCompressed ? "compressed" : "binary")
             << " lexicons!";
  return -1;
}

}  // namespace speech::tts
