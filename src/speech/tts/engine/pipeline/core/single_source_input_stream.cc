#include "speech/tts/engine/pipeline/core/single_source_input_stream.h"

#include <utility>

#include "speech/ardel3/core/status_codes.h"
#include "speech/portable/compat/logging.h"

namespace speech::tts {

Res SingleSourceInputStream::Connect(std::shared_ptr<ardel::InputStream> source) {
  source_ = std::move(source);
  return Res();
}

Res SingleSourceInputStream::ReadSource(std::shared_ptr<const ardel::Object>* out) {
  if (source_ != nullptr) return source_->Read(out);
  LOG(ERROR) << "Stream '" << name() << "' not connected";
  return Res(ardel::INITIALIZATION_ERROR);
}

}  // namespace speech::tts
