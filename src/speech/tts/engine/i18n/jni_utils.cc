#include "speech/tts/engine/i18n/jni_utils.h"

#include "speech/velko/engine/common/core/logger.h"

namespace speech::tts {
namespace {

// Calls a static method of the string handler. May leave a Java exception pending, and
// leaves its local references to the caller's frame.
bool ByteArrayStringInStringOut(JNIEnv* env, const char* method_name, const std::string& in,
                                std::string* out) {
  const jclass handler = env->FindClass(JniUtils::kStringHandlerClassName);
  if (handler == nullptr) {
    LOG_ERROR("Failed to lookup string handler class");
    return false;
  }
  const jmethodID method = env->GetStaticMethodID(handler, method_name, "([B)[B");
  if (method == nullptr) {
    LOG_ERROR("Failed to lookup java method \"%s\"", method_name);
    return false;
  }
  const jbyteArray argument = BytesToJava(env, in);
  if (argument == nullptr) {
    LOG_ERROR("Failed to allocate input byte array");
    return false;
  }
  const jobject result = env->CallStaticObjectMethod(handler, method, argument);
  if (env->ExceptionCheck() || result == nullptr) {
    LOG_ERROR("Failed to call static string method %s", method_name);
    return false;
  }
  *out = BytesFromJava(env, static_cast<jbyteArray>(result));
  return true;
}

}  // namespace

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

bool AttachThread(JavaVM* vm, JNIEnv** env, bool* attached) {
  *attached = false;
  if (vm == nullptr) {
    LOG_ERROR("No virtual machine found!");
    return false;
  }
  if (vm->GetEnv(reinterpret_cast<void**>(env), JNI_VERSION_1_4) == JNI_OK) return true;
  const jint result = vm->AttachCurrentThread(reinterpret_cast<void**>(env), nullptr);
  if (result < 0) {
    LOG_ERROR("Could not attach thread to JVM (rc: %d, env: %p)", result, static_cast<void*>(env));
    return false;
  }
  *attached = true;
  return true;
}

std::atomic<JavaVM*> JniUtils::jvm_{nullptr};

bool JniUtils::Initialize(JNIEnv* env) {
  if (env == nullptr) {
    LOG_ERROR("Invalid execution environment!");
    return false;
  }
  JavaVM* vm = nullptr;
  if (env->GetJavaVM(&vm) < 0 || vm == nullptr) {
    LOG_ERROR("Failed to fetch Java VM!");
    return false;
  }
  jvm_ = vm;
  return true;
}

bool JniUtils::Utf8NormalizeToNFC(const std::string& in, std::string* out) {
  return Normalize("normalizeNFC", in, out);
}

bool JniUtils::Utf8NormalizeToNFKC(const std::string& in, std::string* out) {
  return Normalize("normalizeNFKC", in, out);
}

bool JniUtils::Normalize(const char* method_name, const std::string& in, std::string* out) {
  JavaVM* const vm = jvm_;
  JNIEnv* env;
  bool attached;
  if (!AttachThread(vm, &env, &attached)) return false;
  constexpr jint kLocalReferences = 8;
  const bool framed = env->PushLocalFrame(kLocalReferences) == 0;
  const bool normalized = framed && ByteArrayStringInStringOut(env, method_name, in, out);
  if (env->ExceptionCheck()) env->ExceptionClear();  // the host's own calls know nothing of it
  if (framed) env->PopLocalFrame(nullptr);
  if (attached) vm->DetachCurrentThread();
  return normalized;
}

}  // namespace speech::tts
