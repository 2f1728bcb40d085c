#include "speech/tts/engine/utterance/token_type.h"

#include <string>
#include <vector>

namespace speech::tts {
namespace {

template <typename Item>
void SetType(const Lexicon& lexicon, Item* item, void (*set_id)(Item*, const std::string&)) {
  std::vector<LexicalWord> words;
  lexicon.GetWordsFromSpelling(item->spelling(), &words);
  item->set_type(words.empty() ? Item::EXL : words.size() == 1 ? Item::WORD : Item::HOMOGRAPH);
  if (words.size() == 1) set_id(item, words[0].wordid());
}

}  // namespace

template <typename Token>
void SetTokenType(const Lexicon& lexicon, const Utf8CaseConverter& converter, Token* token) {
  token->set_spelling(converter.ToLower(token->name()));
  SetType<Token>(lexicon, token,
                 [](Token* token, const std::string& id) { token->set_wordid(id); });
}

template <typename Word>
void SetWordType(const Lexicon& lexicon, Word* word) {
  SetType<Word>(lexicon, word, [](Word* word, const std::string& id) { word->set_id(id); });
}

template void SetTokenType(const Lexicon&, const Utf8CaseConverter&, Token*);
template void SetTokenType(const Lexicon&, const Utf8CaseConverter&, velko::Token*);
template void SetWordType(const Lexicon&, Word*);
template void SetWordType(const Lexicon&, velko::Word*);

}  // namespace speech::tts
