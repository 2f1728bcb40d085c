// A Java host inside the test's process.

#ifndef BASE_TESTING_JAVA_HOST_H_
#define BASE_TESTING_JAVA_HOST_H_

#include <jni.h>

#include <string>
#include <vector>

// Starts a virtual machine that knows the classes of host/java/, and returns the calling
// thread's environment. Call it once: a process can't start another, and this one stays. Its
// engine is the one that the test links.
//
// By default it checks the calls of native code, and has so little memory that a test can run
// out of it.
JNIEnv* StartJavaHost(std::vector<std::string> options = {"-Xcheck:jni", "-Xmx64m"});

#endif  // BASE_TESTING_JAVA_HOST_H_
