#include "speech/tts/engine/phonology/lexicon/pronunciation_char_mapping.h"

#include "base/strings/split.h"
#include "speech/portable/compat/logging.h"

namespace speech::tts::internal {
namespace {

constexpr char kPronEndMarker[] = "|";

}  // namespace

bool PronunciationCharMapping::Construct(std::set<std::string> phonemes) {
  phonemes.insert({".", kPronEndMarker});
  for (const std::string& symbol : phonemes) dictionary_.Add(symbol);
  if (!dictionary_.Build(velko::MarisaDictionary::MAXIMUM)) {
    LOG(ERROR) << "Failed to construct trie!";
    return false;
  }
  return ReadSymbols();
}

bool PronunciationCharMapping::Load(FileResource* file) {
  return dictionary_.Load(file) && ReadSymbols();
}

bool PronunciationCharMapping::ReadSymbols() {
  if (dictionary_.NumKeys() > 254) {
    LOG(ERROR) << "Phoneset is too big!";
    return false;
  }
  symbols_.resize(dictionary_.NumKeys());
  for (size_t byte = 0; byte < symbols_.size(); ++byte) {
    if (!dictionary_.RestoreKey(byte, &symbols_[byte])) return false;
  }
  return true;
}

bool PronunciationCharMapping::Encode(const std::vector<std::string>& pronunciations,
                                      std::string* code) const {
  const auto add = [&](const std::string& symbol) {
    uint32_t byte;
    if (!dictionary_.Lookup(symbol, &byte)) {
      LOG(ERROR) << "Failed to lookup phone " << symbol;
      return false;
    }
    code->push_back(static_cast<char>(byte));
    return true;
  };
  code->clear();
  for (const std::string& pronunciation : pronunciations) {
    if (&pronunciation != &pronunciations.front() && !add(kPronEndMarker)) return false;
    for (const StringPiece symbol : strings::Split(pronunciation, ' ', strings::SkipEmpty())) {
      if (!add(symbol.ToString())) return false;
    }
  }
  return true;
}

bool PronunciationCharMapping::Decode(std::string_view code,
                                      std::vector<std::string>* pronunciations) const {
  pronunciations->assign(1, "");
  for (const char c : code) {
    const size_t byte = static_cast<uint8_t>(c);
    if (byte >= symbols_.size()) {
      LOG(ERROR) << "Failed to restore key ID \"" << byte << "\" in the trie";
      return false;
    }
    if (symbols_[byte] == kPronEndMarker) {
      pronunciations->emplace_back();
      continue;
    }
    std::string& pronunciation = pronunciations->back();
    if (!pronunciation.empty()) pronunciation += ' ';
    pronunciation += symbols_[byte];
  }
  return true;
}

}  // namespace speech::tts::internal
