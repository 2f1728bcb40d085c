// What native code does again and again when it works with Java.

#ifndef PLATFORM_JNI_H_
#define PLATFORM_JNI_H_

#include <jni.h>

#include <string>

namespace platform {

// The bytes of a Java byte array, and a new array with these bytes: null, with a Java
// exception pending, when there is no room for it.
std::string BytesFromJava(JNIEnv* env, jbyteArray array);
jbyteArray BytesToJava(JNIEnv* env, const std::string& bytes);

// The string in UTF-8. False when there is none, or no room for it.
bool StringFromJava(JNIEnv* env, jstring string, std::string* out);

// Finds the environment of the calling thread, which Java calls need. `attached` tells
// whether the virtual machine didn't know the thread before; it must then be detached
// after the calls. Returns JNI_OK or the virtual machine's error.
jint AttachThread(JavaVM* vm, JNIEnv** env, bool* attached);

}  // namespace platform

#endif  // PLATFORM_JNI_H_
