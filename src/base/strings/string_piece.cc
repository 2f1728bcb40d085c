#include "base/strings/string_piece.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <ostream>

#include "base/strings/char_set.h"
#include "speech/portable/compat/logging.h"

using strings::CharSet;

namespace {

size_t FindForward(StringPiece text, const CharSet& set, bool wanted, size_t pos) {
  for (; pos < text.size(); ++pos) {
    if (set.Has(text[pos]) == wanted) return pos;
  }
  return StringPiece::npos;
}

size_t FindBackward(StringPiece text, const CharSet& set, bool wanted, size_t pos) {
  for (size_t i = text.empty() ? 0 : std::min(pos, text.size() - 1) + 1; i > 0; --i) {
    if (set.Has(text[i - 1]) == wanted) return i - 1;
  }
  return StringPiece::npos;
}

}  // namespace

size_t StringPiece::copy(char* buffer, size_type n, size_type pos) const {
  const StringPiece part(*this, pos, n);
  std::copy(part.begin(), part.end(), buffer);
  return part.size();
}

StringPiece StringPiece::substr(size_type pos, size_type n) const {
  return StringPiece(*this, std::min(pos, size()), n);
}

size_t StringPiece::find_first_of(StringPiece set, size_type pos) const {
  return set.size() == 1 ? find(set[0], pos) : FindForward(*this, CharSet(set), true, pos);
}

size_t StringPiece::find_first_not_of(StringPiece set, size_type pos) const {
  return FindForward(*this, CharSet(set), false, pos);
}

size_t StringPiece::find_last_of(StringPiece set, size_type pos) const {
  return set.size() == 1 ? rfind(set[0], pos) : FindBackward(*this, CharSet(set), true, pos);
}

size_t StringPiece::find_last_not_of(StringPiece set, size_type pos) const {
  return FindBackward(*this, CharSet(set), false, pos);
}

void StringPiece::LogFatalSizeTooBig(size_t size, const char* details) {
  LOG(FATAL) << "size too big: " << size << " details: " << (details == nullptr ? "" : details);
  abort();
}

bool strings::memeq(const char* a, const char* b, size_t n) {
  if (n == 0) return true;  // a and b may be null
  if (n < 8) return memcmp(a, b, n) == 0;
  // Most unequal texts differ in their first or last bytes.
  const auto word = [](const char* p) {
    uint64_t value;
    memcpy(&value, p, sizeof(value));
    return value;
  };
  if (word(a) != word(b) || word(a + n - 8) != word(b + n - 8)) return false;
  return n <= 16 || memcmp(a + 8, b + 8, n - 16) == 0;
}

std::ostream& operator<<(std::ostream& out, StringPiece piece) {
  return out.write(piece.data(), static_cast<std::streamsize>(piece.size()));
}
