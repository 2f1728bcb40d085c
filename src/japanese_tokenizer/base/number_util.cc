#include "japanese_tokenizer/base/number_util.h"

#include "japanese_tokenizer/base/util.h"

namespace tovu {

bool NumberUtil::IsArabicNumber(StringPiece text) {
  ConstChar32Iterator it(text);
  if (it.Done()) return false;
  for (; !it.Done(); it.Next()) {
    const char32 c = it.Get();
    if (!(U'0' <= c && c <= U'9') && !(U'０' <= c && c <= U'９')) return false;
  }
  return true;
}

}  // namespace tovu
