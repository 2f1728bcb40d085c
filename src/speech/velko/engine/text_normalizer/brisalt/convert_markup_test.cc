#include "speech/velko/engine/text_normalizer/brisalt/convert_markup.h"

#include <gtest/gtest.h>

#include <string>

#include "base/testing/captured_log.h"
#include "base/testing/parse.h"

namespace speech::velko::internal {
namespace {

std::string Convert(const std::string& older) {
  markup::Sentence source;
  tts::Sentence target;
  Parse(older, &source);
  Velko1MarkupToTtsMarkup(source, &target);
  EXPECT_TRUE(target.IsInitialized());
  return target.ShortDebugString();
}

TEST(ConvertMarkup, RewritesWhatIsSaid) {
  const char* const kCases[][2] = {
      {"text: 'a' digit: 'b' words: 'c' letters: 'd' verbatim: 'e' pause: 0.5",
       "text: 'a' digit: 'b' words: 'c' letters: 'd' verbatim: 'e' pause: 0.5"},
      {"cardinal: -12 ordinal: 3", "cardinal { integer: '-12' } ordinal { integer: '3' }"},
      {"decimal { number: 18446744073709551615 fraction: '05' negative: true style: 's3' }",
       "decimal { negative: true integer_part: '18446744073709551615' fractional_part: '05' "
       "          style: 3 }"},
      {"fraction { numerator: 1 denominator: 2 style: 's3' }",
       "fraction { numerator: '1' denominator: '2' }"},
      {"measure { number: 5 units: 'm' units_prefix: 'k' fraction: '2' style: 's2' }"
       "percent { number: 7 }",
       "measure { decimal { integer_part: '5' fractional_part: '2' } units: 'km' style: 2 }"},
      {"percent { number: 7 negative: true style: 's2' }",
       "measure { decimal { negative: true integer_part: '7' } units: 'percent' }"},
      {"money { major: 5 currency: 'USD' }",
       "money { amount { integer_part: '5' fractional_part: '0' } currency: 'usd' }"},
      {"money { minor { number: 7 zeros: 1 } style: 'x12y' }",
       "money { amount { fractional_part: '07' } currency: '' style: 12 }"},
      {"telephone { country_code: 44 part { number: 0 zeros: 3 } part { number: 12 } }",
       "telephone { country_code: '44' number_part: '000' number_part: '12' }"},
      {"date { day: 1 month: MONTH12 year: 1999 text: 'x' style: 'sx' }",
       "date { day: '1' month: '12' year: '1999' style: 0 }"},
      {"time { hours: 1 minutes: 2 seconds: 3 zone: 'z' style: 's1' }",
       "time { hours: 1 minutes: 2 seconds: 3 zone: 'z' style: 1 }"},
      {"wordsequence { word { id: 'a' variant: 'b' } word { id: 'c' } }",
       "word_sequence { id: 'a' variant: 'b' } word_sequence { id: 'c' variant: '' }"},
      {"voicemod { dur_scale: 2 } alternative { key: 1 } foreign_language: 'x'",
       "voicemod { dur_scale: 2 }"},
  };
  for (const auto& [older, newer] : kCases) {
    const auto expected = Parse<tts::Sentence>("say { " + std::string(newer) + " }");
    EXPECT_EQ(Convert("say { " + std::string(older) + " }"), expected.ShortDebugString());
  }
}

TEST(ConvertMarkup, KeepsEntriesAndStyles) {
  const CapturedLog log;
  EXPECT_EQ(Convert("entry { id: 'a' c: '' } style { date: 's2' money: 's' } transform { }"),
            "entry { id: \"a\" c: \"\" } style { money: 1 date: 2 }");
  EXPECT_NE(log.text().find("Failed to convert style [s]"), std::string::npos);
}

TEST(ConvertMarkup, LimitsZeros) {
  const CapturedLog log;
  EXPECT_LT(Convert("say { telephone { part { number: 1 zeros: 4294967295 } } }").size(), 200u);
}

}  // namespace
}  // namespace speech::velko::internal
