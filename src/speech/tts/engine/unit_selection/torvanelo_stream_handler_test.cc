#include "speech/tts/engine/unit_selection/torvanelo_stream_handler.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"

namespace speech::tts {
namespace {

using StreamWeight = UnitSelectionConfig::Preselection::Torvanelo::StreamWeight;

TEST(TorvaneloStreamHandlerTest, TakesTheLastWeightOfAStream) {
  TorvaneloStreamHandler::Config config;
  for (const float weight : {0.5f, 2.0f}) {
    config.add_stream_weights()->set_stream_id(StreamWeight::TRACK_F0);
    config.mutable_stream_weights()->rbegin()->set_weight(weight);
  }
  const TorvaneloStreamHandler handler(config);
  EXPECT_EQ(handler.weight(StreamWeight::TRACK_F0), 2);
  EXPECT_EQ(handler.weight(StreamWeight::TRACK_SUPRA_SEGMENTAL_LF0), 1);
}

TEST(TorvaneloStreamHandlerTest, KnowsStreamsByName) {
  auto id = StreamWeight::TRACK_F0;
  EXPECT_TRUE(TorvaneloStreamHandler::NameToId("track_cmp", &id));
  EXPECT_EQ(id, StreamWeight::TRACK_COMPOSITE);
  const CapturedLog log;
  EXPECT_FALSE(TorvaneloStreamHandler::NameToId("TRACK_F0", &id));
  EXPECT_EQ(log.text(), "ERROR: Unknown stream name: TRACK_F0\n");
}

}  // namespace
}  // namespace speech::tts
