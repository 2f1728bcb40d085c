#include "speech/tts/engine/utterance/specification_helper.h"

#include <gtest/gtest.h>

#include "base/testing/parse.h"

namespace speech::tts {
namespace {

TEST(SpecificationHelperTest, EachTypeHasAList) {
  Utterance utterance;
  const auto size = [&](Specification::Type type) {
    return SpecificationHelper(std::as_const(utterance), type).Size();
  };
  EXPECT_EQ(size(Specification::UNIT_SELECTION), 0);
  EXPECT_EQ(utterance.ByteSizeLong(), 0u);

  SpecificationHelper units(&utterance, Specification::UNIT_SELECTION);
  SpecificationHelper(&utterance, Specification::PARAMETRIC_SYNTHESIS).AppendWithoutLinks();
  SpecificationHelper syllables(&utterance, Specification::SUPRASEGMENTAL_SYLLABLE);
  syllables.AppendWithoutLinks();
  syllables.AppendWithoutLinks();
  EXPECT_TRUE(units.Empty());
  EXPECT_EQ(size(Specification::SUPRASEGMENTAL_SYLLABLE), 2);
  EXPECT_EQ(utterance.ShortDebugString(),
            "unit_selection_data { input { } } "
            "parametric_synthesis_data { input { target_spec { links { own_index: 0 } } } } "
            "suprasegmental_syllable_data { input { target_spec { links { own_index: 0 } } "
            "target_spec { links { own_index: 1 } } } }");
}

TEST(SpecificationHelperTest, FindsTheFirstSpecificationOfAnItem) {
  // Diphones: the first phoneme has none. The last word has no syllables.
  auto utterance = Parse<Utterance>(
      R"(linguistic {
           words { links { own_index: 0 first_child: 0 last_child: 0 } }
           words { links { own_index: 1 first_child: 1 last_child: 1 } }
           words { links { own_index: 2 first_child: 2 last_child: 1 } }
           syllables { links { own_index: 0 parent: 0 first_child: 0 last_child: 0 } }
           syllables { links { own_index: 1 parent: 1 first_child: 1 last_child: 2 } }
           phonemes { links { own_index: 0 parent: 0 } }
           phonemes { links { own_index: 1 parent: 1 first_child: 0 last_child: 0 } }
           phonemes { links { own_index: 2 parent: 1 first_child: 1 last_child: 1 } }
         }
         unit_selection_data { input { target_spec { name: "sil-k" } target_spec { name: "k-a" } } })");
  SpecificationHelper helper(&utterance, Specification::UNIT_SELECTION);
  const LinguisticStructure& all = utterance.linguistic();
  EXPECT_EQ(helper.Get(all.words(0)), nullptr);
  EXPECT_EQ(helper.Get(all.words(1)), &helper.Get(0));
  EXPECT_EQ(helper.Get(all.words(2)), nullptr);
  EXPECT_EQ(helper.Get(all.syllables(0)), nullptr);
  EXPECT_EQ(helper.GetMutable(all.syllables(1)), helper.GetMutable(0));
  EXPECT_EQ(helper.Get(all.phonemes(0)), nullptr);
  EXPECT_EQ(helper.Get(all.phonemes(2)), &helper.Get(1));
}

TEST(SpecificationHelperTest, NeedsAType) {
  Utterance utterance;
  EXPECT_EXIT(SpecificationHelper(&utterance, Specification::NONE), testing::ExitedWithCode(1),
              "FATAL: Specification type not supported");
}

}  // namespace
}  // namespace speech::tts
