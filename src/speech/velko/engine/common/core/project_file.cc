#include "speech/velko/engine/common/core/project_file.h"

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

bool ProjectFile::Load(speech::tts::FileResource* file) {
  entries_.TreeMapClear();
  if (file == nullptr) return true;
  file->rewind();
  return entries_.Load(file);
}

const std::string* ProjectFile::Find(const std::string& name) const {
  if (!entries_.TreeMapContains(name)) return nullptr;
  const Val& path = entries_[name];
  return path.type() == Val::kString ? &path.sval() : nullptr;
}

bool ProjectFile::check(const std::string& name) const { return get(name) != nullptr; }

const char* ProjectFile::get(const std::string& name) const {
  const std::string* const path = Find(name);
  if (path != nullptr) return path->c_str();
  LOG_ERROR("Project file does not contain a definition for \"%s\"", name.c_str());
  return nullptr;
}

std::string ProjectFile::get_full(const std::string& name) const {
  const char* const path = get(name);
  return path == nullptr ? "" : add_prefix(path);
}

bool ProjectFile::Open(speech::tts::FileResource* file, const std::string& name,
                       speech::tts::FileResource::Hint hint) const {
  const std::string* const path = Find(name);
  if (path != nullptr) return file->Get(add_prefix(*path), speech::tts::FileResource::kRead, hint);
  LOG_WARN("Project file could not find the resource named \"%s\"", name.c_str());
  return false;
}

std::unique_ptr<speech::tts::FileResource> ProjectFile::Open(
    const std::string& name, const FileResourceFactoryBase& files) const {
  if (!check(name)) return nullptr;
  std::unique_ptr<speech::tts::FileResource> file = files.CreateFileResource();
  if (file != nullptr && Open(file.get(), name, speech::tts::FileResource::kHintNone)) return file;
  LOG_ERROR("Failed to load \"%s\" \"%s\" from project file", name.c_str(), get(name));
  return nullptr;
}

void ProjectFile::Remove(const std::string& name) {
  if (!contains(name)) {
    LOG_ERROR("Can't delete nonexistent key %s from ProjectFile.", name.c_str());
    return;
  }
  entries_.erase(name);
}

std::string ProjectFile::add_prefix(const std::string& path) const {
  return path.rfind('@', 0) == 0 ? path.substr(1) : prefix_ + path;
}

}  // namespace speech::velko
