#include "speech/ardel3/core/object_registry.h"

#include <map>

#include "speech/ardel3/core/status_codes.h"
#include "speech/portable/compat/logging.h"

namespace ardel {
namespace {

// Changes only while libraries are loaded or unloaded, so it has no lock. Never destroyed:
// the last registerer may go after any static object of this file.
std::map<std::string, ClassRegisterer::Factory>& Classes() {
  static auto* const classes = new std::map<std::string, ClassRegisterer::Factory>;
  return *classes;
}

}  // namespace

ClassRegisterer::ClassRegisterer(const char* name, Factory factory) : name_(name) {
  if (Classes().emplace(name, factory).second) return;
  LOG(FATAL) << "Check failed: ardel::ObjectRegistry::Instance::get()->RegisterClass<" << name
             << ">( \"" << name << "\")Duplicate class registration: " << name;
}

ClassRegisterer::~ClassRegisterer() { Classes().erase(name_); }

Res ObjectRegistry::CreateObject(const std::string& name, std::unique_ptr<Object>* out) {
  const auto found = Classes().find(name);
  if (found == Classes().end()) {
    return Res(UNREGISTERED_CLASS,
               "Attempt to instantiate unregistered class '" + name +
                   "'.  Verify that this class is linked into the binary and registered using "
                   "the REGISTER_CLASS macro.");
  }
  *out = found->second();
  return Res();
}

Res ObjectRegistry::TypeMismatch(const std::type_info& type) {
  return Res(CLASS_TYPE_MISMATCH,
             std::string("Type mismatch when instantiating registered class ") + type.name());
}

}  // namespace ardel
