#include "speech/velko/engine/unit_selection/audio/composite_audio.h"

#include <gmock/gmock.h>

#include "base/testing/captured_log.h"
#include "speech/tts/engine/memory_file_resource.h"
#include "speech/velko/engine/unit_selection/audio/testing/composite_audio_file.h"

namespace speech::velko {
namespace {

using speech::tts::SimpleFileResource;
using testing::ElementsAre;
using testing::HasSubstr;
using Bytes = speech::tts::MemoryFileResourceImpl<SimpleFileResource>;

Bytes Open(const std::string& file) {
  return Bytes(file.data(), static_cast<int64_t>(file.size()));
}

std::string Zeros(size_t count) { return std::string(count, '\0'); }

// One recording with four samples and two pitch marks, the second one unvoiced.
const std::string kSamples = std::string("\1\0\xff\xff\0\x01\x02\0", 8);
const std::string kMarks = std::string("\1\0\0\0\3\0\0\0\1\0", 10);

TEST(CompositeAudio, ReadsEveryVersion) {
  const std::string magic = "\xe0\xdc\xa1\x0b", one = std::string("\1\0\0\0", 4);
  const std::string long_name = "a_name_that_takes_all_32_letters";
  const struct {
    std::string file;
    int sample_rate;
    std::string name;
    uint32_t checksum;
  } files[] = {
      // The index ends at 12 + 44 = 0x38, the samples at 0x40, the marks at 0x48.
      {std::string("\7\0\1\1", 4) + magic + one + long_name +
           std::string("\x38\0\0\0\x40\0\0\0\x48\0\0\0", 12) + kSamples + kMarks,
       8000, long_name, 0},
      {std::string("\0\0\2\2", 4) + magic + one + "s1" + Zeros(30) + "\x44" + Zeros(7) + "\x4c" +
           Zeros(7) + "\x54" + Zeros(7) + kSamples + kMarks,
       48000, "s1", 0},
      {std::string("\0\0\4\3", 4) + magic + one + "s1" + Zeros(254) + "\x24\1" + Zeros(6) +
           "\x2c\1" + Zeros(6) + "\x34\1" + Zeros(6) + kSamples + kMarks,
       22050, "s1", 0},
      // 16 + 280 = 0x128.
      {std::string("\0\0\x3f\4", 4) + magic + "abcd" + one + "s1" + Zeros(254) + "\x28\1" +
           Zeros(6) + "\x30\1" + Zeros(6) + "\x38\1" + Zeros(6) + kSamples + kMarks,
       16000, "s1", 0x64636261},
  };
  for (const auto& test : files) {
    Bytes file = Open(test.file);
    CompositeAudio audio;
    ASSERT_TRUE(audio.LoadIndex(&file));
    EXPECT_EQ(audio.sample_rate(), test.sample_rate);
    EXPECT_EQ(audio.checksum_id(), test.checksum);
    EXPECT_EQ(audio.IndexToName(0), test.name);
    EXPECT_EQ(audio.NameToIndex(test.name), 0);
    EXPECT_EQ(audio.NameToIndex("s2"), -1);

    const auto wave = audio.GetWave(0);
    ASSERT_NE(wave, nullptr);
    EXPECT_THAT(wave->samples(), ElementsAre(1, -1, 256, 2));
    EXPECT_EQ(wave->sample_rate(), test.sample_rate);
    const auto track = audio.GetTrack(0);
    ASSERT_NE(track, nullptr);
    ASSERT_EQ(track->num_frames(), 2);
    EXPECT_FLOAT_EQ(track->time(1), 3.0f / test.sample_rate);
    EXPECT_TRUE(track->voiced(0));
    EXPECT_FALSE(track->voiced(1));
  }
}

const std::vector<RecordedSpeech> kRecordings = {
    {"s1", {1, 2, 3, 4, 5, 6}, {1, 3}, {1, 0}},
    {"s2", {7, 8, 9}, {1}, {1}},
};

TEST(CompositeAudio, ReadsMuLaw) {
  std::string bytes = CompositeAudioFile({{"s1", {static_cast<int16_t>(0x80ff)}, {1}, {1}}});
  bytes[1] = kWaveUlaw8;
  Bytes file = Open(bytes);
  CompositeAudio audio;
  ASSERT_TRUE(audio.LoadIndex(&file));
  const auto wave = audio.GetWave(0);
  ASSERT_NE(wave, nullptr);
  EXPECT_THAT(wave->samples(), ElementsAre(0, 8031));
}

TEST(CompositeAudio, RefusesWhatItCannotRead) {
  const std::string good = CompositeAudioFile(kRecordings);
  const struct {
    size_t position;
    char value;
    const char* message;
  } cases[] = {
      {4, 'x', "magic number mismatch (195157112)"},
      {3, 0, "expected VERSION_1, VERSION_2, VERSION_3 or VERSION_4"},
      {3, 5, "expected VERSION_1, VERSION_2, VERSION_3 or VERSION_4"},
      {1, 1, "coding type 1"},
      {1, 3, "coding type 3"},
      {15, 1, "too short for 16777218 waveforms"},
      {16 + 256 + 7, 1, "Invalid positions for s1"},
      {16 + 280 + 272 + 1, 7, "Invalid positions for s2"},
  };
  for (const auto& test : cases) {
    std::string bad = good;
    bad[test.position] = test.value;
    Bytes file = Open(bad);
    CompositeAudio audio;
    CapturedLog log;
    EXPECT_FALSE(audio.LoadIndex(&file));
    EXPECT_THAT(log.text(), HasSubstr(test.message));
    EXPECT_EQ(audio.size(), 0);
  }
}

// Loads a file and reads all of it, if that is allowed.
bool CanLoad(const std::string& bytes) {
  const std::string exact(bytes.begin(), bytes.end());  // so that a read beyond the end is seen
  Bytes file = Open(exact);
  CompositeAudio audio;
  if (!audio.LoadIndex(&file)) return false;
  for (int i = 0; i < audio.size(); ++i) {
    audio.GetWave(i);
    audio.GetTrack(i);
  }
  return true;
}

TEST(CompositeAudio, SurvivesDamagedFiles) {
  const CapturedLog log;
  const std::string good = CompositeAudioFile(kRecordings);
  EXPECT_TRUE(CanLoad(good));
  for (size_t size = 0; size < good.size(); ++size) {
    EXPECT_FALSE(CanLoad(good.substr(0, size))) << size;
  }
  for (size_t i = 0; i < 16 + 2 * 280; ++i) {
    for (const int change : {1, 0x80, 0xff}) {
      std::string bad = good;
      bad[i] = static_cast<char>(bad[i] ^ change);
      CanLoad(bad);
    }
  }
}

TEST(CompositeAudio, ComparesStores) {
  std::vector<RecordedSpeech> swapped = {kRecordings[1], kRecordings[0]};
  std::vector<RecordedSpeech> other_sample = kRecordings, other_voicing = kRecordings;
  std::vector<RecordedSpeech> other_name = kRecordings;
  other_sample[1].samples[2] = 0;
  other_voicing[0].voicing[1] = 1;
  other_name[1].name = "s3";
  const struct {
    std::vector<RecordedSpeech> recordings;
    bool compare_offsets;
    const char* difference;  // null: none
  } cases[] = {
      {kRecordings, true, nullptr},
      {swapped, false, nullptr},
      {swapped, true, "wave_offset differs"},
      {{kRecordings[0]}, false, "(got 1, expected 2)"},
      {other_name, false, "Entry s2 not found"},
      {other_sample, false, "Waveform data for file s2 differs"},
      {other_voicing, false, "Tracks for file s1 differ"},
  };
  const std::string reference_file = CompositeAudioFile(kRecordings);
  Bytes reference_bytes = Open(reference_file);
  CompositeAudio reference;
  ASSERT_TRUE(reference.LoadIndex(&reference_bytes));
  for (const auto& test : cases) {
    const std::string file = CompositeAudioFile(test.recordings);
    Bytes bytes = Open(file);
    CompositeAudio audio;
    ASSERT_TRUE(audio.LoadIndex(&bytes));
    CapturedLog log;
    EXPECT_EQ(reference.Equals(audio, test.compare_offsets), test.difference == nullptr);
    if (test.difference != nullptr) {
      EXPECT_THAT(log.text(), HasSubstr(test.difference));
    }
  }
}

}  // namespace
}  // namespace speech::velko
