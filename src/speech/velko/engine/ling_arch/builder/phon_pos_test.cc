#include "speech/velko/engine/ling_arch/builder/phon_pos.h"

#include <gmock/gmock.h>

#include <cstring>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

PhonPos Parse(const std::string& text) {
  PhonPos position = {};
  EXPECT_TRUE(ParsePhonPos(text, &position)) << text;
  return position;
}

bool operator==(const PhonPos& a, const PhonPos& b) { return std::memcmp(&a, &b, sizeof(a)) == 0; }

TEST(PhonPos, EveryPositionComesBackFromItsText) {
  std::vector<PhonPos> positions = {{1, 0, 0, 1}};
  for (uint8_t before = 0; before <= 2; ++before) {
    for (uint8_t after = 0; after <= 2; ++after) {
      positions.push_back({before, 1, 0, after});
      for (uint8_t type = 2; type <= 4; ++type) {
        for (uint8_t number = 0; number <= 10; ++number) {
          positions.push_back({before, type, number, after});
        }
      }
    }
  }
  for (const PhonPos& position : positions) {
    EXPECT_TRUE(Parse(ToString(position)) == position) << ToString(position);
  }
}

TEST(PhonPos, ReadsItsText) {
  EXPECT_TRUE((Parse("#i12*") == PhonPos{1, 2, 2, 2}));
  EXPECT_TRUE((Parse("~c44~") == PhonPos{0, 4, 10, 0}));
  EXPECT_TRUE((Parse("i**") == PhonPos{0, 2, 0, 0}));
  EXPECT_TRUE((Parse("*sil*") == PhonPos{1, 0, 0, 1}));
  EXPECT_TRUE((Parse("vowel#") == PhonPos{0, 1, 0, 1}));

  CapturedLog log;
  for (const char* text : {"", "#", "##", "f21", "i", "x11", "f15", "i1**"}) {
    PhonPos position = {2, 2, 2, 2};
    EXPECT_FALSE(ParsePhonPos(text, &position)) << text;
    EXPECT_TRUE((position == PhonPos{2, 2, 2, 2}));
  }
}

TEST(PhonPos, CostsWhatAPatternDoesNotCover) {
  const struct {
    const char *position, *pattern;
    float cost;
  } cases[] = {
      {"i12", "*i12", 1}, {"i12", "f12", 20},    {"i12", "c12", 1},    {"v", "c**", 20},
      {"#v#", "#v#", 0},  {"#i12", "~i22~", 10}, {"#i12", "*i***", 3}, {"c12", "i12", 20},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(PhonPosCost(Parse(c.position), Parse(c.pattern)), c.cost)
        << c.position << " " << c.pattern;
  }
}

}  // namespace
}  // namespace speech::velko
