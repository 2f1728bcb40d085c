#include "speech/velko/engine/hmm/core/regression_class_mapping.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"

namespace speech::velko::hmm {
namespace {

TEST(RegressionClassMappingTest, NamesDensities) {
  EXPECT_EQ(RegressionClassMapping::MakeKey(ModelType::kMcp, 0, -1, 4), "mcp_s2_untied_5");
  EXPECT_EQ(RegressionClassMapping::MakeKey(ModelType::kLf0, 1, 0, 0), "lf0_s3_untied_1-0");
}

TEST(RegressionClassMappingTest, FindsTransforms) {
  RegressionClassMapping mapping;
  for (int i = 0; i < 5; ++i) {
    mapping.AddEntry(RegressionClassMapping::MakeKey(ModelType::kMcp, 0, -1, i), i);
  }
  ASSERT_TRUE(mapping.FinalizeConstruction());
  HmmTransform transform;
  for (int i = 0; i < 3; ++i) transform.add_transforms();
  for (const uint32_t id : {3u, 4u, 0u, 0xffffffffu}) transform.add_classes_to_xforms(id);

  const struct {
    int pdf_index, transform;
    const char* message;
  } kCases[] = {
      {0, 3, ""},
      {1, -1, "Invalid transform ID: 4 (total number of transforms is 3)!"},
      {2, 0, ""},
      {3, -1, "Invalid transform ID"},
      {4, -1, "Invalid regression class ID: 4 (total number of regression classes is 4)!"},
      {5, -1, "No transforms for \"mcp_s2_untied_6\"!"}};
  for (const auto& c : kCases) {
    const CapturedLog log;
    EXPECT_EQ(mapping.LookupTransform(transform, ModelType::kMcp, 0, -1, c.pdf_index), c.transform);
    EXPECT_NE(log.text().find(c.message), std::string::npos) << log.text();
    EXPECT_EQ(log.text().empty(), c.transform >= 0);
  }
}

class RemapTest : public testing::Test {
 protected:
  RemapTest() {
    source_.AddEntry("a", 7);
    source_.AddEntry("b", 8);
    EXPECT_TRUE(source_.FinalizeConstruction());
  }

  static int ClassOf(const RegressionClassMapping& mapping, const std::string& key) {
    uint32_t class_id;
    return mapping.GetValue(key, &class_id) ? static_cast<int>(class_id) : -1;
  }

  RegressionClassMapping source_, target_;
  const RegressionClassMapping::Leaves source_leaves_ = {{1, "a"}, {2, "b"}};
};

TEST_F(RemapTest, FillsAnEmptyMapping) {
  ASSERT_TRUE(
      target_.Remap("x", source_, source_leaves_, {{1, "p"}, {2, "q"}, {3, "q"}}, {1, 0, 1}));
  EXPECT_EQ(target_.NumKeys(), 2u);
  EXPECT_EQ(ClassOf(target_, "p"), 8);
  EXPECT_EQ(ClassOf(target_, "q"), 7);  // the first density decides
}

TEST_F(RemapTest, OnlyChangesWhatAMappingHas) {
  target_.AddEntry("p", 1);
  target_.AddEntry("q", 2);
  ASSERT_TRUE(target_.FinalizeConstruction());
  const struct {
    RegressionClassMapping::Leaves leaves;
    std::vector<int> sources;
    const char* message;
  } kRefused[] = {{{{1, "p"}}, {0, 1}, "mismatches"},
                  {{{1, "p"}}, {2}, "source leaf corresponding to source PDF 3"},
                  {{{2, "p"}}, {0}, "target leaf corresponding to target PDF 1"},
                  {{{1, "r"}}, {0}, "target regression class for r"}};
  for (const auto& c : kRefused) {
    const CapturedLog log;
    EXPECT_FALSE(target_.Remap("x", source_, source_leaves_, c.leaves, c.sources));
    EXPECT_NE(log.text().find(c.message), std::string::npos) << log.text();
  }
  ASSERT_TRUE(target_.Remap("x", source_, source_leaves_, {{1, "p"}}, {0}));
  EXPECT_EQ(ClassOf(target_, "p"), 7);
  EXPECT_EQ(ClassOf(target_, "q"), 2);
}

}  // namespace
}  // namespace speech::velko::hmm
