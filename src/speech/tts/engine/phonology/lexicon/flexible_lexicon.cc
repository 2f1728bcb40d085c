#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"

#include <algorithm>
#include <utility>

#include "base/strings/split.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/phonology/lexicon/lexicon_file.h"

namespace speech::tts {
namespace {

template <typename Map>
auto* FindOrNull(Map& map, const std::string& key) {
  const auto it = map.find(key);
  return it == map.end() ? nullptr : &it->second;
}

}  // namespace

bool FlexibleLexicon::Load(const LexiconProto& lexicon) {
  std::vector<std::string> former_vowels = legal_vowels_;
  if (lexicon.has_legal_vowels()) {
    legal_vowels_ = strings::Split(lexicon.legal_vowels(), ' ', strings::SkipEmpty());
  } else if (legal_vowels_.empty()) {
    LOG(ERROR) << "Flexible Lexicon must have 'legal_vowels' defined in lexicon proto";
    return false;
  }

  std::map<std::string, LexicalWord> new_words;
  for (const LexiconProto_Entry& entry : lexicon.w()) {
    if (words_.count(entry.id()) > 0 || new_words.count(entry.id()) > 0) {
      LOG(WARNING) << "Word " << entry.id() << " already in the lexicon!";
      continue;
    }
    LexicalWord word(&legal_vowels_);
    if (!word.FromProto(entry)) {
      LOG(ERROR) << "Error in reading word " << entry.id() << " from lexicon";
      legal_vowels_.swap(former_vowels);
      return false;
    }
    new_words.emplace(entry.id(), std::move(word));
  }
  for (const auto& [id, word] : new_words) AddToSpellingIndex(word);
  words_.merge(new_words);
  return true;
}

bool FlexibleLexicon::Load(FileResource* file) {
  LexiconProto lexicon;
  if (!internal::ReadTextLexicon(file, &lexicon)) return false;
  if (!Load(lexicon)) {
    LOG(ERROR) << "Error loading lexicon from " << file->filename();
    return false;
  }
  return true;
}

void FlexibleLexicon::AddToSpellingIndex(const LexicalWord& word) {
  for (const auto& [id, spelling] : word.s()) spellings_[spelling].push_back(&word);
}

void FlexibleLexicon::AddWord(const LexicalWord& word) {
  LexicalWord copy = word;  // it may be the one to replace
  RemoveWord(copy.wordid());
  const std::string id = copy.wordid();
  AddToSpellingIndex(words_.emplace(id, std::move(copy)).first->second);
}

void FlexibleLexicon::RemoveWord(const std::string& word_id) {
  const auto it = words_.find(word_id);
  if (it == words_.end()) return;
  for (const auto& [id, spelling] : it->second.s()) {
    std::vector<const LexicalWord*>& words = spellings_[spelling];
    words.erase(std::remove(words.begin(), words.end(), &it->second), words.end());
    if (words.empty()) spellings_.erase(spelling);
  }
  words_.erase(it);
}

bool FlexibleLexicon::MergeLexicon(const FlexibleLexicon& other) {
  for (const auto& [id, word] : other.words_) {
    if (ContainsWordId(id)) {
      LOG(ERROR) << "Word " << id << " already exists in lexicon.";
      return false;
    }
    AddWord(word);
  }
  return true;
}

void FlexibleLexicon::KeepPronunciationWithPrefix(const std::string& text) {
  for (auto it = words_.begin(); it != words_.end();) {
    LexicalWord& word = (it++)->second;
    word.KeepPronunciation(text);
    if (word.p_size() == 0) RemoveWord(word.wordid());
  }
}

void FlexibleLexicon::Clear() {
  spellings_.clear();
  words_.clear();
  legal_vowels_.clear();
}

const LexicalWord* FlexibleLexicon::GetWord(const std::string& word_id) const {
  return FindOrNull(words_, word_id);
}

LexicalWord* FlexibleLexicon::GetWord(const std::string& word_id) {
  return FindOrNull(words_, word_id);
}

const std::vector<const LexicalWord*>* FlexibleLexicon::GetWordsFromSpelling(
    const std::string& spelling) const {
  return FindOrNull(spellings_, spelling);
}

std::vector<std::string> FlexibleLexicon::FindHomographs() const {
  std::vector<std::string> homographs;
  for (const auto& [spelling, words] : spellings_) {
    if (words.size() > 1) homographs.push_back(spelling);
  }
  return homographs;
}

bool FlexibleLexicon::GetWord(const std::string& word_id, LexicalWord* word) const {
  const LexicalWord* const found = GetWord(word_id);
  if (found != nullptr) *word = *found;
  return found != nullptr;
}

bool FlexibleLexicon::GetWordsFromSpelling(const std::string& spelling,
                                           std::vector<LexicalWord>* words) const {
  words->clear();
  const std::vector<const LexicalWord*>* const found = GetWordsFromSpelling(spelling);
  if (found == nullptr) return false;
  for (const LexicalWord* word : *found) words->push_back(*word);
  return true;
}

bool FlexibleLexicon::ContainsWordId(const std::string& word_id) const {
  return words_.count(word_id) > 0;
}

bool FlexibleLexicon::ContainsSpelling(const std::string& spelling) const {
  return spellings_.count(spelling) > 0;
}

}  // namespace speech::tts
