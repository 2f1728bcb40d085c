// JapanesePronounce: the stage that gives Japanese words their phonemes.
//
// Each mora becomes a syllable, which is stressed if its pitch is high: はし_2 is は low, し high.
// Words have readings for identifiers, so a Japanese voice's lexicon may hold no others.

#ifndef SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_JAPANESE_PRONOUNCE_H_
#define SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_JAPANESE_PRONOUNCE_H_

#include <map>
#include <string>
#include <vector>

#include "speech/tts/engine/file_resource.h"
#include "speech/tts/engine/textnorm/grm_algorithm.h"
#include "speech/tts/engine/textnorm/japanese/chunk_splitter.h"

namespace speech::tts {

class JapanesePronounce : public GrmAlgorithm {
 public:
  // The phonemes of each mora, also of "sil" and of the long vowels "あー" to "おー".
  using MoraPhonemes = std::map<std::string, std::vector<std::string>>;

  // Reads lines of a mora, a tab and its phonemes with blanks between them. Of several lines for a
  // mora the first counts; those that begin with "#" are comments. False, with the cause logged,
  // for any other line. Words that the dictionary lacks are read as they are written: the table
  // needs every kana, also small ones.
  static bool LoadPhonemesTable(FileResource* file, MoraPhonemes* table);

  explicit JapanesePronounce(MoraPhonemes table);

  // Appends syllables and phonemes. False, with the cause logged, at the first word that has no
  // reading in hiragana, or at a mora that the table lacks.
  bool Run(Utterance* utterance, bool diagnostics) const override;

 private:
  bool PronounceWord(int word, Utterance* utterance) const;
  std::vector<std::string> SplitIntoMoras(const std::string& reading) const;

  const MoraPhonemes table_;
  const japanese::ChunkSplitter splitter_;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_JAPANESE_PRONOUNCE_H_
