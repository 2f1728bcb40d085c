#include "speech/tts/engine/textnorm/pronounce/pronounce_grm.h"

#include <algorithm>
#include <utility>

#include "base/strings/ascii.h"
#include "base/strings/strcat.h"
#include "nlp/fst/operations.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/textnorm/protobuf_parser.h"
#include "speech/tts/engine/textnorm/protobuf_serializer.h"
#include "speech/tts/engine/utterance/item_links.h"
#include "speech/tts/engine/utterance/linguistic_structure_helper.h"

namespace speech::tts {
namespace {

constexpr char kParser[] = "PARSER_MARKUP";
constexpr char kPostLexical[] = "POSTLEXICAL_MARKUP";
constexpr char kUnknownWord[] = "LEXICON";  // the rule of such a component
constexpr char kSilence[] = "sil";

bool IsKnown(const LexicalWord& entry) { return entry.p_size() > 0; }

// What the grammars get of a word. The spelling of an unknown word must not be taken for the
// silence.
std::string ComponentId(const Word& word, const LexicalWord& entry) {
  if (IsKnown(entry) || word.type() != Word::EXL) return word.id();
  return word.spelling() == kSilence ? "sil_exl" : word.spelling();
}

// What happens to the parts of a word when no grammar makes one component of them.
void JoinComponents(PronWord* word) {
  if (word->component_size() < 2) return;
  std::string phonemes;
  for (const PronWord::Component& component : word->component()) {
    StrAppend(&phonemes, phonemes.empty() ? "" : " . ", component.phonemes());
  }
  word->clear_component();
  word->add_component()->set_phonemes(phonemes);
}

}  // namespace

void PronounceGrm::InitPronounce(const Phonology& phonology, const Lexicon& lexicon,
                                 const G2pFst* g2p, const GrmManager& grm,
                                 bool lexical_precedence) {
  Pronounce::InitPronounce(phonology, lexicon, g2p);
  set_grm(&grm);
  lexical_precedence_ = lexical_precedence;
}

bool PronounceGrm::Run(Utterance* utterance, bool diagnostics) const {
  if (HasPhonemes(*utterance)) return true;
  GetDiagnostics(utterance, diagnostics);
  auto* const words = utterance->mutable_linguistic()->mutable_words();
  std::vector<LexicalWord> entries;
  PronUtterance pronunciations;
  for (Word& word : *words) {
    entries.push_back(EmptyEntry());
    FindEntry(*utterance, &word, &entries.back());
    pronunciations.add_word()->add_component()->set_id(ComponentId(word, entries.back()));
  }
  if (!Parse(entries, &pronunciations)) return false;
  for (int i = 0; i < words->size(); ++i) {
    FindPronunciation(*utterance, entries[i], words->Mutable(i), pronunciations.mutable_word(i));
  }
  ChangeInContext(&pronunciations);
  return SynchronizeUtterance(pronunciations, utterance);
}

bool PronounceGrm::Parse(const std::vector<LexicalWord>& entries,
                         PronUtterance* pronunciations) const {
  if (!HasRule(kParser)) return true;
  for (size_t i = 0; i < entries.size(); ++i) {
    if (IsKnown(entries[i])) continue;
    PronWord* const word = pronunciations->mutable_word(i);
    if (lexical_precedence_) {
      ApplyRule(kParser, word);
    } else {
      word->mutable_component(0)->set_rule(kUnknownWord);
    }
  }
  if (!lexical_precedence_) ApplyRule(kParser, pronunciations);
  if (pronunciations->word_size() == static_cast<int>(entries.size())) return true;
  LOG(ERROR) << "Parse grammar outputs a different number of words than the utterance";
  return false;
}

void PronounceGrm::FindPronunciation(const Utterance& utterance, const LexicalWord& entry,
                                     Word* word, PronWord* pronunciation) const {
  auto* const components = pronunciation->mutable_component();
  const bool single = components->size() == 1;
  const bool found = std::all_of(components->begin(), components->end(), [&](Component& each) {
    return FindComponentPronunciation(utterance, entry, single, word, &each);
  });
  if (!found) {
    // One unknown part is enough to read the whole word by its letters.
    LexicalWord read = EmptyEntry();
    FallBackPopulateEntry(utterance, word, &read, nullptr);
    if (!single) components->Clear();
    Component* const whole = single ? components->Mutable(0) : components->Add();
    whole->set_phonemes(VariantOrDefault(read, "default").ToString());
  } else if (components->size() > 1) {
    IdentifyBySpelling("_grm", word);
  }
  for (Component& component : *components) {
    component.clear_id();
    if (component.rule() == kUnknownWord) component.clear_rule();
  }
}

bool PronounceGrm::FindComponentPronunciation(const Utterance& utterance, const LexicalWord& entry,
                                              bool single, Word* word, Component* component) const {
  if (component->has_phonemes()) return true;
  if (component->id() == ComponentId(*word, entry)) {
    if (IsKnown(entry))
      component->set_phonemes(VariantOrDefault(entry, word->variant()).ToString());
    return IsKnown(entry);
  }
  const size_t bar = component->id().find('|');
  const std::string id = component->id().substr(0, bar);
  std::string variant = bar == std::string::npos ? "default" : component->id().substr(bar + 1);
  if (!variant.empty() && ascii_isdigit(variant[0])) {
    variant = StrCat(phonology().language_region(), ".", variant);
  }
  LexicalWord part = EmptyEntry();
  if (!GetWord(utterance, id, &part)) return false;
  if (single) {
    word->set_id(id);
    word->set_variant(variant);
  }
  component->set_phonemes(VariantOrDefault(part, variant).ToString());
  return true;
}

void PronounceGrm::ChangeInContext(PronUtterance* pronunciations) const {
  if (HasRule(kPostLexical)) {
    if (ApplyRule(kPostLexical, pronunciations)) return;
    LOG(WARNING) << "Failed post lexical treatment on: "
                 << PrintToString(*pronunciations, true, true);
  }
  for (PronWord& word : *pronunciations->mutable_word()) JoinComponents(&word);
}

template <typename Message>
bool PronounceGrm::ApplyRule(const char* rule, Message* message) const {
  VLOG(1) << rule << ": Input " << PrintToString(*message, true, true);
  fst::StdVectorFst texts, rewritten, path;
  ProtobufSerializer(0).SerializeToFst(*message, &texts);
  if (!Compose(rule, texts, &rewritten) || !nlp_fst::ShortestPath(rewritten, &path) ||
      path.NumStates() == 0) {
    LOG(WARNING) << "Failed to apply rule " << rule
                 << " to input: " << PrintToString(*message, true, true);
    return false;
  }
  Message result;
  if (!ProtobufParser(path).ParseMessageFromFST(&result)) {
    std::string text;
    FstToString(path, &text);
    LOG(WARNING) << "Failed to parse " << text << " resulted by " << rule
                 << " to the protocol buffer message";
    return false;
  }
  *message = std::move(result);
  VLOG(1) << rule << ": Output " << PrintToString(*message, true, true);
  return true;
}

bool PronounceGrm::SynchronizeUtterance(const PronUtterance& pronunciations,
                                        Utterance* utterance) const {
  LinguisticStructureHelper structure(utterance);
  LinguisticStructure* const all = structure.mutable_structure();
  if (all->words_size() != pronunciations.word_size()) {
    LOG(ERROR) << "Inconsistent number of words before filling the utterance";
    return false;
  }
  int i = 0;  // the word in the utterance, which loses some
  for (const PronWord& source : pronunciations.word()) {
    if (source.component_size() > 1) {
      LOG(WARNING) << "After post lexical treatment there must be no more than one component for "
                   << "each word";
      return false;
    }
    const Component& component = At(source.component(), 0);
    if (component.phonemes().empty()) {
      MergeIntoNeighbor(component.rule(), i, all);
      structure.RemoveWord(i);
      continue;
    }
    Word* const word = all->mutable_words(i++);
    LexicalPronunciation pronunciation(&phonology().legal_vowels());
    if (!pronunciation.FromString(component.phonemes())) {
      LOG(ERROR) << "Could not parse pronunciation " << component.phonemes() << " for wordid "
                 << word->id();
      return false;
    }
    AddPronunciation(pronunciation, word, utterance);
  }
  return true;
}

void PronounceGrm::MergeIntoNeighbor(const std::string& side, int i,
                                     LinguisticStructure* all) const {
  const int neighbor = side == "LEFT" ? i - 1 : side == "RIGHT" ? i + 1 : -1;
  if (neighbor < 0 || neighbor >= all->words_size() || all->words(neighbor).id() == kSilence) {
    LOG(WARNING) << "Couldn't merge wordid " << all->words(i).id()
                 << " with an empty pronunciation to a sibling";
    return;
  }
  const Word& left = all->words(std::min(i, neighbor));
  const Word& right = all->words(std::max(i, neighbor));
  std::string id = left.id() + right.id();
  if (lexicon().ContainsWordId(id)) id += "_grm";
  const std::string spelling = StrCat(left.spelling(), " ", right.spelling());
  all->mutable_words(neighbor)->set_id(id);
  all->mutable_words(neighbor)->set_spelling(spelling);
}

}  // namespace speech::tts
