#include "speech/velko/engine/phonology/lexicon/lexicon_loader.h"

#include <utility>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/phonology/lexicon/marisa_lexicon.h"

namespace speech::velko {

std::unique_ptr<Lexicon> LexiconLoader::Load(std::unique_ptr<speech::tts::FileResource> file) {
  if (!file->is_memory_mapped()) {
    LOG_ERROR("Lexicons must be loaded from persistent memory mapped resources");
    return nullptr;
  }
  const Lexicon::Type type = Lexicon::ReadType(file.get());
  if (type != Lexicon::kCompressedSpellingsMarisa) {
    LOG_ERROR("Bad lexicon (bad type - invalid or obsolete)!");
    return nullptr;
  }
  auto lexicon = std::make_unique<MarisaLexicon>();
  if (lexicon->Load(std::move(file))) return lexicon;
  LOG_ERROR("Failed to load type %d (%s) lexicon", type, Lexicon::TypeToString(type));
  return nullptr;
}

}  // namespace speech::velko
