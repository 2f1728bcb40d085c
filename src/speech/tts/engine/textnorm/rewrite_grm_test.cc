#include "speech/tts/engine/textnorm/rewrite_grm.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "base/testing/java_host.h"
#include "base/testing/parse.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/i18n/jni_utils.h"
#include "speech/tts/engine/textnorm/testing/test_grammar.h"

namespace speech::tts {
namespace {

TEST(RewriteGrmTest, EditsTextsAndNothingElse) {
  ASSERT_TRUE(JniUtils::Initialize(StartJavaHost()));
  const GrmManager grm = TestGrammar({{"REWRITE", "([a-z ] | '&':'and' | '\u00e9':'e')*"}});
  TextnormParams params;
  Utterance utterance;
  const auto run = [&](const char* sentence) {
    Parse(sentence, utterance.mutable_sentence());
    EXPECT_TRUE(RewriteGrm(grm, params).Run(&utterance, false));
    return PrintToString(utterance.sentence(), /*single_line=*/true);
  };
  const CapturedLog log;
  EXPECT_EQ(run("say { text: ' you & me ' } say { pause: 1 } say { text: 'X&Y' }"),
            "say { text: \"you and me\" } say { pause: 1 } say { text: \"X&Y\" } ");
  EXPECT_EQ(log.text(), "WARNING: Failed to rewrite input: [X&Y]\n");

  // The rule knows the composed letter only.
  const char decomposed[] = "say { text: 'cafe\u0301' }";
  EXPECT_EQ(run(decomposed), "say { text: \"cafe\u0301\" } ");
  params.set_normalize_to_nfc(true);
  EXPECT_EQ(run(decomposed), "say { text: \"cafe\" } ");
}

}  // namespace
}  // namespace speech::tts
