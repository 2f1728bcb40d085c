#include "speech/tts/engine/textnorm/pronounce/pronounce.h"

#include <algorithm>
#include <utility>

#include "base/strings/case.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/phonology/lexicon/lexicon_helper.h"
#include "speech/tts/engine/utterance/pronunciation.h"

namespace speech::tts {
namespace {

// Whether an identifier such as "de-DE.0" belongs to another language. Callers may leave the
// language out, or write it in their own way.
bool IsForeign(const std::string& pronunciation_id, const std::string& language) {
  const size_t dash = pronunciation_id.find('-');
  if (dash != 2 && dash != 3) return false;  // the lengths of language codes
  std::string code = pronunciation_id.substr(0, dash);
  LowerString(&code);
  return code != language;
}

// What comes later can't speak other phonemes.
bool HasOnlyPhonemesOf(const Phonology& phonology, const LexicalWord& word) {
  for (const auto& [id, pronunciation] : word.p()) {
    for (const std::string& phoneme : pronunciation.phonemes()) {
      if (phoneme == kSilence || phonology.legal_phoneme(phoneme) ||
          phonology.legal_foreign_phoneme(phoneme)) {
        continue;
      }
      LOG(ERROR) << "Unknown phoneme \"" << phoneme << "\" in word " << word.wordid();
      return false;
    }
  }
  return true;
}

}  // namespace

bool Pronounce::HasPhonemes(const Utterance& utterance) {
  if (utterance.linguistic().phonemes_size() == 0) return false;
  LOG(WARNING) << "Utterance already has phonemes, skipping pronounce module";
  return true;
}

bool Pronounce::Run(Utterance* utterance, bool diagnostics) const {
  if (HasPhonemes(*utterance)) return true;
  TextnormDiagnostics* const notes = GetDiagnostics(utterance, diagnostics);
  for (Word& word : *utterance->mutable_linguistic()->mutable_words()) {
    LexicalWord entry = EmptyEntry();
    if (!FindEntry(*utterance, &word, &entry)) {
      FallBackPopulateEntry(*utterance, &word, &entry, notes);
    }
    const LexicalPronunciation* pronunciation = entry.mutable_p(word.variant());
    if (pronunciation == nullptr && !word.variant_forced()) {
      pronunciation = entry.mutable_p("default");  // of an entry that names its variants otherwise
    }
    if (pronunciation == nullptr) {
      LOG(ERROR) << "Requested variant " << word.variant() << " not found in word "
                 << entry.wordid();
      return false;
    }
    AddPronunciation(*pronunciation, &word, utterance);
    word.set_lexical_syntax(entry.syntax());
  }
  return true;
}

void Pronounce::FallBackPopulateEntry(const Utterance&, Word* word, LexicalWord* entry,
                                      TextnormDiagnostics*) const {
  if (g2p_ != nullptr) {
    if (g2p_->CreateWordFromSpellingWithStress(word->spelling(), word->spelling_with_stress(),
                                               entry)) {
      return IdentifyBySpelling("_exl", word);
    }
    LOG(WARNING) << "G2P failed for [" << word->spelling() << "]";
  }
  lexicon_.GetWord(kSilence, entry);
}

bool Pronounce::FindEntry(const Utterance& utterance, Word* word, LexicalWord* entry) const {
  const bool has_id = word->type() != Word::EXL && word->has_id();
  // What has no spelling was named by the request, perhaps by a number of its own.
  const bool is_numbered = has_id && !word->spelling().empty() && Lexicon::IsNumber(word->id());
  if (has_id && !is_numbered && GetWord(utterance, word->id(), entry)) return true;
  if (GetUserWordBySpelling(utterance, word->spelling(), entry)) {
    IdentifyBySpelling("_exl", word);
    return true;
  }
  return is_numbered && lexicon_.GetWord(word->id(), entry);
}

bool Pronounce::GetWord(const Utterance& utterance, const std::string& id,
                        LexicalWord* entry) const {
  return GetUserWord(utterance, id, entry) || lexicon_.GetWord(id, entry);
}

bool Pronounce::GetUserWord(const Utterance& utterance, const std::string& id,
                            LexicalWord* entry) const {
  const auto has_id = [&id](const LexiconProto_Entry& source) { return source.id() == id; };
  return FindUserWord(utterance, has_id, entry);
}

bool Pronounce::GetUserWordBySpelling(const Utterance& utterance, const std::string& spelling,
                                      LexicalWord* entry) const {
  const auto has_spelling = [&spelling](const LexiconProto_Entry& source) {
    return LexiconHelper::HasSpelling(source, spelling);
  };
  return FindUserWord(utterance, has_spelling, entry);
}

template <typename Condition>
bool Pronounce::FindUserWord(const Utterance& utterance, const Condition& condition,
                             LexicalWord* entry) const {
  for (const LexiconProto_Entry& source : utterance.sentence().entry()) {
    if (!condition(source)) continue;
    LexiconProto_Entry own = source;
    auto* const all = own.mutable_p();
    all->erase(std::remove_if(all->begin(), all->end(),
                              [this](const LexiconProto_Pronunciation& each) {
                                return IsForeign(each.id(), phonology_.language());
                              }),
               all->end());
    LexicalWord word = *entry;
    if ((all->empty() && !source.p().empty()) || !word.FromProto(own) ||
        !HasOnlyPhonemesOf(phonology_, word)) {
      continue;
    }
    *entry = std::move(word);
    return true;
  }
  return false;
}

void Pronounce::IdentifyBySpelling(const char* ending, Word* word) const {
  const std::string& spelling = word->spelling();
  word->set_id(lexicon_.ContainsWordId(spelling) ? spelling + ending : spelling);
}

}  // namespace speech::tts
