// ObjectRegistry creates objects by class name.
//
//   REGISTER_CLASS(CopyStream);     in the .cc file, in the namespace of the class
//
//   std::unique_ptr<InputStream> stream;
//   const Res status = ObjectRegistry::Create("CopyStream", &stream);

#ifndef SPEECH_ARDEL3_CORE_OBJECT_REGISTRY_H_
#define SPEECH_ARDEL3_CORE_OBJECT_REGISTRY_H_

#include <memory>
#include <string>
#include <typeinfo>

#include "base/status.h"
#include "speech/ardel3/core/object.h"

// Registers a class, or an alias of a template's instance, under its name without
// namespace while the library is loaded. A name that is taken ends the process.
#define REGISTER_CLASS(X)                            \
  static const ardel::ClassRegisterer X##Registerer( \
      #X, [] { return std::unique_ptr<ardel::Object>(new X); })

namespace ardel {

class ObjectRegistry {
 public:
  // Creates an object of the class registered under `name`, which must be a T: otherwise
  // the status is CLASS_TYPE_MISMATCH, or UNREGISTERED_CLASS without such a class.
  template <typename T>
  static Res Create(const std::string& name, std::unique_ptr<T>* out) {
    out->reset();
    std::unique_ptr<Object> object;
    const Res status = CreateObject(name, &object);
    if (!status.ok()) return status;
    T* const typed = dynamic_cast<T*>(object.get());
    if (typed == nullptr) return TypeMismatch(typeid(T));
    object.release();
    out->reset(typed);
    return Res();
  }

 private:
  static Res CreateObject(const std::string& name, std::unique_ptr<Object>* out);
  static Res TypeMismatch(const std::type_info& type);
};

// What REGISTER_CLASS defines.
class ClassRegisterer {
 public:
  using Factory = std::unique_ptr<Object> (*)();

  ClassRegisterer(const char* name, Factory factory);
  ~ClassRegisterer();

 private:
  const char* const name_;
};

}  // namespace ardel

#endif  // SPEECH_ARDEL3_CORE_OBJECT_REGISTRY_H_
