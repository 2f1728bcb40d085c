#include "speech/velko/engine/hmm/core/types.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko::hmm {

std::string ModelType2Str(ModelType type) {
  switch (type) {
    case ModelType::kDur:
      return "dur";
    case ModelType::kMcp:
      return "mcp";
    case ModelType::kMe:
      return "me";
    case ModelType::kLf0:
      return "lf0";
    case ModelType::kSupraSegmental:
      return "supra_segmental";
  }
  LOG_ERROR("Unknown model type");
  return "UNKNOWN!";
}

const char* CompressionTypeToString(CompressionType type) {
  switch (type) {
    case CompressionType::k16Bit:
      return "16bit compression";
    case CompressionType::k8Bit:
      return "8bit compression";
    case CompressionType::kLossless:
      return "lossless binary";
    default:
      return "flexible";
  }
}

int Str2VoiceType(const std::string& text) {
  for (int type = 0; type < kUnknownVoiceType; ++type) {
    if (text == string_utils::ToString(type)) return type;
  }
  return kUnknownVoiceType;
}

}  // namespace speech::velko::hmm
