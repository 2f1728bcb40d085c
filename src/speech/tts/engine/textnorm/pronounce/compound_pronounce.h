// CompoundPronounce: Pronounce for languages that write compounds as one word.
//
// A word that is in no lexicon is taken apart into two that are. The definitions of the language
// tell how the pronunciations of the two grow together.

#ifndef SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_COMPOUND_PRONOUNCE_H_
#define SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_COMPOUND_PRONOUNCE_H_

#include <string>

#include "speech/tts/engine/textnorm/pronounce/pronounce.h"

namespace speech::tts {

class CompoundPronounce : public Pronounce {
 public:
  CompoundPronounce() : Pronounce("compound_pronounce") {}

 protected:
  void FallBackPopulateEntry(const Utterance& utterance, Word* word, LexicalWord* entry,
                             TextnormDiagnostics* diagnostics) const override;

 private:
  // Finds the shortest first part that a known word follows.
  bool TryCompound(const Utterance& utterance, const std::string& spelling,
                   LexicalPronunciation* pronunciation) const;
  bool GetPart(const Utterance& utterance, const std::string& spelling,
               LexicalPronunciation* pronunciation) const;

  LexicalPronunciation Merge(const LexicalPronunciation& first,
                             const LexicalPronunciation& second) const;
  // Change the consonants where two words meet.
  bool MergeSameConsonants(LexicalSyllable* left, LexicalSyllable* right) const;
  bool ApplyMergeRule(const MergeCompounds& rule, LexicalSyllable* left,
                      LexicalSyllable* right) const;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_COMPOUND_PRONOUNCE_H_
