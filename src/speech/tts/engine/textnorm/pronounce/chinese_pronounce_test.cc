#include "speech/tts/engine/textnorm/pronounce/chinese_pronounce.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "base/testing/parse.h"
#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"
#include "speech/tts/engine/phonology/testing/test_phonology.h"
#include "speech/tts/engine/textnorm/homograph_resolution/testing/homographs.h"
#include "speech/tts/engine/textnorm/pronounce/testing/words.h"

namespace speech::tts {
namespace {

constexpr char kLexicon[] = R"(
    header: ""
    w { id: "sil" p { id: "en-US.0" v: "sil" } c: "" }
    w { id: "中国" p { id: "en-US.0" v: "t a1 . g o1" } s { id: "en.0" v: "中国" } c: "" }
    w { id: "中" p { id: "en-US.0" v: "t o1 n" }
        s { id: "en.0" v: "中" } c: "" }
    w { id: "人" p { id: "en-US.0" v: "r e1 n" } s { id: "en.0" v: "人" } c: "" }
    w { id: "行_hang" p { id: "en-US.0" v: "h a1 n" } s { id: "en.0" v: "行" } c: "" }
    w { id: "行_xing" p { id: "en-US.0" v: "s i1 n" } s { id: "en.0" v: "行" } c: "" }
    w { id: "长_a" p { id: "en-US.0" v: "a1" } s { id: "en.0" v: "长" } c: "" }
    w { id: "长_b" p { id: "en-US.0" v: "e1" } s { id: "en.0" v: "长" } c: "" }
    w { id: "都_a" p { id: "en-US.0" v: "a1" } s { id: "en.0" v: "都" } c: "" }
    w { id: "都_b" p { id: "en-US.0" v: "e1" } s { id: "en.0" v: "都" } c: "" })";

TEST(ChinesePronounce, ReadsWordsByTheirCharacters) {
  Phonology phonology;
  ASSERT_TRUE(phonology.Setup(TestPhonology()));
  FlexibleLexicon lexicon;
  lexicon.set_legal_vowels(phonology.legal_vowels());
  ASSERT_TRUE(lexicon.Load(Parse<LexiconProto>(kLexicon)));
  const HomographMap homographs = Homographs(
      "definition { spelling: '行' wordid: '行_xing' is_default: true }"
      "definition { spelling: '行' wordid: '行_hang' }"
      "definition { spelling: '都' wordid: '都_c' is_default: true }");
  const ChinesePronounce pronounce(phonology, lexicon, nullptr, homographs);

  const struct {
    const char *words, *pronunciations, *log;
  } kCases[] = {
      {"中国 中人", "中国[t a1 . g o1] 中人[t o1 n . r e1 n]", ""},
      {"中国* 人行*", "中国[t o1 n . sil] 人行[r e1 n . s i1 n]", ""},
      {"人a*", "[sil]", ""},
      {"人长*", "人长[r e1 n . sil]",
       "ERROR: Chinese_pronounce missing default pronunciation for homograph[长]\n"},
      {"人都*", "人都[r e1 n . sil]",
       "ERROR: The default wordid [都_c] in resolve_homographs_simple.pb for homograph [都] is "
       "missing from the lexicon\n"},
  };
  for (const auto& c : kCases) {
    const CapturedLog log;
    Utterance utterance = Words(c.words);
    ASSERT_TRUE(pronounce.Run(&utterance, false));
    EXPECT_EQ(Pronunciations(utterance), c.pronunciations);
    EXPECT_EQ(log.text(), c.log);
  }
}

}  // namespace
}  // namespace speech::tts
