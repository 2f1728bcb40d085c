#include "base/status.h"

#include <optional>
#include <ostream>
#include <utility>

struct Res::ErrorData {
  std::atomic<int32_t> references{1};
  std::optional<std::string> message;  // never changes once a Res holds it
};

const char* const Res::kNoMsgMessage = "";

Res::Res(int32_t code) : code_(code), error_data_(code < 0 ? ErrorDataAlloc() : nullptr) {}

Res::Res(int32_t code, const char* message) : code_(code), error_data_(ErrorDataAlloc()) {
  if (message != nullptr) error_data_->message = message;
}

Res::Res(int32_t code, const std::string& message) : code_(code), error_data_(ErrorDataAlloc()) {
  error_data_->message = message;
}

Res::Res(const Res& other) : code_(other.code_), error_data_(other.error_data_) {
  if (error_data_ != nullptr) error_data_->references.fetch_add(1, std::memory_order_relaxed);
}

Res::Res(Res&& other) noexcept
    : code_(std::exchange(other.code_, 0)),
      error_data_(std::exchange(other.error_data_, nullptr)) {}

Res& Res::operator=(const Res& other) { return *this = Res(other); }

Res& Res::operator=(Res&& other) noexcept {
  std::swap(code_, other.code_);
  std::swap(error_data_, other.error_data_);
  return *this;
}

Res::~Res() {
  if (error_data_ != nullptr) ErrorDataDeref(error_data_);
}

Res::ErrorData* Res::ErrorDataAlloc() { return new ErrorData; }

void Res::ErrorDataDeref(ErrorData* data) {
  if (data->references.fetch_sub(1, std::memory_order_acq_rel) == 1) delete data;
}

const char* Res::message() const {
  return error_data_ != nullptr && error_data_->message ? error_data_->message->c_str()
                                                        : kNoMsgMessage;
}

std::ostream& Res::Format(std::ostream& out) const {
  out << "*** " << (ok() ? "Success" : "Error") << " status " << code_;
  return error_data_ == nullptr ? out << " ***\n" : out << ": " << *error_data_;
}

std::ostream& operator<<(std::ostream& out, const Res& status) { return status.Format(out); }

std::ostream& operator<<(std::ostream& out, const Res::ErrorData& data) {
  return out << (data.message ? data.message->c_str() : "<no msg>") << " ***\n";
}
