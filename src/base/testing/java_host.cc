#include "base/testing/java_host.h"

#include <dlfcn.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

// Sanitizers must leave the virtual machine its signals, and can't judge its code. A test
// that doesn't call StartJavaHost() isn't linked with this.
extern "C" const char* __asan_default_options() { return "handle_segv=0"; }
extern "C" const char* __lsan_default_suppressions() { return "leak:libjvm.so\n"; }
extern "C" const char* __tsan_default_options() { return "handle_segv=0"; }
extern "C" const char* __tsan_default_suppressions() { return "race:libjvm.so\n"; }

namespace {

JavaVM* g_vm;

}  // namespace

JNIEnv* StartJavaHost() {
  // Opened here, since few of the tests need it.
  void* const library = dlopen(JVM_LIBRARY, RTLD_NOW | RTLD_GLOBAL);
  const auto create = reinterpret_cast<decltype(&JNI_CreateJavaVM)>(
      library == nullptr ? nullptr : dlsym(library, "JNI_CreateJavaVM"));

  const auto program = std::filesystem::canonical("/proc/self/exe");
  const auto classes = program.parent_path().parent_path() / "host" / "java";
  std::string class_path = "-Djava.class.path=" + classes.string();
  char check_calls[] = "-Xcheck:jni";
  char little_memory[] = "-Xmx64m";  // a test can run out of it
  JavaVMOption options[] = {
      {class_path.data(), nullptr}, {check_calls, nullptr}, {little_memory, nullptr}};
  JavaVMInitArgs args = {JNI_VERSION_1_8, 3, options, JNI_FALSE};
  JNIEnv* env;
  if (create == nullptr || create(&g_vm, reinterpret_cast<void**>(&env), &args) != JNI_OK) {
    fprintf(stderr, "Cannot start %s.\n", JVM_LIBRARY);
    abort();
  }
  atexit([] { g_vm->DestroyJavaVM(); });
  return env;
}
