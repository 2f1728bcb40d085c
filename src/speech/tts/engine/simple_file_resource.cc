#include "speech/tts/engine/simple_file_resource.h"

#include <sys/stat.h>
#include <unistd.h>

#include "base/strings/strcat.h"
#include "speech/portable/compat/logging.h"

namespace speech::tts {

static_assert(FileResource::kSeekSet == SEEK_SET && FileResource::kSeekCur == SEEK_CUR &&
              FileResource::kSeekEnd == SEEK_END);

std::unique_ptr<SimpleFileResource> SimpleFileResource::Open(const std::string& name, Mode mode) {
  auto resource = std::make_unique<SimpleFileResource>();
  if (!resource->GetOrLog(name, mode, mode == kRead ? "reading" : "writing")) return nullptr;
  return resource;
}

bool SimpleFileResource::Get(const std::string& name, Mode mode, Hint) {
  file_.reset(fopen(name.c_str(), mode == kRead ? "rb" : "wb"));
  // A directory opens for reading like a file, and then every read fails.
  struct stat status;
  if (file_ != nullptr && (fstat(fileno(file_.get()), &status) != 0 || S_ISDIR(status.st_mode))) {
    file_ = nullptr;
  }
  if (file_ == nullptr) {
    LOG(ERROR) << "Failed to fopen path \"" << name << "\"!";
    return false;
  }
  SetOpened(name, mode);
  return true;
}

std::unique_ptr<FileResource> SimpleFileResource::Clone() const {
  // A dup() would share the position with this one.
  const std::string link = StrCat("/proc/self/fd/", fileno(file_.get()));
  auto clone = Open(access(link.c_str(), F_OK) == 0 ? link : filename(), kRead);
  if (clone != nullptr) clone->SetOpened(filename(), kRead);
  return clone;
}

int64_t SimpleFileResource::length() const {
  if (mode() == kWrite) fflush(file_.get());
  struct stat status;
  return fstat(fileno(file_.get()), &status) == 0 ? status.st_size : -1;
}

bool SimpleFileResource::Seek(SeekWhence whence, int64_t offset) {
  const off_t narrow_offset = offset;  // on 32-bit processors
  return narrow_offset == offset && fseeko(file_.get(), narrow_offset, whence) == 0;
}

int64_t SimpleFileResource::ReadImp(void* target, int64_t size, int64_t count) {
  return fread(target, size, count, file_.get());
}

int64_t SimpleFileResource::WriteImp(const void* source, int64_t size, int64_t count) {
  return fwrite(source, size, count, file_.get());
}

}  // namespace speech::tts
