#include "speech/tts/engine/phonology/base/spelling_stress.h"

#include <gtest/gtest.h>

#include "speech/tts/engine/phonology/testing/test_phonology.h"

namespace speech::tts {
namespace {

TEST(SpellingStress, RemovesTheFirstMark) {
  const struct {
    const char *word, *mark, *result;
  } cases[] = {{"ca'fe'", "'", "cafe'"},
               {"cafe", "'", "cafe"},
               {"ca'fe", "", "ca'fe"},
               {"замо\u0301к", "\u0301", "замок"}};
  for (const auto& c : cases) EXPECT_EQ(RemoveStressIfAny(c.word, c.mark), c.result);
}

TEST(SpellingStress, DetectsTheStressedSyllable) {
  const struct {
    const char *definitions, *word, *letter;
    int index;
  } cases[] = {
      {"spelling_stress_mark: \"'\" vowel_letters: 'a  e'", "ca'fe", "a", 0},
      {"spelling_stress_mark: \"'\" vowel_letters: 'a  e'", "cafe'", "e", 1},
      {"spelling_stress_mark: \"'\" vowel_letters: 'a  e'", "ca'fe'", "a", 0},
      {"spelling_stress_mark: \"'\" vowel_letters: 'a  e'", "'cafe'", "", -7},
      {"spelling_stress_mark: \"'\" vowel_letters: 'a  e'", "cafe", "", -7},
      {"spelling_stress_mark: \"'\"", "ca'fe", "", -7},
      {"vowel_letters: 'a e'", "cafe", "", -7},
      {"spelling_stress_mark: \"''\" vowel_letters: 'a e'", "ca''fe", "", -7},
      {"spelling_stress_mark: '\u0301' vowel_letters: 'а о'", "замо\u0301к\u0301", "о", 1},
  };
  for (const auto& c : cases) {
    std::string letter;
    int index = -7;
    EXPECT_EQ(DetectStressedSyllable(TestPhonology(c.definitions), c.word, &letter, &index),
              c.index != -7);
    EXPECT_EQ(letter, c.letter) << c.definitions << c.word;
    EXPECT_EQ(index, c.index);
  }
}

TEST(SpellingStress, StressesThePronunciation) {
  // The letters a and o sound alike without stress; i has no reduced form.
  const PhonologyDefinitions definitions = TestPhonology(R"(
      spelling_stress_mark: "'" vowel_letters: "a e i o"
      vowel_phoneme_reduction { vowel_letter: "a" stressed_phoneme: "a" unstressed_phoneme: "@" }
      vowel_phoneme_reduction { vowel_letter: "o" stressed_phoneme: "o" unstressed_phoneme: "@" }
      vowel_phoneme_reduction { vowel_letter: "e" stressed_phoneme: "e" unstressed_phoneme: "i" })");
  const std::vector<std::string> legal_vowels = {"@", "@0", "a1", "e1", "i", "i0", "i1", "o1"};
  const struct {
    const char *spelling, *pronunciation, *stressed;
  } cases[] = {
      {"ka'ta", "k @ . t @", "k a1 . t @0"},
      {"kato'", "k @ . t @", "k @0 . t o1"},
      {"kate'", "k @ . t @", "k @0 . t a1"},
      {"kati'", "k @ . t @", "k @0 . t @1"},
      {"kati'", "k @ . t i", "k @0 . t i1"},
      {"kata'", "k @ t", ""},
      {"kata", "k @ . t @", ""},
  };
  for (const auto& c : cases) {
    LexicalPronunciation pronunciation(&legal_vowels);
    ASSERT_TRUE(pronunciation.FromString(c.pronunciation));
    EXPECT_EQ(AssignStressToPronunciation(definitions, c.spelling, &pronunciation),
              *c.stressed != 0);
    EXPECT_EQ(pronunciation.ToString(), *c.stressed ? c.stressed : c.pronunciation) << c.spelling;
  }
}

}  // namespace
}  // namespace speech::tts
