// Res: the outcome of an operation that can fail.

#ifndef BASE_STATUS_H_
#define BASE_STATUS_H_

#include <atomic>
#include <cstdint>
#include <iosfwd>
#include <string>

// An integer code with an optional message. A negative code is an error, any
// other a success. Copies share one message, so a Res is cheap to return by value.
class Res {
 public:
  struct ErrorData;

  Res() = default;
  explicit Res(int32_t code);
  Res(int32_t code, const char* message);  // null: no message
  Res(int32_t code, const std::string& message);
  Res(const Res& other);
  Res(Res&& other) noexcept;
  Res& operator=(const Res& other);
  Res& operator=(Res&& other) noexcept;
  ~Res();

  int32_t code() const { return code_; }
  bool ok() const { return code_ >= 0; }

  // The message, or kNoMsgMessage.
  const char* message() const;
  static const char* const kNoMsgMessage;

  // Writes for example "*** Error status -76001: no such file ***\n".
  std::ostream& Format(std::ostream& out) const;

 private:
  static ErrorData* ErrorDataAlloc();
  static void ErrorDataDeref(ErrorData* data);

  int32_t code_ = 0;
  ErrorData* error_data_ = nullptr;
};

std::ostream& operator<<(std::ostream& out, const Res& status);
std::ostream& operator<<(std::ostream& out, const Res::ErrorData& data);

namespace speech {

constexpr int32_t FILE_NOT_FOUND = -76001;
constexpr int32_t MMAP_READ_ERROR = -76002;

}  // namespace speech

#endif  // BASE_STATUS_H_
