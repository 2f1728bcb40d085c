#include "speech/tts/engine/learning/grad_boost/model.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"
#include "speech/tts/engine/learning/grad_boost/testing/model_suite_record.h"

namespace speech::tts::grad_boost {
namespace {

using testing::DoubleEq;
using testing::DoubleNear;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

class LoadedSuite {
 public:
  explicit LoadedSuite(const std::string& record)
      : record_(record), file_(record_.data(), record_.size()), ok_(suite_.Load(&file_)) {}

  bool ok() const { return ok_; }
  const Model& model(const std::string& name) const { return suite_.models().at(name); }

  // Asks a model about a word with these features.
  std::string Predict(const std::string& name, const std::vector<std::string>& features,
                      std::map<std::string, double>* scores = nullptr,
                      bool normalize = true) const {
    std::vector<::grad_boost::Event> events;
    for (const std::string& feature : features) {
      uint32_t id;
      EXPECT_TRUE(suite_.feature_ids().Lookup(feature, &id));
      events.push_back({static_cast<int32_t>(id), 1.0f});
    }
    return model(name).Predict(events, scores, normalize);
  }

 private:
  const std::string record_;
  velko::MemoryFile file_;
  ModelSuite suite_;
  const bool ok_;
};

const std::map<std::string, TestModel> kModels = {
    {"case",
     {{{"dative", 1}, {"genitive", 0}, {"nominative", 0.5}},
      {{"to", {{"dative", 1}}},
       {"of", {{"genitive", 3}, {"nominative", 1.5}}},
       {"large", {{"dative", 98}, {"genitive", 100}, {"nominative", -0.5}}}}}},
    {"number", {{{"singular", 0.25}, {"plural", 0}}, {{"many", {{"plural", 1}}}}, true}},
};

TEST(Model, WeighsFeatures) {
  const LoadedSuite suite(ModelSuiteRecord(kModels));
  ASSERT_TRUE(suite.ok());
  EXPECT_EQ(suite.model("case").classes_num(), 3);
  EXPECT_EQ(suite.model("case").features_num(), 3);
  EXPECT_EQ(suite.Predict("case", {}), "dative");
  EXPECT_EQ(suite.Predict("case", {"of"}), "genitive");
  EXPECT_EQ(suite.Predict("case", {"to", "many"}), "dative");

  // Sums are rounded to single precision, so the last digits aren't those of exact arithmetic.
  std::map<std::string, double> probabilities = {{"old", 1}};
  EXPECT_EQ(suite.Predict("case", {"of"}, &probabilities), "genitive");
  EXPECT_THAT(probabilities, ElementsAre(Pair("dative", DoubleNear(0.0900305746, 5e-11)),
                                         Pair("genitive", DoubleNear(0.6652409665, 5e-11)),
                                         Pair("nominative", DoubleNear(0.2447284750, 5e-11))));

  EXPECT_EQ(suite.model("number").classes_num(), 2);
  EXPECT_EQ(suite.Predict("number", {}), "singular");
  EXPECT_EQ(suite.Predict("number", {"many", "of"}, &probabilities), "plural");
  EXPECT_THAT(probabilities,
              ElementsAre(Pair("plural", DoubleNear(1 / (1 + std::exp(-0.75)), 1e-7)),
                          Pair("singular", DoubleNear(1 / (1 + std::exp(0.75)), 1e-7))));

  std::map<std::string, double> sums;
  EXPECT_EQ(suite.Predict("case", {"of"}, &sums, /*normalize=*/false), "genitive");
  EXPECT_THAT(sums, ElementsAre(Pair("dative", 1), Pair("genitive", 3), Pair("nominative", 2)));
  EXPECT_EQ(suite.Predict("number", {"many"}, &sums, /*normalize=*/false), "plural");
  EXPECT_EQ(sums["plural"] - sums["singular"], 0.75);
}

TEST(Model, SurvivesLargeScores) {
  const LoadedSuite suite(ModelSuiteRecord(kModels));
  std::map<std::string, double> probabilities;
  EXPECT_EQ(suite.Predict("case", {"large"}, &probabilities), "genitive");
  EXPECT_THAT(probabilities, ElementsAre(Pair("dative", DoubleNear(0.26894, 1e-5)),
                                         Pair("genitive", DoubleNear(0.73106, 1e-5)),
                                         Pair("nominative", DoubleNear(0, 1e-9))));
}

// Near 0 the probabilities of two labels are equal before the scores are.
TEST(Model, PrefersTheSecondOfTwoEqualLabels) {
  for (const int code : {0, -32, -33}) {
    // The label that the dictionary puts second gets the bias.
    const auto labels = velko::BuiltDictionary(std::vector<std::string>{"a", "b"});
    const std::string first = velko::KeyOf(labels, 0), second = velko::KeyOf(labels, 1);
    const LoadedSuite suite(ModelSuiteRecord(
        {{"", {{{first, 0}, {second, std::ldexp(code, -30)}}, {{"feature", {}}}, true}}}));
    ASSERT_TRUE(suite.ok());
    std::map<std::string, double> probabilities;
    EXPECT_EQ(suite.Predict("", {"feature"}), code == 0 ? second : first);
    EXPECT_EQ(suite.Predict("", {"feature"}, &probabilities), code == -33 ? first : second);
    EXPECT_EQ(probabilities[first] == probabilities[second], code != -33);
  }
}

TEST(Model, ComparesModels) {
  const LoadedSuite suite(ModelSuiteRecord(kModels));
  const auto equals_changed = [&](auto change) {
    std::map<std::string, TestModel> models = kModels;
    change(&models["case"]);
    return LoadedSuite(ModelSuiteRecord(models))
        .model("case")
        .IsApproximatelyEqual(suite.model("case"));
  };
  EXPECT_TRUE(equals_changed([](TestModel*) {}));
  EXPECT_TRUE(equals_changed([](TestModel* m) { m->weights["to"]["dative"] += 0x1p-20; }));
  EXPECT_FALSE(equals_changed([](TestModel* m) { m->weights["to"]["dative"] += 0x1p-16; }));
  EXPECT_FALSE(equals_changed([](TestModel* m) { m->biases["dative"] += 0x1p-16; }));
  EXPECT_FALSE(equals_changed([](TestModel* m) { m->biases["locative"] = 0; }));
  EXPECT_FALSE(equals_changed([](TestModel* m) { m->weights.erase("to"); }));

  ::grad_boost::FeaturePB feature;
  EXPECT_TRUE(suite.model("case").SerializeFeature(2, &feature));
  EXPECT_EQ(feature.weight_size(), 3);
  EXPECT_FALSE(suite.model("case").SerializeFeature(3, &feature));
  EXPECT_EQ(feature.ByteSizeLong(), 0u);
}

TEST(ModelSuite, RefusesDamagedRecords) {
  const std::string record = ModelSuiteRecord({{"only", kModels.at("case")}});
  const size_t name = record.find("only");
  const auto with = [&](size_t position, int32_t number) {
    return std::string(record).replace(position, 4, velko::Bytes<int32_t>({number}));
  };
  const std::pair<std::string, std::string> cases[] = {
      {with(name + 4, -1), "Failed to read features count!"},
      {with(name + 4, 4), "Failed to read labels!"},
      {with(name + 8, -1), "Failed to read features count!"},
      {with(name + 8, 4),
       "Failed to load shrunk weights\nERROR: Failed to read model \"only\" (id: 0)!"},
      {with(name - 4, -1), "Failed to read model name!"},
      {with(name - 8, 2), "Failed to read model name!"},
      {with(name - 8, 2) + record.substr(name - 4), "Duplicate model detected!"},
      {record.substr(0, name - 8), "Failed to read number of models from file!"},
      {"", "Failed to load feature IDs!"},
  };
  for (const auto& [damaged, message] : cases) {
    const CapturedLog log;
    EXPECT_FALSE(LoadedSuite(damaged).ok());
    EXPECT_THAT(log.text(), HasSubstr(message));
  }
}

}  // namespace
}  // namespace speech::tts::grad_boost
