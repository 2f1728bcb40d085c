#include "speech/tts/engine/pipeline/core/utterance_updating_stream.h"

namespace speech::tts {

Res UtteranceUpdatingStream::Init(const ardel::Params& params) {
  if (!params.HasExtension(ResourceReferenceParams::id)) {
    return Res(TTS_INITIALIZATION_ERROR,
               name() + ": This stream expects resource reference params.");
  }
  session_params_ = params.GetExtension(SessionParams::id);
  return InitFromResources(params.GetExtension(ResourceReferenceParams::id));
}

bool UtteranceUpdatingStream::ModifyProto(const Utterance& in, Utterance* out) const {
  *out = in;
  return ModifyUtterance(out);
}

}  // namespace speech::tts
