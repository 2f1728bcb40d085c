#include "speech/tts/engine/pipeline/resources/resource_builders.h"

#include <cxxabi.h>

#include <cstdlib>

#include "speech/tts/engine/pipeline/core/data_source.h"

namespace speech::tts {
namespace {

// The name of a class without its namespaces.
std::string ClassName(const std::type_info& type) {
  int status;
  const std::unique_ptr<char, decltype(&free)> qualified(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), free);
  const std::string name = qualified.get();
  return name.substr(name.rfind(':') + 1);
}

}  // namespace

Res ReadDataSource(const ardel::Params& params, const std::string& data_dir,
                   google::protobuf::Message* message) {
  if (!params.HasExtension(DataSourceParams::id)) {
    return Res(TTS_INITIALIZATION_ERROR, "Invalid params: expected DataSourceParams");
  }
  return ReadProtoFromFile(data_dir, params.GetExtension(DataSourceParams::id), message);
}

Res AddPrefetcher(const std::type_info& type, const void* resource,
                  ardel::ResourceManager* manager) {
  std::unique_ptr<const ardel::ResourcePrefetcher> prefetcher;
  const Res status =
      ardel::RegisteredResourcePrefetcher::Create(ClassName(type), resource, &prefetcher);
  if (status.ok()) manager->AddPrefetcher(std::move(prefetcher));
  return status;
}

}  // namespace speech::tts
