#include "speech/velko/engine/text_normalizer/brisalt/convert_voicemod.h"

#include <gmock/gmock.h>

#include "base/commandlineflags.h"
#include "base/testing/captured_log.h"
#include "base/testing/parse.h"

DECLARE_bool(allow_advanced_voicemod);

namespace speech::velko {
namespace {

// The tree that word 1 and its token get, or "failed" and the cause.
std::string Convert(const std::string& voice_mod) {
  const CapturedLog log;
  Word word;
  Parse(voice_mod, word.mutable_voice_mod());
  LinguisticStream tokens, words;
  LinguisticItem* const item = words.Append();
  tokens.Append()->first_daughter(item);
  if (!ConvertVoicemodAtWordLevel(word, 1, item)) return log.records()[0].text;
  EXPECT_EQ(item->ToString(), tokens.head()->ToString());
  return item->entries().empty() ? "" : (*item)["voicemod"].tmval().ToString();
}

std::string Advanced(const std::string& instruction) {
  return "advanced { word_index: 1 " + instruction + " }";
}

TEST(ConvertVoicemod, KnowsAllInstructions) {
  const std::string kSamples = "{ time: 0 value: 1 } ", kMore = "{ time: 1 value: 2 } ";
  FLAGS_allow_advanced_voicemod = true;
  const struct {
    std::string voice_mod, tree;
  } cases[] = {
      {"", ""},
      {"f0_scale: 1.25 dur_scale: 2", "word.dur { 2.000000 } ; word.f0 { 1.250000 } ; "},
      {"f0_scale: nan dur_scale: inf", "word.dur { 1000.000000 } ; "},
      {"advanced { word_index: 0 factor: F0 }", ""},
      {Advanced("item: SYLLABLE item_index: 2 transform: MEAN factor: F0 "
                "mean_params { mean: 120 deviation: 10 }") +
           Advanced("item: SYLLABLE item_index: 2 transform: MEAN factor: DURATION "
                    "mean_params { mean: 120 deviation: 10 }"),
       "syllable.2.model_dur_mean { 120.000000 0.000000 } ; syllable.2.model_f0_mean { 120.000000 "
       "10.000000 } ; "},
      {Advanced("interval: SPAN_END span_id: 3"), "word.span_3.end { 0.000000 } ; "},
      {Advanced("interval: SPAN_START span_id: 3 transform: RANDOM_OPERATOR factor: DIPLOPHONIA "
                "operator_params " +
                kSamples),
       "word.span_3.random_secpulse { 0.000000 1.000000 } ; "},
      {Advanced("item: PHRASE factor: JITTER operator_params " + kSamples + "operator_params " +
                kMore),
       "phrase.jitter { 0.000000 1.000000 1.000000 2.000000 } ; "},
      {Advanced("transform: PIECEWISE_LINEAR factor: F0 piecewise_params { sample " + kSamples +
                "deviation: 5 }"),
       "word.model_f0_piecewiselinear { 0.000000 1.000000 5.000000 } ; "},
      {Advanced("transform: COPYCAT factor: F0 copycat_params { sample " + kSamples +
                "time_addressing: PHONEME_INDEX }"),
       "word.model_f0_CopyCatWithPhonemeAddressing { 0.000000 1.000000 } ; "},
      {Advanced("item: PHONEME"),
       "ERROR: condition failed: advanced.item_index() (-1) >= 0 (0). proto message: word_index: "
       "1 item: PHONEME"},
      {Advanced(""), "ERROR: Error: (!(advanced.has_factor())). proto message: word_index: 1"},
      {Advanced("factor: F0"),
       "ERROR: condition failed: advanced.operator_params_size() (0) > 0 (0). proto message: "
       "word_index: 1 factor: F0"},
      {Advanced("factor: DURATION transform: PIECEWISE_LINEAR"),
       "ERROR: condition failed: advanced.factor() (1) == tts::F0 (0). proto message: word_index: "
       "1 transform: PIECEWISE_LINEAR factor: DURATION"},
  };
  for (const auto& test : cases) EXPECT_EQ(Convert(test.voice_mod), test.tree);
  FLAGS_allow_advanced_voicemod = false;
  EXPECT_EQ(Convert(Advanced("item: PHONEME")), "");
}

}  // namespace
}  // namespace speech::velko
