#include "speech/velko/engine/synthesizer/project_resource_holder.h"

#include <utility>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/phonology/lexicon/lexicon_loader.h"

namespace speech::velko {

bool ProjectResourceHolder::LoadLexicon(const ProjectFile& project,
                                        const FileResourceFactoryBase& files) {
  if (lexicon != nullptr) return true;
  std::unique_ptr<speech::tts::FileResource> file = project.Open("ActiveLexicon", files);
  if (file == nullptr) return false;
  lexicon = LexiconLoader::Load(std::move(file));
  if (lexicon == nullptr) LOG_ERROR("Failed to load lexicon: %s", project.get("ActiveLexicon"));
  return lexicon != nullptr;
}

bool LoadTree(const ProjectFile& project, const char* key, const FileResourceFactoryBase& files,
              TreeMap* params) {
  const std::unique_ptr<speech::tts::FileResource> file = project.Open(key, files);
  if (file == nullptr) return false;
  if (params->Load(file.get())) return true;
  LOG_ERROR("Failed to load params file: %s", file->filename().c_str());
  return false;
}

}  // namespace speech::velko
