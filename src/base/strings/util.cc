#include "base/strings/util.h"

#include "speech/portable/compat/logging.h"

namespace {

// Returns the number of replacements.
int AppendReplaced(StringPiece text, StringPiece from, StringPiece to, bool replace_all,
                   std::string* result) {
  int count = 0;
  size_t done = 0;
  while (!from.empty() && (replace_all || count == 0)) {
    const size_t match = text.find(from, done);
    if (match == StringPiece::npos) break;
    result->append(text.data() + done, match - done);
    to.AppendToString(result);
    done = match + from.size();
    ++count;
  }
  text.substr(done).AppendToString(result);
  return count;
}

}  // namespace

void StringReplace(StringPiece text, StringPiece from, StringPiece to, bool replace_all,
                   std::string* result) {
  AppendReplaced(text, from, to, replace_all, result);
}

std::string StringReplace(StringPiece text, StringPiece from, StringPiece to, bool replace_all) {
  std::string result;
  AppendReplaced(text, from, to, replace_all, &result);
  return result;
}

int GlobalReplaceSubstring(StringPiece from, StringPiece to, std::string* s) {
  CHECK(s != NULL);
  std::string result;
  const int count = AppendReplaced(*s, from, to, true, &result);
  s->swap(result);
  return count;
}
