// FileResourceFactoryBase: where a host keeps the files of a project: on disk, in memory or packed.

#ifndef SPEECH_VELKO_ENGINE_COMMON_CORE_FILE_RESOURCE_FACTORY_H_
#define SPEECH_VELKO_ENGINE_COMMON_CORE_FILE_RESOURCE_FACTORY_H_

#include <memory>

#include "speech/tts/engine/file_resource.h"

namespace speech::velko {

class FileResourceFactoryBase {
 public:
  virtual ~FileResourceFactoryBase() = default;

  // A resource that isn't open yet.
  virtual std::unique_ptr<speech::tts::FileResource> CreateFileResource() const = 0;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_COMMON_CORE_FILE_RESOURCE_FACTORY_H_
