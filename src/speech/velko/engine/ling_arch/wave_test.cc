#include "speech/velko/engine/ling_arch/wave.h"

#include <gmock/gmock.h>

#include <cmath>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::velko {
namespace {

using testing::ElementsAre;

WaveData MakeData(const std::vector<int16_t>& samples) {
  WaveData data;
  data.Set(static_cast<int>(samples.size()), 8000, samples.data());
  return data;
}

TEST(Wave, LeavesBorrowedDataAlone) {
  const WaveData data = MakeData({1, 2, 3});
  const struct {
    void (*change)(Wave*);
    std::vector<int16_t> result;
  } cases[] = {
      {[](Wave* wave) { wave->resize(5); }, {1, 2, 3, 0, 0}},
      {[](Wave* wave) { wave->resize(2); }, {1, 2}},
      {[](Wave* wave) { wave->ZeroFill(); }, {0, 0, 0}},
      {[](Wave* wave) { wave->Amplify(2); }, {2, 4, 6}},
      {[](Wave* wave) { wave->copy_data(*wave->data()); }, {1, 2, 3}},
  };
  for (const auto& test : cases) {
    Wave wave(&data);
    EXPECT_EQ(wave.data(), &data);
    test.change(&wave);
    EXPECT_NE(wave.data(), &data);
    EXPECT_EQ(wave.data()->samples(), test.result);
    EXPECT_EQ(wave.data()->sample_rate(), 8000);
    EXPECT_THAT(data.samples(), ElementsAre(1, 2, 3));
  }
}

TEST(Wave, AmplifiesUpToItsLimits) {
  const struct {
    float gain;
    std::vector<int16_t> before, after;
    bool fits;
  } cases[] = {
      {2, {100, -200, 20000, -20000}, {200, -400, 32766, -32767}, false},
      {0.5f, {3, -3}, {1, -1}, true},
      {1, {32766, -32767}, {32766, -32767}, true},
      {1, {32767}, {32766}, false},
      {NAN, {1}, {-32767}, false},
      {2, {}, {}, true},
  };
  for (const auto& test : cases) {
    Wave wave;
    wave.copy_data(MakeData(test.before));
    EXPECT_EQ(wave.Amplify(test.gain), test.fits);
    EXPECT_EQ(wave.data()->samples(), test.after);
  }
}

TEST(Wave, FilesKeepSamplesAndRate) {
  const WaveData data = MakeData({1, -2, 32767});
  const std::string bytes = SavedBytes([&](auto* file) { return Wave(&data).Save(file); });
  Wave wave;
  MemoryFile file(bytes.data(), bytes.size());
  ASSERT_TRUE(wave.Load(&file));
  EXPECT_TRUE(wave.data()->Equals(data, 0));

  CapturedLog log;
  MemoryFile damaged(bytes.data(), 20);
  EXPECT_FALSE(wave.Load(&damaged));
  EXPECT_TRUE(wave.data()->Equals(data, 0));
}

}  // namespace
}  // namespace speech::velko
