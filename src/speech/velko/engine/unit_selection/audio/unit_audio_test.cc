#include "speech/velko/engine/unit_selection/audio/unit_audio.h"

#include <gmock/gmock.h>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/unit_selection/audio/testing/dummy_unit_audio.h"

namespace speech::velko {
namespace {

using testing::HasSubstr;

TEST(UnitAudio, SaysWhatIsWrong) {
  EXPECT_TRUE(CreateDummyUnitAudio().IsValid());
  const struct {
    void (*damage)(UnitAudio*);
    const char* message;
  } cases[] = {
      {[](UnitAudio* u) { u->samples.clear(); }, "!samples.empty()"},
      {[](UnitAudio* u) { u->first_frame_centre = 0; }, "first_frame_centre > 0"},
      {[](UnitAudio* u) { u->mid_frame_centre = 79; }, "mid_frame_centre >= first_frame_centre"},
      {[](UnitAudio* u) { u->mid_frame_centre = 1000; }, "Exists(pitchmarks, mid_frame_centre)"},
      {[](UnitAudio* u) { u->samples.pop_back(); }, "last_frame_end == "},
      {[](UnitAudio* u) { u->unit_duration += 2; }, "unit_duration"},
      {[](UnitAudio* u) { u->voicing.pop_back(); }, "pitchmarks.size() == voicing.size()"},
      {[](UnitAudio* u) { u->pitchmarks[0] = 79; }, "pitchmarks.front() == first_frame_centre"},
      {[](UnitAudio* u) { u->pitchmarks[2] = 160; }, "pitchmarks[n] > pitchmarks[n - 1]"},
  };
  for (const auto& test : cases) {
    UnitAudio unit = CreateDummyUnitAudio();
    test.damage(&unit);
    CapturedLog log;
    EXPECT_FALSE(unit.IsValid());
    EXPECT_THAT(log.text(), HasSubstr(test.message));
  }
}

TEST(UnitAudio, IsTheOneThatTheItemAsksFor) {
  LinguisticStream stream;
  LinguisticItem* const item = stream.Append();
  item->add("path_0")->set("unit_id", 5);
  item->add("path_2")->set("unit_id", 7);
  EXPECT_EQ((*SelectedUnit(*item, 0))["unit_id"].ival(), 5);
  EXPECT_EQ((*SelectedUnit(*item, 2))["unit_id"].ival(), 7);
  CapturedLog log;
  EXPECT_EQ(SelectedUnit(*item, 1), nullptr);
  EXPECT_THAT(log.text(), HasSubstr("it has no path_1"));
  item->set("nbest_use_path", 2);
  EXPECT_EQ((*SelectedUnit(*item, 0))["unit_id"].ival(), 7);
}

}  // namespace
}  // namespace speech::velko
