#include "speech/velko2/controller/tts_system.h"

#include <gmock/gmock.h>

#include "base/testing/captured_log.h"
#include "speech/ardel3/core/object_registry.h"
#include "speech/tts/engine/textnorm/pronounce/testing/words.h"
#include "speech/tts/engine/utterance/utterance_converter.h"
#include "speech/velko/engine/common/core/testing/files.h"
#include "speech/velko2/controller/testing/test_project.h"

namespace speech::velko {
namespace {

using testing::HasSubstr;

constexpr char kText[] = "hello read 12 & the bat";

// Works on the item stream, unlike the engine's own modules.
class LastWordModule : public TTSModule {
  using TTSModule::Run;
  bool Run(Utterance* utterance) const override {
    return utterance->RemoveWord(utterance->message().words_size() - 1);
  }
};
const ardel::ClassRegisterer kLastWord("remove_last_word", []() -> std::unique_ptr<ardel::Object> {
  return std::make_unique<LastWordModule>();
});

std::string Print(const Utterance& utterance) {
  EXPECT_TRUE(utterance.CheckIntegrity());
  return tts::Pronunciations(
      *tts::ConvertFromVelko2Utterance(utterance.message(), tts::Specification::NONE));
}

class TTSSystemTest : public testing::Test {
 protected:
  // Lists other modules than the project does.
  void SetModules(const std::string& names) { project_.file.set("modules", names); }

  // The words of the text with their phonemes, or what went wrong.
  std::string Run() const {
    const CapturedLog log;
    TTSSystem system(files_, mapped_files_);
    Utterance utterance;
    utterance.AddInputText(kText);
    return system.Setup(project_.file) && system.Run(&utterance) ? Print(utterance) : log.text();
  }

  TestProject project_;
  const PlainFiles files_;
  const MappedFiles mapped_files_;
};

TEST_F(TTSSystemTest, DoesWhatItsProjectSays) {
  EXPECT_EQ(Run(),
            "sil[sil] hello[h e0 . l o1] read_past[r e1 d] one[w a1 n] two[t u1] red[r e1 d] "
            "the[d @0] bat[b a1 t] sil[sil]");

  project_.SetFile("resolve_homographs_simple",
                   "definition { spelling: 'read' wordid: 'read_past' is_default: true }"
                   "definition { spelling: 'read' wordid: 'read_now' follow_word: 'hello' }");
  project_.SetFile("variant_selection_model", "feature { name: 'wordid:the' weight: 0.1 weight: 0 }");
  tts::WriteTextGrammar(project_.folder.Path("grammar"), "' one '");
  EXPECT_EQ(Run(),
            "sil[sil] hello[h e0 . l o1] read_now[r i1 d] one[w a1 n] two[t u1] one[w a1 n] "
            "the[d i1] bat[b a1 t] sil[sil]");

  SetModules("tokenize_and_classify_brisalt rewrite_simple");
  EXPECT_THAT(Run(), HasSubstr("Failed to tokenize input: [hello read 12 & the bat]"));
  SetModules("rewrite_simple tokenize_and_classify_brisalt verbalize_brisalt");
  EXPECT_EQ(Run(), "sil[] hello[] [] one[] two[] one[] the[] bat[] sil[]");
}

TEST_F(TTSSystemTest, SharesWhatIsLoaded) {
  TTSSystem system(files_, mapped_files_);
  SetModules("  ");
  ASSERT_TRUE(system.Setup(project_.file));
}

TEST_F(TTSSystemTest, RunsModulesAsOftenAsTheyAreListed) {
  const CapturedLog log;
  SetModules("tokenize_and_classify_brisalt verbalize_brisalt pronounce  pronounce "
             "sentence_boundary");
  TTSSystem system(files_, mapped_files_);
  Utterance utterance;
  utterance.AddInputText("hello");
  // A second set-up replaces the first one.
  ASSERT_TRUE(system.Setup(project_.file) && system.Setup(project_.file));
  EXPECT_THAT(system.Modules(),
              testing::ElementsAre("tokenize_and_classify_brisalt", "verbalize_brisalt",
                                   "pronounce", "pronounce"));
  EXPECT_TRUE(system.Run(&utterance));
  EXPECT_EQ(log.text(), "Utterance already has phonemes, skipping pronounce module\n");
}

}  // namespace
}  // namespace speech::velko
