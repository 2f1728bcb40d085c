#include "speech/tts/engine/unit_selection/torvanelo_stream_handler.h"

#include <algorithm>

#include "speech/portable/compat/logging.h"

namespace speech::tts {

TorvaneloStreamHandler::TorvaneloStreamHandler(const Config& config) {
  weights_.fill(1);
  for (const auto& stream : config.stream_weights()) weights_[stream.stream_id()] = stream.weight();
}

bool TorvaneloStreamHandler::NameToId(const std::string& name, StreamId* id) {
  const auto found = std::find(kStreamNames.begin(), kStreamNames.end(), name);
  if (found == kStreamNames.end()) {
    LOG(ERROR) << "Unknown stream name: " << name;
    return false;
  }
  *id = static_cast<StreamId>(found - kStreamNames.begin());
  return true;
}

}  // namespace speech::tts
