#include "speech/tts/engine/textnorm/japanese/accent/accent_modifier.h"

#include "base/strings/strcat.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/phonology/base/lexical_word.h"
#include "speech/tts/engine/textnorm/japanese/tts_utils.h"

namespace speech::tts {

using japanese::TTSUtils;

AccentModifier::AccentModifier(const japanese::CRFAccentLabeler& labeler)
    : GrmAlgorithm("accent_modifier"), labeler_(labeler) {}

bool AccentModifier::Run(Utterance* utterance, bool) const {
  auto* const words = utterance->mutable_linguistic()->mutable_words();
  const int last = words->size() - 1;
  if (last < 1 || words->Get(0).id() != kSilence || words->Get(last).id() != kSilence) {
    LOG(ERROR) << "Utterance should begin and end with " << kSilence << "."
               << utterance->DebugString();
    return false;
  }
  if (last == 2) return true;

  std::vector<japanese::ALFeaturesSeed> seeds;
  for (int i = 1; i < last; ++i) {
    seeds.push_back(japanese::ALFeaturesInterface::GetFeaturesSeed(*utterance, i));
  }
  std::vector<std::string> labels;
  if (!labeler_.Run(seeds, &labels)) {
    LOG(WARNING) << "Failed to estimate accent modification [" << utterance->DebugString() << "]";
    return true;
  }
  for (int i = 1; i < last; ++i) {
    Word* const word = words->Mutable(i);
    if (word->id() == kSilence) continue;
    const std::string& label = labels[i - 1];
    std::string boundary;
    int accent_type;
    if (!TTSUtils::GetAccentBoundaryAndAccent(label, &boundary, &accent_type)) {
      LOG(ERROR) << "Malformed accent type [" << label << "]";
      return false;
    }
    word->set_id(StrCat(seeds[i - 1].pron, "_", accent_type));
    word->set_pitch_accent_phrase_start(boundary == "B");
  }
  return true;
}

}  // namespace speech::tts
