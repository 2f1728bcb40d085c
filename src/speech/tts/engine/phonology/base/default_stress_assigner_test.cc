#include "speech/tts/engine/phonology/base/default_stress_assigner.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "speech/tts/engine/phonology/testing/test_phonology.h"

namespace speech::tts {
namespace {

struct Case {
  const char *phones, *spelling, *stressed;  // stressed is empty for a failure
};

void ExpectStresses(const PhonologyDefinitions& definitions, const std::vector<Case>& cases) {
  DefaultStressAssigner assigner;
  ASSERT_TRUE(assigner.Setup(definitions));
  for (const Case& c : cases) {
    std::string stressed;
    EXPECT_EQ(assigner.AddStress(c.phones, c.spelling, &stressed), *c.stressed != 0) << c.phones;
    EXPECT_EQ(stressed, c.stressed) << c.spelling;
  }
}

// In the tests' phonology "ai" always has stress, "@" never, and the other vowels may have it.
TEST(DefaultStressAssigner, StressesTheFirstVowelThatCanBe) {
  const CapturedLog log;
  ExpectStresses(TestPhonology(), {{"k a . t o", "", "k a1 . t o0"},
                                   {"k @ . t o", "", "k @0 . t o1"},
                                   {"k a . t ai . d ai", "", "k a0 . t ai1 . d ai2"}});
  EXPECT_EQ(log.text(), "");
}

TEST(DefaultStressAssigner, MakesAVowelThatCanBeStressed) {
  const CapturedLog log;
  ExpectStresses(TestPhonology(), {{"t @ . k @", "teke", "t e1 . k @0"}, {"sil", "", ""}});
  EXPECT_EQ(log.text(),
            "WARNING: No primary stress assigned to: t @ k @, spelling: teke\n"
            "WARNING: No primary stress assigned to: sil, spelling: \n"
            "ERROR: No vowels found for pron: sil in stress asignnent!\n");
}

TEST(DefaultStressAssigner, FollowsLettersOfTheSpelling) {
  ExpectStresses(TestPhonology("orthographic_stress_letters: 'á é ó'"),
                 {{"k a n . s o n", "canción", "k a0 n . s o1 n"},
                  {"a m . b a r", "ámbar", "a1 m . b a0 r"},
                  {"b @ . n a . n @", "benána", "b @0 . n a1 . n @0"},
                  {"t ai . p e", "taipé", "t ai2 . p e1"},
                  {"k a . t @", "caté", "k a1 . t @0"}});
}

TEST(DefaultStressAssigner, FollowsBeginningsAndEndings) {
  ExpectStresses(TestPhonology("primary_stress_triggers { ends_with: '' ends_with: 'n' }"
                               "primary_stress_triggers { starts_with: 'p r @' ends_with: 'o' }"
                               "orthographic_stress_letters: 'é'"),
                 {{"k a . t o n", "", "k a0 . t o1 n"},
                  {"k a . t e . t o", "", "k a0 . t e1 . t o0"},
                  {"p r @ . t e . t o . t o", "", "p r @0 . t e1 . t o0 . t o0"},
                  {"p r @ . t @ . t e . t o", "", "p r @0 . t @0 . t e1 . t o0"},
                  {"t o", "", "t o1"},
                  {"k a . t e . t o n", "caténon", "k a0 . t e1 . t o0 n"}});
}

TEST(DefaultStressAssigner, KeepsOneVowelWithPrimaryStressOnly) {
  PhonologyDefinitions definitions = TestPhonology(
      "phoneme_def { name: 'A' vowel: true } phoneme_def { name: 'Y' vowel: true }"
      "orthographic_stress_letters: 'á'");
  definitions.mutable_stress_def(1)->set_vowels("a e i o u ai A Y");
  const CapturedLog log;
  ExpectStresses(definitions,
                 {{"t a . t A . t A", "táta", "t a0 . t A1 . t a0"}, {"t Y . t Y", "", ""}});
  EXPECT_EQ(log.text(),
            "ERROR: Multiple primary marking phonemes found in t Y t Y, unable to normalize.\n");
}

TEST(DefaultStressAssigner, DoesWithoutSecondaryOrPrimaryStress) {
  PhonologyDefinitions definitions = TestPhonology("phoneme_def { name: 'E' vowel: true }");
  definitions.clear_stress_def();
  StressDefinition* stress = definitions.add_stress_def();
  stress->set_stress(0);
  stress->set_vowels("a e i o u ai @ E");
  ExpectStresses(definitions, {{"t E . t a", "", "t E0 . t a0"}});
  *definitions.add_stress_def() = *stress;
  definitions.mutable_stress_def(1)->set_stress(1);
  ExpectStresses(definitions, {{"t E . t E", "", "t E1 . t E0"}});
}

}  // namespace
}  // namespace speech::tts
