#include "speech/ardel3/resource/resource_builder.h"

#include <gtest/gtest.h>

#include "base/testing/parse.h"
#include "speech/ardel3/core/object_registry.h"
#include "speech/ardel3/core/status_codes.h"
#include "speech/ardel3/resource/resource.pb.h"

namespace ardel {
namespace {

// Both builders store the parameters that reach them.
class TestResourceBuilder : public ResourceBuilder {
 public:
  Res Build(const std::string& name, const Params& params, const std::list<std::string>& data_dirs,
            ResourceManager* manager) override {
    EXPECT_EQ(data_dirs, std::list<std::string>{"/data"});
    return manager->Set(name, std::make_unique<Params>(params));
  }
};
REGISTER_CLASS(TestResourceBuilder);

class TestSessionResourceBuilder : public SessionResourceBuilder {
 public:
  Res Build(const std::string& name, const Params& params, const ResourceManager& resources,
            ResourceManager* session) override {
    const Params* shared = nullptr;
    const Res status = resources.Get(name, &shared);
    return status.ok() ? session->Set(name, std::make_unique<Params>(params)) : status;
  }
};
REGISTER_CLASS(TestSessionResourceBuilder);

struct Counter {
  mutable int count = 0;
};

class TestRegisteredResourcePrefetcher : public RegisteredResourcePrefetcher {
 public:
  void Prefetch(InterruptedCallback*) const override {
    ++static_cast<const Counter*>(resource())->count;
  }
};
REGISTER_CLASS(TestRegisteredResourcePrefetcher);

std::string StoredParams(const ResourceManager& manager) {
  const Params* params = nullptr;
  EXPECT_TRUE(manager.Get("r", &params).ok());
  return params->ShortDebugString();
}

TEST(ResourceBuilder, HandsTheDefinitionToTheRegisteredBuilder) {
  ResourceManager shared, session(&shared);
  const ResourceDef def = Parse<ResourceDef>(
      "name: 'r' classname: 'Test' params { [ardel.PrefetchParams.id] { prefetch: true } "
      "[ardel.ResourceLoadParams.id] { skip_file_not_found: true } }");
  Params session_params;
  session_params.MutableExtension(PrefetchParams::id)->set_prefetch(false);

  EXPECT_TRUE(ResourceBuilder::BuildResource(def, {"/data"}, &shared).ok());
  EXPECT_EQ(StoredParams(shared),
            "[ardel.PrefetchParams.id] { prefetch: true } "
            "[ardel.ResourceLoadParams.id] { skip_file_not_found: true }");
  EXPECT_TRUE(
      SessionResourceBuilder::BuildSessionResource(def, session_params, shared, &session).ok());
  EXPECT_EQ(StoredParams(session),
            "[ardel.PrefetchParams.id] { prefetch: false } "
            "[ardel.ResourceLoadParams.id] { skip_file_not_found: true }");
}

TEST(ResourceBuilder, ReportsBadDefinitions) {
  const struct {
    const char* def;
    int code;
    const char* message;
  } kCases[] = {
      {"", INITIALIZATION_ERROR, "Missing name attribute in resource definition:"},
      {"name: 'r'", INITIALIZATION_ERROR,
       "Missing classname attribute in resource definition:name: \"r\"\n"},
      {"name: 'r' classname: 'TestSession'", CLASS_TYPE_MISMATCH,
       "Type mismatch when instantiating registered class N5ardel15ResourceBuilderE"},
      {"name: 'r' classname: 'X'", UNREGISTERED_CLASS,
       "Attempt to instantiate unregistered class 'XResourceBuilder'.  Verify that this class is "
       "linked into the binary and registered using the REGISTER_CLASS macro."},
  };
  for (const auto& c : kCases) {
    ResourceManager manager;
    const Res status =
        ResourceBuilder::BuildResource(Parse<ResourceDef>(c.def), {"/data"}, &manager);
    EXPECT_EQ(status.code(), c.code);
    EXPECT_STREQ(status.message(), c.message);
  }
}

TEST(RegisteredResourcePrefetcher, WorksOnItsResource) {
  const Counter resource;
  std::unique_ptr<const ResourcePrefetcher> prefetcher;
  EXPECT_EQ(RegisteredResourcePrefetcher::Create("X", &resource, &prefetcher).code(),
            UNREGISTERED_CLASS);
  EXPECT_EQ(prefetcher, nullptr);
  EXPECT_TRUE(RegisteredResourcePrefetcher::Create("Test", &resource, &prefetcher).ok());
  prefetcher->Prefetch(nullptr);
  EXPECT_EQ(resource.count, 1);
}

}  // namespace
}  // namespace ardel
