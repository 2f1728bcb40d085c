// A pack consists of
//
//   a dictionary   the lines of the configuration (see nlp/morphology/config.h)
//   4 bytes        the type of the lexicon, always 1
//   a lexicon      (see suffix_lexicon.cc)
//   classifiers    one for each attribute (see speech/tts/engine/learning/grad_boost/model.cc)
//
// What follows them is ignored.

#include "speech/tts/engine/nlp/morphology/morphology_pack.h"

#include "speech/portable/compat/logging.h"

namespace speech::tts::nlp::morphology {
namespace {

constexpr int32_t kSuffixLexicon = 1;

bool Refuse(const char* cause) {
  LOG(ERROR) << cause;
  return false;
}

}  // namespace

bool MorphologyPack::Load(std::unique_ptr<FileResource> file) {
  file_ = std::move(file);
  if (!config_.Load(file_.get())) return Refuse("Failed to load configuration!");
  int32_t lexicon_type;
  if (file_->SafeRead(&lexicon_type, 1) != 1) return Refuse("Failed to read lexicon type!");
  if (lexicon_type != kSuffixLexicon) {
    LOG(ERROR) << "Unknown lexicon type: " << lexicon_type;
    return false;
  }
  if (!lexicon_.Load(file_.get())) return Refuse("Failed to load suffix lexicon!");
  if (!model_suite_.Load(file_.get())) return Refuse("Failed to load models!");
  if (!file_->is_memory_mapped()) file_ = nullptr;
  return true;
}

}  // namespace speech::tts::nlp::morphology
