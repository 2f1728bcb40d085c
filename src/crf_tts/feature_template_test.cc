#include "crf_tts/feature_template.h"

#include <gtest/gtest.h>

namespace crf_tts {
namespace {

TEST(FeatureTemplateTest, MakesFeaturesOfColumns) {
  const std::vector<Columns> tokens = {{"a", "1"}, {"b", "2"}, {"c", "3"}};
  const struct {
    const char* text;
    size_t position;
    const char* feature;
  } cases[] = {
      {"B", 1, "B"},
      {"U1:%x[-1,0]", 0, "U1:_B-1"},
      {"U1:%x[-8,0]", 1, "U1:_B-7"},
      {"U2:%x[2,0]", 0, "U2:c"},
      {"U2:%x[2,0]", 1, "U2:_B+1"},
      {"U2:%x[8,0]", 2, "U2:_B+8"},
      {"U3:%x[-1,0]/%x[-0,1]!", 1, "U3:a/2!"},
      {"U4:%x[,]", 2, "U4:c"},
  };
  for (const auto& c : cases) {
    std::string feature = "old";
    FeatureTemplate(c.text).Apply(tokens, c.position, &feature);
    EXPECT_EQ(feature, c.feature) << c.text;
  }
}

TEST(FeatureTemplateTest, NoTokenSuitsMalformedTemplates) {
  EXPECT_EQ(FeatureTemplate("U:%x[0,0]%x[1,16]").num_columns(), 17u);
  for (const char* text :
       {"U%x[9,0]", "U%x[-9,0]", "U%y[0,0]", "U%x(0,0)", "U%x[0;0]", "U%", "U%x[0,1", "U%x[2",
        "U%x", "U%x[4294967296,0]", "U%x[0,+1]", "U%x[0, 1]", "U%%x[0,0]"}) {
    EXPECT_GT(FeatureTemplate(text).num_columns(), 1'000'000u) << text;
  }
  EXPECT_GT(FeatureTemplate("U%x[0,4294967296]").num_columns(), 1'000'000u);
}

}  // namespace
}  // namespace crf_tts
