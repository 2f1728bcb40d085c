// G2P transducers for tests, written as rules:
//
//   G2pFile("a=a c=k c=s/0.5 ch=t,s h=")
//
// reads "c" as "k", or as "s" at a cost of 0.5, "ch" as "t s", and leaves out "h".

#ifndef SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_TESTING_G2P_RULES_H_
#define SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_TESTING_G2P_RULES_H_

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

#include "base/strings/numbers.h"
#include "base/strings/split.h"
#include "base/testing/captured_log.h"
#include "nlp/fst/openfst.h"
#include "speech/tts/engine/i18n/unicode_utils.h"
#include "speech/tts/engine/textnorm/pronounce/g2p_fst.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::tts {

// For the language of testdata/phonology.txt.
constexpr char kTestG2pRules[] =
    "a=a b=b c=k/1 ch=t,s d=d e=e g=g h=h i=i k=k l=l m=m n=n o=o p=p r=r s=s t=t th=d u=u w=w "
    "x=k,s "
    "z=z ä=ai";

// The bytes of the file.
inline std::string G2pFile(const std::string& rules) {
  fst::SymbolTable graphemes, phonemes;
  graphemes.AddSymbol("<epsilon>", 0);
  phonemes.AddSymbol("<epsilon>", 0);
  fst::StdVectorFst fst;
  fst.SetStart(fst.AddState());
  fst.SetFinal(0, 0);
  for (const std::string& rule : std::vector<std::string>(strings::Split(rules, ' '))) {
    const size_t equals = rule.find('='), slash = rule.find('/');
    const auto input = UnicodeUtils::Utf8StringToVector(rule.substr(0, equals));
    const std::vector<std::string> output = strings::Split(
        StringPiece(rule).substr(equals + 1, slash - equals - 1), ',', strings::SkipEmpty());
    const float cost =
        slash == std::string::npos ? 0 : ParseLeadingDoubleValue(&rule[slash + 1], 0);
    const size_t length = std::max(input.size(), output.size());
    for (size_t i = 0, state = 0; i < length; ++i) {
      const int next = i + 1 < length ? fst.AddState() : 0;
      fst.AddArc(state, fst::StdArc(i < input.size() ? graphemes.AddSymbol(input[i]) : 0,
                                    i < output.size() ? phonemes.AddSymbol(output[i]) : 0,
                                    i == 0 ? cost : 0, next));
      state = next;
    }
  }
  fst.SetInputSymbols(&graphemes);
  fst.SetOutputSymbols(&phonemes);
  std::ostringstream file;
  EXPECT_TRUE(fst.Write(file, fst::FstWriteOptions()));
  return file.str();
}

// A G2P with the rules above.
inline std::unique_ptr<const G2pFst> TestG2p(const Phonology& phonology) {
  const CapturedLog log;
  const std::string file = G2pFile(kTestG2pRules);
  velko::MemoryFile memory(file.data(), file.size());
  auto g2p = std::make_unique<G2pFst>();
  EXPECT_TRUE(g2p->Setup(phonology.definitions()) && g2p->Load(&memory));
  return g2p;
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_TEXTNORM_PRONOUNCE_TESTING_G2P_RULES_H_
