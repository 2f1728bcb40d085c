#include "speech/velko/engine/hmm/decision_trees/regular_decision_tree_registry.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"
#include "speech/velko/engine/hmm/testing/random_trees.h"

namespace speech::velko::hmm {
namespace {

const std::vector<ModelType> kTypes = {ModelType::kMcp, ModelType::kDur};

TEST(RegularDecisionTreeRegistryTest, QueryAndLabelAgree) {
  RandomTrees random;
  const std::string text = "<TREES>\n<mcp>\n" + random.Stream(3, 20) + "</mcp>\n<dur>\n" +
                           random.Stream(1, 10) + "</dur>\n</TREES>\n";
  MemoryFile file(text.data(), text.size());
  RegularDecisionTreeRegistry trees;
  ASSERT_TRUE(trees.Load(&file, kTypes));
  EXPECT_EQ(trees.NumTrees(ModelType::kMcp), 3u);
  EXPECT_EQ(trees.NumTrees(ModelType::kLf0), 0u);
  EXPECT_TRUE(trees.HasPdfIdsUpTo(20, ModelType::kMcp, 2));
  EXPECT_FALSE(trees.HasPdfIdsUpTo(19, ModelType::kMcp, 2));
  EXPECT_FALSE(trees.HasPdfIdsUpTo(20, ModelType::kMcp, 3));

  uint32_t by_query, by_label;
  for (int i = 0; i < 1000; ++i) {
    const std::string label = random.Label();
    const FastSpecQuery_by_Quelan query(trees.query_data(), label);
    for (size_t state = 0; state < 3; ++state) {
      ASSERT_TRUE(trees.FindPdfId(ModelType::kMcp, label, state, &query, &by_query));
      ASSERT_TRUE(trees.FindPdfId(ModelType::kMcp, label, state, nullptr, &by_label));
      ASSERT_EQ(by_query, by_label) << label;
    }
  }
  EXPECT_FALSE(trees.FindPdfId(ModelType::kMcp, "a", 3, nullptr, &by_label));
  EXPECT_FALSE(trees.FindPdfId(ModelType::kLf0, "a", 0, nullptr, &by_label));

  const auto save = [&](speech::tts::FileResource* out) { return trees.Save(out, kTypes); };
  const std::string saved = SavedBytes(save);
  MemoryFile again(saved.data(), saved.size());
  RegularDecisionTreeRegistry reloaded;
  EXPECT_TRUE(reloaded.Load(&again, kTypes));
}

TEST(RegularDecisionTreeRegistryTest, RefusesOtherSections) {
  const struct {
    std::string text, message;
  } kCases[] = {
      {"<MODELS>", "Opening tag \"TREES\" not found"},
      {"<TREES> <dur> {*}[2] s_1 </dur>", "Opening tag \"mcp\" not found"},
      {"<TREES> <mcp> </mcp>", "Failed to load regular tree \"mcp\""},
      {"<TREES> <mcp> {*}[2] s_1 <dur>", "Opening tag \"dur\" not found"},
      {"<TREES> <mcp> {*}[2] s_1 </mcp> <dur> {*}[2] s_1 </dur> <x>", "Closing tag \"TREES\""},
  };
  for (const auto& c : kCases) {
    const CapturedLog log;
    MemoryFile file(c.text.data(), c.text.size());
    RegularDecisionTreeRegistry trees;
    EXPECT_FALSE(trees.Load(&file, kTypes)) << c.text;
    EXPECT_NE(log.text().find(c.message), std::string::npos) << log.text();
  }
}

}  // namespace
}  // namespace speech::velko::hmm
