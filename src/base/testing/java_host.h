// A Java host inside the test's process.

#ifndef BASE_TESTING_JAVA_HOST_H_
#define BASE_TESTING_JAVA_HOST_H_

#include <jni.h>

// Starts a virtual machine that knows the classes of host/java/, and returns the calling
// thread's environment. Call it once: a process can't start another, and this one stays.
JNIEnv* StartJavaHost();

#endif  // BASE_TESTING_JAVA_HOST_H_
