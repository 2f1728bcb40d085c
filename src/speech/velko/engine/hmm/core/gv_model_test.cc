#include "speech/velko/engine/hmm/core/gv_model.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::velko::hmm {
namespace {

const std::vector<ModelType> kTypes = {ModelType::kMcp, ModelType::kLf0, ModelType::kDur};

TEST(GvModel, TheSectionHasAllStreamsOrIsMissing) {
  const std::string mcp = Bytes<uint32_t>({2}) + Bytes<double>({0.5, 32, 1, 0.25});
  const std::string text = "<GLOBAL-VARIANCE>\n<mcp>\n" + mcp + "  </mcp>\n<lf0>\n" +
                           Bytes<uint32_t>({0}) + "</lf0>\n</GLOBAL-VARIANCE>\nrest";
  MemoryFile file(text.data(), text.size());
  GvModels models;
  ASSERT_TRUE(LoadGlobalVariance(&file, kTypes, &models));
  EXPECT_EQ(file.get_char(), 'r');
  const gv::Model& model = *models[ModelType::kMcp];
  EXPECT_EQ(model.mean(), (std::vector<double>{0.5, 32}));
  EXPECT_EQ(model.variance(), (std::vector<double>{1, 0.25}));
  EXPECT_EQ(models[ModelType::kLf0]->dimension(), 0u);
  EXPECT_FALSE(model.Equals(*models[ModelType::kLf0], 100));

  const std::string saved = SavedBytes(
      [&](speech::tts::FileResource* out) { return SaveGlobalVariance(models, kTypes, out); });
  MemoryFile saved_file(saved.data(), saved.size());
  GvModels copy;
  ASSERT_TRUE(LoadGlobalVariance(&saved_file, kTypes, &copy));
  EXPECT_TRUE(copy[ModelType::kMcp]->Equals(model, 0));

  const std::string other = "<REGRESSION-CLASS-MAP>\n";
  MemoryFile other_file(other.data(), other.size());
  GvModels none;
  EXPECT_TRUE(LoadGlobalVariance(&other_file, kTypes, &none));
  EXPECT_TRUE(none.empty());
  EXPECT_EQ(other_file.Tell(), 0);

  const CapturedLog log;
  for (size_t i = 20; i < text.size() - 5; ++i) {
    MemoryFile cut(text.data(), i);
    EXPECT_FALSE(LoadGlobalVariance(&cut, kTypes, &none)) << i;
  }
  models.erase(ModelType::kLf0);
  EXPECT_FALSE(SaveGlobalVariance(models, kTypes, &file));
}

}  // namespace
}  // namespace speech::velko::hmm
