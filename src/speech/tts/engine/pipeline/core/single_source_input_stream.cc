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

Res SingleSourceInputStream::UnexpectedInput(const std::string& expected_type) const {
  const std::string error = name() + " didn't receive " + expected_type + " input";
  LOG(ERROR) << error << ". Does this proto type match the output type of the "
             << "stream feeding into " << name() << "?";
  return Res(ardel::UNEXPECTED_INPUT, error);
}

}  // namespace speech::tts
