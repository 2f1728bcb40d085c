#include "base/strings/memutil.h"

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <string_view>

int memcasecmp(const char* a, const char* b, size_t n) {
  for (size_t i = 0; i < n; ++i) {
    const int difference =
        static_cast<uint8_t>(ascii_tolower(a[i])) - static_cast<uint8_t>(ascii_tolower(b[i]));
    if (difference != 0) return difference;
  }
  return 0;
}

char* memdup(const char* source, size_t n) {
  char* const copy = static_cast<char*>(malloc(n));
  return copy == nullptr ? nullptr : static_cast<char*>(memcpy(copy, source, n));
}

size_t memspn(const char* text, size_t n, const char* accept) {
  return std::min(n, std::string_view(text, n).find_first_not_of(accept));
}

size_t memcspn(const char* text, size_t n, const char* reject) {
  return std::min(n, std::string_view(text, n).find_first_of(reject));
}

const char* mempbrk(const char* text, size_t n, const char* accept) {
  const size_t position = memcspn(text, n, accept);
  return position == n ? nullptr : text + position;
}

const char* memmatch(const char* haystack, size_t haystack_size, const char* needle,
                     size_t needle_size) {
  return int_memmatch<true>(haystack, haystack_size, needle, needle_size);
}
