// Models for tests of letter sequences.

#ifndef SPEECH_TTS_ENGINE_TEXTNORM_TESTING_LSEQ_MODEL_H_
#define SPEECH_TTS_ENGINE_TEXTNORM_TESTING_LSEQ_MODEL_H_

#include <string>
#include <vector>

#include "base/hash.h"
#include "speech/tts/engine/nlp/maxent_ranker/ranker_model.pb.h"

namespace speech::tts {

// A model in which these features weigh 1 and all others 0.
inline CompactRankerModel LseqModel(const std::vector<std::string>& features) {
  CompactRankerModel model;
  model.set_hash_function("FarmHash32");
  model.mutable_weight()->Resize(100003, 0);  // room to keep the features of a test apart
  for (const std::string& feature : features) {
    model.set_weight(farmhash::Fingerprint32(feature.data(), feature.size()) % model.weight_size(),
                     1);
  }
  return model;
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_TEXTNORM_TESTING_LSEQ_MODEL_H_
