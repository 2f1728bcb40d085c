#include "speech/tts/engine/textnorm/pronounce/compound_pronounce.h"

#include <algorithm>
#include <vector>

#include "base/strings/split.h"
#include "speech/portable/compat/logging.h"
#include "speech/portable/i18n/utf8_utils.h"

namespace speech::tts {
namespace {

using Phonemes = std::vector<std::string>;

constexpr size_t kMinPartLength = 4;  // in bytes

// Reads one text of a rule, such as "r t . t": the phonemes on both sides of the syllable boundary.
bool ParseBoundary(const std::string& text, Phonemes* left, Phonemes* right) {
  const std::vector<std::string> sides = strings::Split(text, '.');
  if (sides.size() < 2) return false;
  *left = strings::Split(sides[0], ' ', strings::SkipEmpty());
  *right = strings::Split(sides[1], ' ', strings::SkipEmpty());
  return true;
}

}  // namespace

void CompoundPronounce::FallBackPopulateEntry(const Utterance& utterance, Word* word,
                                              LexicalWord* entry,
                                              TextnormDiagnostics* diagnostics) const {
  LexicalPronunciation pronunciation;
  if (phonology().definitions().has_compound_stress_position() &&
      TryCompound(utterance, word->spelling(), &pronunciation)) {
    entry->SetSpelling(phonology().language() + ".0", word->spelling());
    entry->SetPronunciation(phonology().language_region() + ".0", pronunciation);
    IdentifyBySpelling("_exl", word);
  } else {
    Pronounce::FallBackPopulateEntry(utterance, word, entry, diagnostics);
  }
}

bool CompoundPronounce::TryCompound(const Utterance& utterance, const std::string& spelling,
                                    LexicalPronunciation* pronunciation) const {
  for (size_t length = kMinPartLength; length + kMinPartLength <= spelling.size(); ++length) {
    if (speech::Utf8Utils::IsTrailByte(spelling[length])) continue;
    const std::string first = spelling.substr(0, length), second = spelling.substr(length);
    LexicalPronunciation first_pronunciation, second_pronunciation;
    if (!GetPart(utterance, first, &first_pronunciation) ||
        !GetPart(utterance, second, &second_pronunciation)) {
      continue;
    }
    VLOG(1) << "Found a compound word: " << first << " - " << second;
    *pronunciation = Merge(first_pronunciation, second_pronunciation);
    return true;
  }
  return false;
}

bool CompoundPronounce::GetPart(const Utterance& utterance, const std::string& spelling,
                                LexicalPronunciation* pronunciation) const {
  LexicalWord word = EmptyEntry();
  if (!GetUserWordBySpelling(utterance, spelling, &word)) {
    // Some lexicons know spellings without having the word.
    std::vector<LexicalWord> words;
    if (!lexicon().ContainsSpelling(spelling)) return false;
    if (lexicon().GetWordsFromSpelling(spelling, &words)) {
      word = words[0];
    } else if (g2p() == nullptr || !g2p()->CreateWord(spelling, &word)) {
      return false;
    }
  }
  *pronunciation = word.p("default");
  return pronunciation->syllable_size() > 0;
}

LexicalPronunciation CompoundPronounce::Merge(const LexicalPronunciation& first,
                                              const LexicalPronunciation& second) const {
  const PhonologyDefinitions& definitions = phonology().definitions();
  LexicalPronunciation merged;
  const auto append = [&merged](const LexicalPronunciation& part, bool keeps_stress) {
    for (int i = 0; i < part.syllable_size(); ++i) {
      LexicalSyllable syllable = part.syllable(i);
      if (syllable.stress() == PRIMARY && !keeps_stress) syllable.set_stress(SECONDARY);
      merged.add_syllable(syllable);
    }
  };
  const auto stressed = definitions.compound_stress_position();
  append(first, stressed != PhonologyDefinitions::STRESS_LAST_WORD);
  append(second, stressed != PhonologyDefinitions::STRESS_FIRST_WORD);

  LexicalSyllable* const right = &merged.syllable(first.syllable_size());
  LexicalSyllable* const left = right - 1;
  if (definitions.compound_merge_same_consonants() && MergeSameConsonants(left, right)) {
    return merged;
  }
  for (const MergeCompounds& rule : definitions.compound_merge_rules()) {
    if (ApplyMergeRule(rule, left, right)) break;
  }
  return merged;
}

bool CompoundPronounce::MergeSameConsonants(LexicalSyllable* left, LexicalSyllable* right) const {
  Phonemes coda = left->coda();
  const Phonemes& onset = right->onset();
  if (coda.empty() || onset.empty() || coda.back() != onset.front()) return false;
  coda.pop_back();
  if (phonology().LegalCoda(coda, true)) left->set_coda(coda);
  return true;
}

bool CompoundPronounce::ApplyMergeRule(const MergeCompounds& rule, LexicalSyllable* left,
                                       LexicalSyllable* right) const {
  Phonemes old_end, old_start, new_end, new_start;
  if (!ParseBoundary(rule.original(), &old_end, &old_start) ||
      !ParseBoundary(rule.replacement(), &new_end, &new_start)) {
    return false;
  }
  Phonemes coda = left->coda(), onset = right->onset();
  if (coda.size() < old_end.size() || onset.size() < old_start.size() ||
      !std::equal(old_end.rbegin(), old_end.rend(), coda.rbegin()) ||
      !std::equal(old_start.begin(), old_start.end(), onset.begin())) {
    return false;
  }
  coda.resize(coda.size() - old_end.size());
  coda.insert(coda.end(), new_end.begin(), new_end.end());
  if (phonology().LegalCoda(coda, true)) left->set_coda(coda);
  onset.erase(onset.begin(), onset.begin() + old_start.size());
  onset.insert(onset.begin(), new_start.begin(), new_start.end());
  if (phonology().LegalOnset(onset, true)) right->set_onset(onset);
  return true;
}

}  // namespace speech::tts
