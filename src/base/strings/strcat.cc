#include "base/strings/strcat.h"

namespace strings {

AlphaNum::AlphaNum(Hex hex) {
  int length = hex.width;
  while (length < 16 && hex.value >> (4 * length) != 0) ++length;
  piece_ = StringPiece(InternalFastHexToBuffer(hex.value, digits_, length), length);
}

void internal::AppendPieces(std::string* target, std::initializer_list<StringPiece> pieces) {
  if (pieces.size() > 1) {
    size_t size = target->size();
    for (const StringPiece piece : pieces) size += piece.size();
    target->reserve(size);
  }
  for (const StringPiece piece : pieces) piece.AppendToString(target);
}

}  // namespace strings
