// The part of Android's asset interface that the engine uses, over the files of a folder,
// for machines without Android.

#ifndef PLATFORM_ANDROID_ASSETS_H_
#define PLATFORM_ANDROID_ASSETS_H_

#include <jni.h>
#include <sys/types.h>

#include <cstddef>
#include <string>

struct AAssetManager;
struct AAsset;

enum : int { AASSET_MODE_RANDOM = 1, AASSET_MODE_BUFFER = 3 };

extern "C" {

// The manager behind an android.content.res.AssetManager.
AAssetManager* AAssetManager_fromJava(JNIEnv* env, jobject asset_manager);

// Null when there is no such asset. Names are relative to the folder and can't leave it.
AAsset* AAssetManager_open(AAssetManager* manager, const char* name, int mode);
void AAsset_close(AAsset* asset);

off_t AAsset_getLength(AAsset* asset);
off_t AAsset_getRemainingLength(AAsset* asset);

// Reads up to `count` bytes and returns how many; 0 at the end, below 0 on failure.
int AAsset_read(AAsset* asset, void* buffer, size_t count);

// The new position from the start, or -1 when that lies outside the asset.
off_t AAsset_seek(AAsset* asset, off_t offset, int whence);

// All bytes, valid until the asset is closed; null when there are none.
const void* AAsset_getBuffer(AAsset* asset);

}  // extern "C"

namespace platform {

// The manager of a folder's files. Managers live as long as the process.
AAssetManager* AssetManagerOf(const std::string& folder);

}  // namespace platform

#endif  // PLATFORM_ANDROID_ASSETS_H_
