#include "speech/tts/engine/textnorm/say_tokens.h"

#include <algorithm>

#include "base/strings/split.h"
#include "speech/tts/engine/phonology/base/lexical_word.h"
#include "speech/tts/engine/utterance/semiotic_class.h"

namespace speech::tts {

void AddPhraseToUtterance(LinguisticStructureHelper* structure) {
  Token* token = structure->AppendTokenWithoutLinks();
  token->set_type(Token::PUNCT);
  token->set_name("");
  token->set_phrase_break(true);
}

bool AddMarkupToUtterance(const Say& say, const std::function<bool(const MarkupWord&)>& add_word,
                          LinguisticStructureHelper* structure) {
  if (say.has_words()) {
    for (const StringPiece id : strings::Split(say.words(), ' ', strings::SkipEmpty())) {
      MarkupWord word;
      word.set_id(id.ToString());
      if (!add_word(word)) return false;
    }
    return true;
  }
  if (say.word_sequence_size() > 0) {
    return std::all_of(say.word_sequence().begin(), say.word_sequence().end(), add_word);
  }
  Token* token = structure->AppendTokenWithoutLinks();
  if (say.has_pause()) {
    token->set_type(Token::PUNCT);
    token->set_wordid(kSilence);
    token->set_pause_duration(say.pause());
    return true;
  }
  token->set_type(Token::SEMIOTIC_CLASS);
  return SaySemioticClassAsToken(say, token);
}

void AddVoiceMod(const VoiceMod& voice_mod, int first_token, LinguisticStructureHelper* structure) {
  auto* tokens = structure->mutable_structure()->mutable_tokens();
  for (int i = first_token; i < tokens->size(); ++i) {
    *tokens->Mutable(i)->mutable_voice_mod() = voice_mod;
  }
}

}  // namespace speech::tts
