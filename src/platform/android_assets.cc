#include "platform/android_assets.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstring>
#include <map>
#include <mutex>
#include <string_view>

#include "platform/jni.h"

struct AAssetManager {
  std::string folder;
};

struct AAsset {
  char* bytes;  // mapped; null when there are none
  off_t length;
  off_t position;
};

namespace {

// True for names that stay in the folder: relative, and without a ".." part.
bool IsAssetName(std::string_view name) {
  if (name.empty() || name[0] == '/') return false;
  while (true) {
    const size_t slash = name.find('/');
    if (name.substr(0, slash) == "..") return false;
    if (slash == std::string_view::npos) return true;
    name.remove_prefix(slash + 1);
  }
}

}  // namespace

AAssetManager* platform::AssetManagerOf(const std::string& folder) {
  static std::mutex mutex;
  static auto* const managers = new std::map<std::string, AAssetManager>;
  const std::lock_guard<std::mutex> lock(mutex);
  return &managers->try_emplace(folder, AAssetManager{folder}).first->second;
}

AAssetManager* AAssetManager_fromJava(JNIEnv* env, jobject asset_manager) {
  const jclass manager_class = env->GetObjectClass(asset_manager);
  const jfieldID root = env->GetFieldID(manager_class, "root", "[B");
  const jobject folder = env->GetObjectField(asset_manager, root);
  return platform::AssetManagerOf(platform::BytesFromJava(env, static_cast<jbyteArray>(folder)));
}

AAsset* AAssetManager_open(AAssetManager* manager, const char* name, int) {
  if (!IsAssetName(name)) return nullptr;
  const int file = open((manager->folder + "/" + name).c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return nullptr;
  AAsset* asset = nullptr;
  struct stat status;
  if (fstat(file, &status) == 0 && S_ISREG(status.st_mode)) {
    void* bytes = nullptr;
    if (status.st_size > 0) bytes = mmap(nullptr, status.st_size, PROT_READ, MAP_SHARED, file, 0);
    if (bytes != MAP_FAILED) asset = new AAsset{static_cast<char*>(bytes), status.st_size, 0};
  }
  close(file);
  return asset;
}

void AAsset_close(AAsset* asset) {
  if (asset->bytes != nullptr) munmap(asset->bytes, asset->length);
  delete asset;
}

off_t AAsset_getLength(AAsset* asset) { return asset->length; }
off_t AAsset_getRemainingLength(AAsset* asset) { return asset->length - asset->position; }

int AAsset_read(AAsset* asset, void* buffer, size_t count) {
  const size_t size = std::min<size_t>({count, INT_MAX, size_t(AAsset_getRemainingLength(asset))});
  if (size > 0) memcpy(buffer, asset->bytes + asset->position, size);
  asset->position += size;
  return static_cast<int>(size);
}

off_t AAsset_seek(AAsset* asset, off_t offset, int whence) {
  const off_t origin = whence == SEEK_CUR   ? asset->position
                       : whence == SEEK_END ? asset->length
                                            : 0;
  if (offset < -origin || offset > asset->length - origin) return -1;
  return asset->position = origin + offset;
}

const void* AAsset_getBuffer(AAsset* asset) { return asset->bytes; }
