// For programs that make voices: the file of their rules for letters.

#ifndef SPEECH_TTS_ENGINE_VOICE_G2P_FILE_H_
#define SPEECH_TTS_ENGINE_VOICE_G2P_FILE_H_

#include <memory>
#include <string>

#include "nlp/fst/openfst.h"
#include "speech/tts/engine/voice/require.h"

namespace speech::tts {

// Letters and phonemes are single ASCII characters, which the rules have as their labels. A letter
// that has no symbol here is silent.
inline void WriteG2p(fst::StdVectorFst rules, const std::string& path) {
  fst::ArcSort(&rules, fst::StdILabelCompare());  // or the engine does it each time
  fst::SymbolTable characters;
  characters.AddSymbol("<epsilon>", 0);
  characters.AddSymbol("'", '\'');
  for (char c = '@'; c <= 'z'; ++c) characters.AddSymbol(std::string(1, c), c);
  rules.SetInputSymbols(&characters);
  rules.SetOutputSymbols(&characters);
  const std::unique_ptr<const fst::StdFst> packed(fst::Convert(rules, "const"));
  Require(packed->Write(path), path.c_str());
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_VOICE_G2P_FILE_H_
