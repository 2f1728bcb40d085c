#include "speech/velko/engine/hmm/decision_trees/context_query.h"

#include <gtest/gtest.h>

#include <random>

#include "speech/velko/engine/hmm/labels/string_pattern_matcher.h"

namespace speech::velko::hmm {
namespace {

class ContextQueryTest : public testing::Test {
 protected:
  std::string RandomText(const char* letters, int num_letters, int max_size) {
    std::string text(random_() % (max_size + 1), ' ');
    for (char& c : text) c = letters[random_() % num_letters];
    return text;
  }

 private:
  std::mt19937 random_{1};
};

TEST_F(ContextQueryTest, AnswersLikeTheMatcher) {
  for (int round = 0; round < 200; ++round) {
    std::vector<std::string> patterns;
    for (int i = 0; i < 50; ++i) patterns.push_back(RandomText("ab*?*\xff", 6, 6));
    FastSpecQueryData data;
    data.Initialize(patterns);
    const std::string label = RandomText("aab\xff", 4, 20);
    const FastSpecQuery_by_Quelan query(data, label);
    for (size_t i = 0; i < patterns.size(); ++i) {
      ASSERT_EQ(query.Query(i), StringPatternMatcher::Match(label, patterns[i]))
          << label << " " << patterns[i];
    }
  }
}

TEST_F(ContextQueryTest, CompiledPatternsArePlainTexts) {
  const std::vector<std::string_view> patterns = {"*-a+*", "a^*", "*a*b*", "a?",
                                                  "",      "*",   "**",    "a^"};
  FastSpecQueryData data;
  data.InitializeCompiled(patterns);
  const auto answers = [&](const std::string& label) {
    std::string text;
    for (const bool answer : data.Match(label)) text += answer ? '1' : '0';
    return text;
  };
  EXPECT_EQ(answers("xa^y-a+b"), "11001111");
  EXPECT_EQ(answers("a*ba?"), "00111110");
  EXPECT_EQ(answers(""), "00001110");
}

}  // namespace
}  // namespace speech::velko::hmm
