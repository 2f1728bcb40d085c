#include "speech/tts/engine/textnorm/japanese/accent/accent_features.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/hash.h"
#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::tts::japanese {
namespace {

using velko::string_utils::UnSplitString;

// Trained models hold this text byte for byte.
TEST(AccentFeaturesTest, TemplatesAreThoseOfTrainedModels) {
  const std::string tovu = ALFeaturesForTovu().CreateTemplate();
  EXPECT_EQ(std::count(tovu.begin(), tovu.end(), '\n'), 153);
  EXPECT_EQ(tovu.size(), 3249u);
  EXPECT_EQ(farmhash::Fingerprint32(tovu.data(), tovu.size()), 0xfd78792f);
  const std::string unidic = ALFeaturesFromUniDic().CreateTemplate();
  EXPECT_EQ(std::count(unidic.begin(), unidic.end(), '\n'), 286);
  EXPECT_EQ(unidic.size(), 6172u);
  EXPECT_EQ(farmhash::Fingerprint32(unidic.data(), unidic.size()), 0xf170b413);
}

TEST(AccentFeaturesTest, DescribesWordsOfTheTokenizer) {
  const std::pair<ALFeaturesSeed, const char*> cases[] = {
      {{"東京", "トーキョー", 0, "名詞,固有名詞,地域,一般,*"},
       "東京 とーきょー 0 名詞,固有名詞,地域 * * 4 non * 1 * と ー * * と きょ ー"},
      {{"本", "ぼん", 1, "名詞,接尾,助数詞,*"},
       "本 ぼん 1 名詞,接尾,助数詞 * 1 2 ぼん 1 1 * ぼ ん * ぼ ん ぼ ん"},
      {{"New York", "さくら", 3, "UNKNOWN,*,*"},
       "New_York さくら 3 UNKNOWN * * 3 last * * * さ く く ら * く ら"},
      {{"3", "き", 2147483647, "名詞,数"}, "3 き 2147483647 名詞,数 1 * 1 * 1 * * き * * * * * き"},
      {{}, "* * * * * * 0 * * * * * * * * * * *"},
  };
  for (const auto& [seed, columns] : cases) {
    EXPECT_EQ(UnSplitString(ALFeaturesForTovu().ExtractFeatures(seed)), columns);
  }
}

TEST(AccentFeaturesTest, DescribesWordsOfUniDic) {
  const auto describe = [](const std::string& connection, const std::string& modification,
                           int atype) {
    const std::string fields =
        "名詞,普通名詞,,*,t,f,6,lemma,8,9,10,11,和,i,14,15,16,17,18,19,20,21,22,23,";
    const ALFeaturesSeed seed = {"個", "さくら", atype,
                                 fields + connection + "," + modification + ",x"};
    return ALFeaturesFromUniDic().ExtractFeatures(seed);
  };
  EXPECT_EQ(
      UnSplitString(describe("\"動詞%F2@0,形容詞%F3@-1\"", "M4@1", 3)),
      "個 さくら 名詞-普通名詞 t f lemma 和 i M4@1 動詞%F2@0,形容詞%F3@-1 M4@1 3 * * last * * * "
      "さ く く ら * く ら 3 動詞%F2@0 形容詞%F3@-1 * 2");
  const struct {
    const char* modification;
    int atype;
    const char* modified;
  } cases[] = {{"M1@2", -1, "1"}, {"M1@5", 1, "*"}, {"M2@1", 0, "2"},  {"M2@1", 2, "2"},
               {"M2@1", -1, "*"}, {"M4@1", 1, "1"}, {"M4@1", -1, "*"}, {"*", 1, "*"}};
  for (const auto& c : cases) EXPECT_EQ(describe("*", c.modification, c.atype)[29], c.modified);
}

}  // namespace
}  // namespace speech::tts::japanese
