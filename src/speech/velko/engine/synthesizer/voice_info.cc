#include "speech/velko/engine/synthesizer/voice_info.h"

#include <string_view>

#include "speech/tts/engine/file_resource.h"
#include "speech/velko/engine/common/core/file_utils.h"
#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

using speech::tts::FileResource;

voiceinfo::Type VoiceInfo::Load(FileResource* file) {
  type = voiceinfo::kUnknown;
  const std::string line = file_utils::getline(file);
  constexpr std::string_view prefix = kHeaderPrefix;
  if (line.size() == prefix.size() + 1 && line.compare(0, prefix.size(), prefix) == 0) {
    const int digit = line.back() - '0';
    if (0 <= digit && digit < voiceinfo::kUnknown) type = static_cast<voiceinfo::Type>(digit);
  } else if (!line.empty() || !file->eof()) {
    LOG_ERROR("Invalid voice header \"%s\" in file \"%s\"", line.c_str(), file->filename().c_str());
  }
  return type;
}

bool VoiceInfo::Save(FileResource* file) const {
  return file->fprintf("%s%d\r\n", kHeaderPrefix, type) > 0;
}

std::string VoiceInfo::ToString() const {
  constexpr const char* kNames[] = {"ASCII", "Memory mapped", "HMM", "Compressed HMM"};
  return 0 <= type && type < voiceinfo::kUnknown ? kNames[type] : "Unknown";
}

voiceinfo::Type GetVoiceType(FileResource* file) {
  file->rewind();
  const voiceinfo::Type type = VoiceInfo().Load(file);
  file->rewind();
  return type;
}

}  // namespace speech::velko
