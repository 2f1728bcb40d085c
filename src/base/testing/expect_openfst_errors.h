// ExpectOpenFstErrors: for tests that give OpenFst damaged files.

#ifndef BASE_TESTING_EXPECT_OPENFST_ERRORS_H_
#define BASE_TESTING_EXPECT_OPENFST_ERRORS_H_

#include <iostream>

// During its lifetime, suppresses OpenFst's error messages.
class ExpectOpenFstErrors {
 public:
  ExpectOpenFstErrors() : buffer_(std::cerr.rdbuf(nullptr)) {}
  ~ExpectOpenFstErrors() { std::cerr.rdbuf(buffer_); }
  ExpectOpenFstErrors(const ExpectOpenFstErrors&) = delete;
  ExpectOpenFstErrors& operator=(const ExpectOpenFstErrors&) = delete;

 private:
  std::streambuf* const buffer_;
};

#endif  // BASE_TESTING_EXPECT_OPENFST_ERRORS_H_
