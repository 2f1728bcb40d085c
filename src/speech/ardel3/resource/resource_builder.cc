#include "speech/ardel3/resource/resource_builder.h"

#include <utility>

#include "speech/ardel3/core/object_registry.h"
#include "speech/ardel3/core/status_codes.h"
#include "speech/ardel3/resource/resource.pb.h"

namespace ardel {
namespace {

template <typename Builder>
Res CreateBuilder(const ResourceDef& def, const std::string& suffix,
                  std::unique_ptr<Builder>* out) {
  const Res status = ResourceBuilder::ValidateResourceDef(def);
  if (!status.ok()) return status;
  return ObjectRegistry::Create(def.classname() + suffix, out);
}

}  // namespace

Res ResourceBuilder::ValidateResourceDef(const ResourceDef& def) {
  if (def.name().empty()) {
    return Res(INITIALIZATION_ERROR,
               "Missing name attribute in resource definition:" + def.DebugString());
  }
  if (def.classname().empty()) {
    return Res(INITIALIZATION_ERROR,
               "Missing classname attribute in resource definition:" + def.DebugString());
  }
  return Res();
}

Res ResourceBuilder::BuildResource(const ResourceDef& def, const std::list<std::string>& data_dirs,
                                   ResourceManager* manager) {
  std::unique_ptr<ResourceBuilder> builder;
  const Res status = CreateBuilder(def, "ResourceBuilder", &builder);
  if (!status.ok()) return status;
  return builder->Build(def.name(), def.params(), data_dirs, manager);
}

Res SessionResourceBuilder::BuildSessionResource(const ResourceDef& def,
                                                 const Params& session_params,
                                                 const ResourceManager& resources,
                                                 ResourceManager* session) {
  std::unique_ptr<SessionResourceBuilder> builder;
  const Res status = CreateBuilder(def, "SessionResourceBuilder", &builder);
  if (!status.ok()) return status;
  Params params = def.params();
  params.MergeFrom(session_params);
  return builder->Build(def.name(), params, resources, session);
}

Res RegisteredResourcePrefetcher::Create(const std::string& type_name, const void* resource,
                                         std::unique_ptr<const ResourcePrefetcher>* out) {
  std::unique_ptr<RegisteredResourcePrefetcher> prefetcher;
  const Res status =
      ObjectRegistry::Create(type_name + "RegisteredResourcePrefetcher", &prefetcher);
  if (!status.ok()) return status;
  prefetcher->resource_ = resource;
  *out = std::move(prefetcher);
  return Res();
}

}  // namespace ardel
