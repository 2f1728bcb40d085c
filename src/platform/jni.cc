#include "platform/jni.h"

namespace platform {

std::string BytesFromJava(JNIEnv* env, jbyteArray array) {
  std::string bytes(env->GetArrayLength(array), '\0');
  env->GetByteArrayRegion(array, 0, static_cast<jsize>(bytes.size()),
                          reinterpret_cast<jbyte*>(bytes.data()));
  return bytes;
}

jbyteArray BytesToJava(JNIEnv* env, const std::string& bytes) {
  const jsize size = static_cast<jsize>(bytes.size());
  const jbyteArray array = env->NewByteArray(size);
  if (array != nullptr) {
    env->SetByteArrayRegion(array, 0, size, reinterpret_cast<const jbyte*>(bytes.data()));
  }
  return array;
}

bool StringFromJava(JNIEnv* env, jstring string, std::string* out) {
  if (string == nullptr) return false;
  // GetStringUTFChars writes emoji and rare ideographs in an encoding of Java's own.
  const jstring encoding = env->NewStringUTF("UTF-8");
  if (encoding == nullptr) return false;
  const jmethodID get_bytes =
      env->GetMethodID(env->GetObjectClass(string), "getBytes", "(Ljava/lang/String;)[B");
  const jobject bytes = env->CallObjectMethod(string, get_bytes, encoding);
  if (env->ExceptionCheck()) return false;
  *out = BytesFromJava(env, static_cast<jbyteArray>(bytes));
  return true;
}

jint AttachThread(JavaVM* vm, JNIEnv** env, bool* attached) {
  *attached = false;
  if (vm->GetEnv(reinterpret_cast<void**>(env), JNI_VERSION_1_4) == JNI_OK) return JNI_OK;
  const jint result = vm->AttachCurrentThread(env, nullptr);
  *attached = result == JNI_OK;
  return result;
}

}  // namespace platform
