#include "speech/tts/engine/phonology/base/label_util.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "nlp/fst/openfst.h"

namespace speech {
namespace {

using Labels = std::vector<int>;

TEST(SymbolLabelUtil, FindsSymbolsAndLabels) {
  fst::SymbolTable symbols;
  symbols.AddSymbol("a", 5);
  symbols.AddSymbol("b", 7);
  symbols.AddSymbol("far", 1LL << 32);
  const SymbolLabelUtil util(&symbols, " ");
  Labels labels = {1, 2, 3};
  std::string text = "x";
  EXPECT_TRUE(util.StringToLabels(" b   a", &labels));
  EXPECT_EQ(labels, (Labels{7, 5}));
  EXPECT_TRUE(util.LabelsToString({5, 7}, &text));
  EXPECT_EQ(text, "a b");
  EXPECT_TRUE(util.StringToLabels("", &labels));
  EXPECT_EQ(labels, Labels());
  EXPECT_TRUE(util.LabelsToString({}, &text));
  EXPECT_EQ(text, "");

  const CapturedLog log;
  EXPECT_FALSE(util.StringToLabels("a c", &labels));
  EXPECT_FALSE(util.StringToLabels("far", &labels));
  EXPECT_FALSE(util.LabelsToString({5, 6}, &text));
  EXPECT_EQ(log.text(),
            "ERROR: Unknown symbol: c\n"
            "ERROR: Magnitude of symbol label too large: 4294967296\n"
            "ERROR: Unknown symbol label: 6\n");
}

TEST(HangeulJamoLabelUtil, TakesSyllablesApart) {
  const HangeulJamoLabelUtil util;
  const struct {
    const char* text;
    Labels labels;
  } cases[] = {{"한", {19, 98, 172}},
               {"가", {1, 98}},
               {"힣", {19, 118, 195}},
               {"한가", {19, 98, 172, 1, 98}},
               {"", {}}};
  for (const auto& c : cases) {
    Labels labels;
    EXPECT_TRUE(util.StringToLabels(c.text, &labels));
    EXPECT_EQ(labels, c.labels);
    std::string text;
    EXPECT_TRUE(util.LabelsToString(labels, &text));
    EXPECT_EQ(text, c.text);
  }
  Labels labels;
  EXPECT_TRUE(util.StringToLabels("\u1112\u1161", &labels));
  EXPECT_EQ(labels, (Labels{19, 98}));
  for (const char* text : {"가a", "가\xff"}) EXPECT_FALSE(util.StringToLabels(text, &labels));
}

TEST(HangeulToJamo, KeepsOtherCharacters) {
  EXPECT_EQ(HangeulToJamo("K-각 가1"), "K-\u1100\u1161\u11a8 \u1100\u11611");
}

TEST(HangeulJamoLabelUtil, ComposesOnlySyllables) {
  const HangeulJamoLabelUtil util;
  std::string text;
  EXPECT_TRUE(util.LabelsToString({1, 1, 98}, &text));
  EXPECT_EQ(text, "가가");  // a lone consonant takes the first vowel

  const CapturedLog log;
  for (const int label : {99, 21, 0, 2147483647}) EXPECT_FALSE(util.LabelsToString({label}, &text));
  EXPECT_EQ(text, "가가");
  EXPECT_EQ(log.text(),
            "ERROR: Invalid jamo sequence\n"
            "ERROR: Cannot compose jamo: 1114\n"
            "ERROR: Cannot compose jamo: 10ff\n"
            "ERROR: Cannot compose jamo: 800010fe\n");
}

}  // namespace
}  // namespace speech
