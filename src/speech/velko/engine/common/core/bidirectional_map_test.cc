#include "speech/velko/engine/common/core/bidirectional_map.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"

namespace speech::velko {
namespace {

TEST(BidirectionalMap, NumbersNamesInTheirOrder) {
  BidirectionalMap<int16_t> map;
  map.Init({"old"});
  map.Init({"a", "b", "a", "A"});
  EXPECT_EQ(map.size(), 3u);
  EXPECT_EQ(map.get_index("b"), 1);
  EXPECT_EQ(map.get_index("A"), 2);
  EXPECT_EQ(map.get_name(2), "A");
  CapturedLog log;
  EXPECT_EQ(map.get_index("old"), -1);
}

TEST(BidirectionalMap, LogsWhatIsMissing) {
  BidirectionalMap<int16_t> map("stress");
  BidirectionalMap<uint16_t> unsigned_map("patterns");
  CapturedLog log;
  EXPECT_EQ(map.get_index("-1"), -1);
  EXPECT_TRUE(log.records().empty());
  EXPECT_EQ(map.get_index("x"), -1);
  EXPECT_EQ(map.get_name(-1), "");
  EXPECT_EQ(unsigned_map.get_index("x"), 65535);
  EXPECT_EQ(unsigned_map.get_name(65535), "");
  const char* const messages[] = {
      "Request for missing entry 'x' in bidirectional map \"stress\"",
      "Request for missing index \"-1\" in bidirectional map \"stress\"",
      "Request for missing entry 'x' in bidirectional map \"patterns\"",
      "Request for missing index \"65535\" in bidirectional map \"patterns\"",
  };
  ASSERT_EQ(log.records().size(), 4u);
  for (int i = 0; i < 4; ++i) {
    const std::string text = log.records()[i].text;
    EXPECT_EQ(text.substr(text.find("] ") + 2), messages[i]);
  }
}

TEST(PhoneMapping, AlwaysHasSilence) {
  PhoneMapping phones;
  phones.Init({"a", "b"});
  EXPECT_EQ(phones.get_index("sil"), 2);
  phones.Init({"sil", "a"});
  EXPECT_EQ(phones.get_index("sil"), 0);
  EXPECT_EQ(phones.size(), 2u);
}

}  // namespace
}  // namespace speech::velko
