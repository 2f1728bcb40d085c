#include "base/strings/util.h"

#include <algorithm>
#include <cstdarg>
#include <cstring>

#include "base/strings/c_locale.h"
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

void UniformInsertString(std::string* text, int interval, const char* separator) {
  if (interval < 1) return;
  std::vector<uint32_t> positions;
  for (size_t i = interval; i < text->size(); i += interval) positions.push_back(i);
  InsertString(text, positions, separator);
}

void InsertString(std::string* text, const std::vector<uint32_t>& positions,
                  const char* separator) {
  std::string result;
  size_t last = 0;
  for (const uint32_t position : positions) {
    result.append(*text, last, position - last).append(separator);
    last = position;
  }
  text->swap(result.append(*text, last));
}

std::string PrefixSuccessor(StringPiece prefix) {
  const size_t last = prefix.find_last_not_of('\xff');
  if (last == StringPiece::npos) return "";
  std::string successor = prefix.substr(0, last + 1).ToString();
  ++successor.back();
  return successor;
}

std::string ImmediateSuccessor(StringPiece text) { return text.ToString() + '\0'; }

void FindShortestSeparator(StringPiece start, StringPiece limit, std::string* separator) {
  const size_t shared = std::min(start.size(), limit.size());
  const size_t i =
      std::mismatch(start.begin(), start.begin() + shared, limit.begin()).first - start.begin();
  start.CopyToString(separator);
  if (i == shared || i + 1 == start.size() || start[i] == '\xff') return;
  std::string shorter = start.substr(0, i + 1).ToString();
  ++shorter.back();
  if (shorter < limit) separator->swap(shorter);
}

char* strndup_with_new(const char* text, int length) {
  if (text == nullptr) return nullptr;
  char* const copy = new char[length + 1]();
  std::copy_n(text, strnlen(text, length), copy);
  return copy;
}

char* strdup_with_new(const char* text) {
  return strndup_with_new(text, text == nullptr ? 0 : static_cast<int>(strlen(text)));
}

char* FastTimeToBuffer(time_t time, char* buffer) {
  constexpr int kSize = 30;
  constexpr const char* kDays[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
  constexpr const char* kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                     "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  if (time == 0) time = ::time(nullptr);
  tm utc;
  if (gmtime_r(&time, &utc) == nullptr || utc.tm_year < -1900 || utc.tm_year > 9999 - 1900) {
    snprintf(buffer, kSize, "Invalid:%lld", static_cast<long long>(time));
  } else {
    snprintf(buffer, kSize, "%s, %02d %s %04d %02d:%02d:%02d GMT", kDays[utc.tm_wday], utc.tm_mday,
             kMonths[utc.tm_mon], utc.tm_year + 1900, utc.tm_hour, utc.tm_min, utc.tm_sec);
  }
  return buffer;
}

int SafeSnprintf(char* buffer, size_t size, const char* format, ...) {
  va_list args;
  va_start(args, format);
  const int length = strings::CLocaleVsnprintf(buffer, size, format, args);
  va_end(args);
  return length < 0 || static_cast<size_t>(length) >= size ? 0 : length;
}

int strings::EscapeStrForCSV(const char* source, char* target, int size) {
  int length = 0;
  for (; *source != '\0'; ++source) {
    const int copies = *source == '"' ? 2 : 1;
    if (size - length <= copies) return -1;
    for (int i = 0; i < copies; ++i) target[length++] = *source;
  }
  if (length >= size) return -1;
  target[length] = '\0';
  return length;
}

bool GetlineFromStdioFile(FILE* file, std::string* line, char delimiter) {
  line->clear();
  for (int c = getc(file); c != EOF; c = getc(file)) {
    if (static_cast<char>(c) == delimiter) return true;
    *line += static_cast<char>(c);
  }
  return false;
}
