#include "speech/velko/engine/synthesizer/voice_info.h"

#include <gmock/gmock.h>

#include "base/testing/captured_log.h"
#include "base/testing/temp_folder.h"
#include "speech/tts/engine/memory_file_resource.h"

namespace speech::velko {
namespace {

using speech::tts::SimpleFileResource;
using MemoryFile = speech::tts::MemoryFileResourceImpl<SimpleFileResource>;
using testing::HasSubstr;

TEST(VoiceInfo, SaysHowTheFileIsStored) {
  const struct {
    std::string file;
    const char *type, *message;
  } cases[] = {
      {"TERVO-LANIQUE2\r\nvoice", "HMM", ""},
      {" \tTERVO-LANIQUE1\nvoice", "Memory mapped", ""},
      {"TERVO-LANIQUE0", "ASCII", ""},
      {"TERVO-LANIQUE3\n", "Compressed HMM", ""},
      {"TERVO-LANIQUE4\n", "Unknown", ""},
      {"TERVO-LANIQUE/\n", "Unknown", ""},
      {"", "Unknown", ""},
      {"TERVO-LANIQUE12\n", "Unknown", "\"TERVO-LANIQUE12\" in file \"buffer\""},
      {"TERVO_LANIQUE2\n", "Unknown", "Invalid voice header"},
      {"\nTERVO-LANIQUE2\n", "Unknown", "Invalid voice header \"\""},
  };
  for (const auto& test : cases) {
    MemoryFile file(test.file.data(), static_cast<int64_t>(test.file.size()));
    const CapturedLog log;
    VoiceInfo info;
    info.Load(&file);
    EXPECT_EQ(info.ToString(), test.type) << test.file;
    EXPECT_THAT(log.text(), HasSubstr(test.message));
    EXPECT_EQ(log.text().empty(), test.message[0] == '\0') << test.file;
    EXPECT_EQ(GetVoiceType(&file), info.type);
    EXPECT_EQ(file.Tell(), 0);
  }
}

TEST(VoiceInfo, WritesWhatStandsBeforeAVoice) {
  const TempFolder folder;
  {
    const auto file = SimpleFileResource::Open(folder.Path("voice"), SimpleFileResource::kWrite);
    EXPECT_TRUE(VoiceInfo{voiceinfo::kHmm}.Save(file.get()));
  }
  const auto file = SimpleFileResource::Open(folder.Path("voice"), SimpleFileResource::kRead);
  std::string text;
  file->ReadToString(&text);
  EXPECT_EQ(text, "TERVO-LANIQUE2\r\n");
}

}  // namespace
}  // namespace speech::velko
