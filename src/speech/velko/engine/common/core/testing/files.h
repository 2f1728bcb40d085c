// Files: a host's files on disk, for tests.

#ifndef SPEECH_VELKO_ENGINE_COMMON_CORE_TESTING_FILES_H_
#define SPEECH_VELKO_ENGINE_COMMON_CORE_TESTING_FILES_H_

#include <memory>

#include "speech/tts/engine/memory_file_resource.h"
#include "speech/velko/engine/common/core/file_resource_factory.h"

namespace speech::velko {

template <typename T>
class Files : public FileResourceFactoryBase {
 public:
  std::unique_ptr<speech::tts::FileResource> CreateFileResource() const override {
    return std::make_unique<T>();
  }
};

using PlainFiles = Files<speech::tts::SimpleFileResource>;
using MappedFiles = Files<speech::tts::MmapFileResource>;

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_COMMON_CORE_TESTING_FILES_H_
