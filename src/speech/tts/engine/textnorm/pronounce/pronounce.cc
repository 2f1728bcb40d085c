#include "speech/tts/engine/textnorm/pronounce/pronounce.h"

#include <algorithm>
#include <utility>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/utterance/item_links.h"
#include "speech/tts/engine/utterance/linguistic_structure_helper.h"

namespace speech::tts {
namespace {

constexpr char kSilence[] = "sil";

// The first entry of the request that meets the condition and can be read.
template <typename Condition>
bool FindUserWord(const Utterance& utterance, const Condition& condition, LexicalWord* entry) {
  for (const LexiconProto_Entry& source : utterance.sentence().entry()) {
    if (!condition(source)) continue;
    LexicalWord word = *entry;
    if (!word.FromProto(source)) continue;
    *entry = std::move(word);
    return true;
  }
  return false;
}

void SetPhoneme(const LexicalSyllable& syllable, const std::string& name, Phoneme* phoneme) {
  phoneme->set_name(name);
  phoneme->clear_vowel();
  if (name == syllable.vowel() && name != kSilence) phoneme->set_vowel(true);
}

}  // namespace

void Pronounce::InitPronounce(const Phonology& phonology, const Lexicon& lexicon,
                              const G2pFst* g2p) {
  phonology_ = &phonology;
  lexicon_ = &lexicon;
  g2p_ = g2p;
}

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
    PopulateEntry(*utterance, &word, &entry, notes);
    const LexicalPronunciation* const pronunciation = entry.mutable_p(word.variant());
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

void Pronounce::PopulateEntry(const Utterance& utterance, Word* word, LexicalWord* entry,
                              TextnormDiagnostics* diagnostics) const {
  if (!FindEntry(utterance, word, entry)) {
    FallBackPopulateEntry(utterance, word, entry, diagnostics);
  }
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
  lexicon_->GetWord(kSilence, entry);
}

bool Pronounce::FindEntry(const Utterance& utterance, Word* word, LexicalWord* entry) const {
  if (word->type() != Word::EXL && word->has_id() && GetWord(utterance, word->id(), entry)) {
    return true;
  }
  if (!GetUserWordBySpelling(utterance, word->spelling(), entry)) return false;
  IdentifyBySpelling("_exl", word);
  return true;
}

bool Pronounce::GetWord(const Utterance& utterance, const std::string& id,
                        LexicalWord* entry) const {
  const auto has_id = [&id](const LexiconProto_Entry& source) { return source.id() == id; };
  return FindUserWord(utterance, has_id, entry) || lexicon_->GetWord(id, entry);
}

bool Pronounce::GetUserWordBySpelling(const Utterance& utterance, const std::string& spelling,
                                      LexicalWord* entry) const {
  const auto has_spelling = [&spelling](const LexiconProto_Entry& source) {
    return std::any_of(source.s().begin(), source.s().end(),
                       [&](const LexiconProto_Spelling& each) { return each.v() == spelling; });
  };
  return FindUserWord(utterance, has_spelling, entry);
}

void Pronounce::IdentifyBySpelling(const char* ending, Word* word) const {
  const std::string& spelling = word->spelling();
  word->set_id(lexicon_->ContainsWordId(spelling) ? spelling + ending : spelling);
}

void Pronounce::AddPronunciation(const LexicalPronunciation& pronunciation, Word* word,
                                 Utterance* utterance) {
  LinguisticStructureHelper structure(utterance);
  const LinguisticStructure& all = structure.structure();
  word->mutable_links()->set_first_child(all.syllables_size());
  for (int i = 0; i < pronunciation.syllable_size(); ++i) {
    const LexicalSyllable& source = pronunciation.syllable(i);
    Syllable* const syllable = structure.AppendSyllableWithoutLinks();
    syllable->set_stress(word->id() == kSilence ? UNSPECIFIED_STRESS
                                                : static_cast<Stress>(source.stress()));
    Links* const links = syllable->mutable_links();
    links->set_parent(word->links().own_index());
    links->set_first_child(all.phonemes_size());
    for (const std::string& name : source.phonemes()) {
      Phoneme* const phoneme = structure.AppendPhonemeWithoutLinks();
      phoneme->mutable_links()->set_parent(links->own_index());
      SetPhoneme(source, name, phoneme);
    }
    links->set_last_child(all.phonemes_size() - 1);
  }
  word->mutable_links()->set_last_child(all.syllables_size() - 1);
}

void Pronounce::ReplacePronunciation(const LexicalPronunciation& pronunciation, int word,
                                     Utterance* utterance) {
  LinguisticStructureHelper structure(utterance);
  LinguisticStructure* const all = structure.mutable_structure();
  const Range old_syllables = ChildrenOf(all->words(word));
  for (int i = 0; i < pronunciation.syllable_size(); ++i) {
    const int syllable = old_syllables.begin + i;
    if (syllable >= old_syllables.end) structure.InsertSyllableAfter(syllable - 1);
    const LexicalSyllable& source = pronunciation.syllable(i);
    all->mutable_syllables(syllable)->set_stress(static_cast<Stress>(source.stress()));

    const Range old_phonemes = ChildrenOf(all->syllables(syllable));
    int phoneme = old_phonemes.begin;
    for (const std::string& name : source.phonemes()) {
      if (phoneme >= old_phonemes.end) structure.InsertPhonemeAfter(phoneme - 1);
      SetPhoneme(source, name, all->mutable_phonemes(phoneme++));
    }
    for (int i = phoneme; i < old_phonemes.end; ++i) structure.RemovePhoneme(phoneme);
  }
  for (int i = pronunciation.syllable_size(); i < old_syllables.size(); ++i) {
    structure.RemoveSyllable(old_syllables.begin + pronunciation.syllable_size());
  }
}

}  // namespace speech::tts
