// The way from the engine to the Java host that drives it.

#ifndef SPEECH_TTS_ENGINE_I18N_JNI_UTILS_H_
#define SPEECH_TTS_ENGINE_I18N_JNI_UTILS_H_

#include <jni.h>

#include <atomic>
#include <string>

namespace speech::tts {

// Unicode normalisation, which the engine leaves to its host.
class JniUtils {
 public:
  // The host's class that normalises, with the static methods normalizeNFC and
  // normalizeNFKC; each takes the bytes of a UTF-8 text and returns others.
  static constexpr char kStringHandlerClassName[] = "com/quorin/speech/tts/engine/StringHandler";

  // Remembers the virtual machine behind `env` and its class above. A native method that may
  // need the functions below calls this first, on Java's thread: on Android no other thread
  // finds the classes of the app.
  static bool Initialize(JNIEnv* env);

  // Normalise UTF-8 text, from any thread. False, with the cause logged, when the host
  // can't.
  static bool Utf8NormalizeToNFC(const std::string& in, std::string* out);
  static bool Utf8NormalizeToNFKC(const std::string& in, std::string* out);

 private:
  static void FindStringHandler(JNIEnv* env, jweak former);
  static bool Normalize(const char* method_name, const std::string& in, std::string* out);

  static std::atomic<JavaVM*> jvm_;
  // Weak, or the host's classes could never be unloaded, nor the engine be loaded with new ones.
  static std::atomic<jweak> string_handler_;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_I18N_JNI_UTILS_H_
