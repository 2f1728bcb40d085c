// QuietStandardError: tests of bad files without the noise.

#ifndef BASE_TESTING_QUIET_STANDARD_ERROR_H_
#define BASE_TESTING_QUIET_STANDARD_ERROR_H_

#include <iostream>

// While it lives, keeps OpenFst from writing its errors to std::cerr.
class QuietStandardError {
 public:
  QuietStandardError() : buffer_(std::cerr.rdbuf(nullptr)) {}
  ~QuietStandardError() { std::cerr.rdbuf(buffer_); }
  QuietStandardError(const QuietStandardError&) = delete;
  QuietStandardError& operator=(const QuietStandardError&) = delete;

 private:
  std::streambuf* const buffer_;
};

#endif  // BASE_TESTING_QUIET_STANDARD_ERROR_H_
