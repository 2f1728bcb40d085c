#include "speech/velko/engine/phonology/lexicon/lexicon_comparator.h"

#include <gmock/gmock.h>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/phonology/lexicon/marisa_lexicon.h"
#include "speech/velko/engine/phonology/lexicon/testing/lexicon_params.h"

namespace speech::velko {
namespace {

using testing::HasSubstr;

class LexiconComparatorTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(text_.Load("testdata/lexicon.txt")); }

  // What the lexicon finds when a word of its text is changed.
  std::string Difference(const Lexicon& lexicon, const std::string& entry) const {
    EXPECT_TRUE(lexicon.CompareToOther(text_));
    CombinedLexicon changed = text_;
    EXPECT_TRUE(changed.Add(entry));
    CapturedLog log;
    EXPECT_FALSE(lexicon.CompareToOther(changed));
    return log.text();
  }

  CombinedLexicon text_;
};

TEST_F(LexiconComparatorTest, FindsTheFirstDifferenceOfTexts) {
  const std::pair<std::string, std::string> cases[] = {
      {"id: 'new' c: ''", "(this) 11 word ids != (other) 12 word ids"},
      {"id: 'red' c: '' p { id: '0' v: 'r e1' } s { id: '0' v: 'red' }",
       "Test failed for word ID \"red\": Mismatching number of phonemes"},
      {"id: 'red' c: '' p { id: '0' v: 'r e0 d' } s { id: '0' v: 'red' }",
       "Test failed for word ID \"red\": (this) \"e1\" != (other) \"e0\""},
      {"id: 'red' c: '' p { id: '0' v: 'r e1 d' }", "(this) 10 spellings != (other) 9 spellings"},
      {"id: 'red' c: '' p { id: '0' v: 'r e1 d' } s { id: '0' v: 'reed' }",
       "(this) \"red\" <--> (other) \"reed\""},
      {"id: 'red' c: '' p { id: '0' v: 'r e1 d' } s { id: '0' v: 'red' } s { id: '1' v: 'read' }",
       "Word ID lists mismatch for spelling \"read\": (this) 2 != (other) 3"},
  };
  for (const auto& [entry, message] : cases) {
    EXPECT_THAT(Difference(text_, entry), HasSubstr(message));
  }
}

TEST_F(LexiconComparatorTest, FindsTheFirstDifferenceOfACompiledLexicon) {
  MarisaLexicon compiled;
  std::map<std::string, uint32_t> numbers;
  ASSERT_TRUE(compiled.Compile(LexiconParams(), text_, {}, &numbers, false));
  const std::pair<std::string, std::string> cases[] = {
      {"id: 'new' c: '' s { id: '0' v: 'red' }",
       "Spelling \"red\": Mismatching number of word IDs: 2 in combined lex and 1 in compressed"},
      {"id: 'red' c: '' s { id: '0' v: 'red' }",
       "word ID \"red\": Mismatching number of pronunciations (original: 0 vs. compressed: 1)!"},
      {"id: 'the' c: '' p { id: '0' v: 'd i1' } p { id: '1' v: 'd i1' } s { id: '0' v: 'the' }",
       "word ID \"the\", variant 1: Mismatching phones (original: d i1 vs. compressed: d @0)!"},
  };
  for (const auto& [entry, message] : cases) {
    EXPECT_THAT(Difference(compiled, entry), HasSubstr(message));
  }
  EXPECT_TRUE(compiled.CompareToOther(MarisaLexicon()));
  EXPECT_TRUE(LexiconComparator::Equal(compiled, MarisaLexicon()));
}

}  // namespace
}  // namespace speech::velko
