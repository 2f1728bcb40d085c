// Runs the main method of a Java class with the engine's library for hosts, which can't share a
// process with the one that tests link: java_program CLASS ARGUMENT...

#include "base/testing/java_host.h"

int main(int argc, char** argv) {
  JNIEnv* const env = StartJavaHost({"-Xcheck:jni", "-Djava.library.path=" HOST_LIBRARY_FOLDER});
  const jclass program = env->FindClass(argv[1]);
  if (program != nullptr) {
    const jobjectArray arguments =
        env->NewObjectArray(argc - 2, env->FindClass("java/lang/String"), nullptr);
    for (int i = 2; i < argc; ++i) {
      env->SetObjectArrayElement(arguments, i - 2, env->NewStringUTF(argv[i]));
    }
    env->CallStaticVoidMethod(
        program, env->GetStaticMethodID(program, "main", "([Ljava/lang/String;)V"), arguments);
  }
  if (!env->ExceptionCheck()) return 0;
  env->ExceptionDescribe();
  return 1;
}
