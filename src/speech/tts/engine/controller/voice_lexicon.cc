#include "speech/tts/engine/controller/voice_lexicon.h"

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/controller/tts_controller.h"

namespace speech::tts {

const Lexicon* GetLexicon(const TtsController& controller) {
  const ardel::ResourceManager* const resources = controller.GetResourceManager();
  if (resources == nullptr) {
    LOG(ERROR) << "Failed to find resource manager!";
    return nullptr;
  }
  const Lexicon* lexicon = nullptr;
  if (!resources->Get("combined_lexicon", &lexicon).ok()) LOG(ERROR) << "No lexicon found!";
  return lexicon;
}

}  // namespace speech::tts
