# Builds for 64-bit ARM with clang and the libraries that packages/unpack_arm64 has unpacked.
set(CMAKE_SYSTEM_NAME Linux)
set(CMAKE_CXX_COMPILER clang++)
set(CMAKE_CXX_COMPILER_TARGET aarch64-linux-gnu)
set(CMAKE_COMPILE_WARNING_AS_ERROR ON)
set(CMAKE_DISABLE_FIND_PACKAGE_GTest ON)  # leaves out the tests
set(Protobuf_LIBRARY ${CMAKE_BINARY_DIR}/debian/usr/lib/aarch64-linux-gnu/libprotobuf.a)
