#include "speech/velko/engine/common/core/shrunk_array_storage.h"

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

bool ShrunkArrayStorage::Load(speech::tts::FileResource* file, uint32_t count) {
  *this = ShrunkArrayStorage();
  uint64_t header[2];
  uint32_t num_words;
  if (file->SafeRead(header, 2) != 2) {
    LOG_ERROR("Failed to read decode key!");
    return false;
  }
  if (file->SafeRead(&num_words, 1) != 1) {
    LOG_ERROR("Failed to read size of container");
    return false;
  }
  StoredArray<uint64_t> words;
  if (!words.Load(file, num_words) ||
      !ShrunkArray::ContentFits(words.data(), header, num_words, count)) {
    LOG_ERROR("Failed to read values!");
    return false;
  }
  header_[0] = header[0];
  header_[1] = header[1];
  Bind(std::move(words));
  return true;
}

bool ShrunkArrayStorage::Save(speech::tts::FileResource* file) const {
  if (file->write(header_, sizeof(header_[0]), 2) != 2) {
    LOG_ERROR("Failed to write key!");
    return false;
  }
  const uint32_t num_words = static_cast<uint32_t>(words_.size());
  if (file->write(&num_words, sizeof(num_words), 1) != 1) {
    LOG_ERROR("Failed to write size of values container");
    return false;
  }
  if (!words_.Save(file)) {
    LOG_ERROR("Failed to write compressed values");
    return false;
  }
  return true;
}

}  // namespace speech::velko
