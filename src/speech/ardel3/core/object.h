// Object: what can be created by class name, and what flows between streams.

#ifndef SPEECH_ARDEL3_CORE_OBJECT_H_
#define SPEECH_ARDEL3_CORE_OBJECT_H_

namespace ardel {

class Object {
 public:
  virtual ~Object() = default;
};

}  // namespace ardel

#endif  // SPEECH_ARDEL3_CORE_OBJECT_H_
