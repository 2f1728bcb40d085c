#include "nlp/morphology/n_best_analyses.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace {

using nlp::morphology::Attributes;
using nlp::morphology::ExtractNBestPredictions;
using nlp::morphology::ProbOfValue;
using nlp::morphology::TokenPredictions;

// Values that are equally probable.
std::vector<ProbOfValue> Equal(const std::string& values) {
  std::vector<ProbOfValue> all;
  for (const char value : values) all.push_back({std::string(1, value), 0.5});
  return all;
}

// The values of "x" in each analysis.
std::string Order(int size, const std::vector<TokenPredictions>& predictions) {
  std::string order;
  for (const auto& analysis : ExtractNBestPredictions(size, predictions)) {
    for (const Attributes& word : analysis.words) order += word.at("x");
    order += " ";
  }
  return order;
}

TEST(NBestAnalyses, FindsThemWordByWord) {
  const auto analyses = ExtractNBestPredictions(
      2, {{{"POS", {{"NOUN", 0.7}, {"VERB", 0.3}}}},
          {},
          {{"POS", {{"ADJ", 0.6}, {"NOUN", 0.4}}}, {"num", {{"sg", 0.9}, {"pl", 0.1}}}}});
  ASSERT_EQ(analyses.size(), 2u);
  EXPECT_EQ(analyses[0].words,
            (std::vector<Attributes>{{{"POS", "NOUN"}}, {}, {{"POS", "ADJ"}, {"num", "sg"}}}));
  EXPECT_NEAR(analyses[0].cost, -std::log(0.7 * 0.6 * 0.9), 1e-12);
  EXPECT_EQ(analyses[1].words,
            (std::vector<Attributes>{{{"POS", "NOUN"}}, {}, {{"POS", "NOUN"}, {"num", "sg"}}}));
  EXPECT_NEAR(analyses[1].cost, -std::log(0.7 * 0.4 * 0.9), 1e-12);
}

TEST(NBestAnalyses, SettlesTheOrderOfEqualOnes) {
  EXPECT_EQ(Order(3, {{{"x", Equal("abc")}}}), "c b a ");
  EXPECT_EQ(Order(4, {{{"x", Equal("abcd")}}}), "d a b c ");
  EXPECT_EQ(Order(9, {{{"x", Equal("abcde")}}}), "e c a b d ");
  EXPECT_EQ(Order(4, {{{"x", Equal("ab")}}, {{"x", Equal("cd")}}}), "ad bc bd ac ");
  EXPECT_EQ(Order(0, {{{"x", Equal("ab")}}}), "");
  EXPECT_EQ(Order(1, {}), "");
}

TEST(NBestAnalyses, FindsTheBestOfAll) {
  std::mt19937 random(1);
  std::vector<TokenPredictions> predictions(4);
  std::vector<double> costs = {0};  // of all ways to choose
  for (TokenPredictions& word : predictions) {
    std::vector<double> longer;
    for (const char* value : {"a", "b", "c"}) {
      const double probability = (random() % 1000 + 1) / 1000.0;
      word["x"].push_back({value, probability});
      for (const double cost : costs) longer.push_back(cost - std::log(probability));
    }
    costs = longer;
  }
  std::sort(costs.begin(), costs.end());
  const auto analyses = ExtractNBestPredictions(20, predictions);
  ASSERT_EQ(analyses.size(), 20u);
  for (size_t i = 0; i < analyses.size(); ++i) EXPECT_NEAR(analyses[i].cost, costs[i], 1e-9);
}

}  // namespace
