#include "speech/velko/engine/common/core/file_utils.h"

#include <cstring>

#include "speech/tts/engine/file_resource.h"
#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko::file_utils {

std::string Filename(const std::string& path) {
  const size_t slash = path.rfind('/');
  return slash + 1 == path.size() ? path : path.substr(slash + 1);
}

std::string Directory(const std::string& path) {
  const size_t slash = path.rfind('/');
  return slash == std::string::npos ? path : path.substr(0, slash + 1);
}

std::string Basename(const std::string& path, const std::string& extension) {
  const std::string name = path.substr(path.rfind('/') + 1);
  if (extension == "*") return string_utils::rbefore(name, '.');
  if (extension == "?") return string_utils::before(name, '.');
  return extension.empty() ? name : string_utils::before(name, extension);
}

std::string GetToken(speech::tts::FileResource* file) {
  constexpr size_t kMaxSize = 8192;
  std::string token;
  while (token.size() < kMaxSize) {
    const int c = file->get_char();
    if (c > ' ' && c != 0x7f) {
      token += static_cast<char>(c);
    } else if (c == -1 || !token.empty()) {
      break;
    }
  }
  return token;
}

std::string getline(speech::tts::FileResource* file) {
  std::string line;
  char part[2048];
  while (file->gets(part, sizeof(part)) != nullptr) {
    line += part;
    if (strlen(part) < sizeof(part) - 1 || line.back() == '\n') break;
  }
  string_utils::StripWhitespace(line);
  return line;
}

bool Expect(const char* expected, speech::tts::FileResource* file) {
  const std::string token = GetToken(file);
  if (token == expected) return true;
  LOG_ERROR("Error in reading voice file. Expected '%s', got '%s'", expected, token.c_str());
  return false;
}

bool GetTokenFromChars(const char* text, std::string* token, int* consumed) {
  constexpr char kBreaks[] = " \t\n";
  token->clear();
  *consumed = 0;
  const char* const begin = text + strspn(text, kBreaks);
  if (*begin == '\0') return true;
  const char* end = begin + strcspn(begin, kBreaks);
  *consumed = static_cast<int>(end - text);
  if (end[-1] == '\r') --end;
  token->assign(begin, end);
  return *end == '\0';
}

bool getlineFromChars(const char* text, std::string* line, int* consumed) {
  line->clear();
  *consumed = 0;
  const char* end = strchr(text, '\n');
  if (end == nullptr) return true;
  *consumed = static_cast<int>(end - text) + 1;
  if (end > text && end[-1] == '\r') --end;
  line->assign(text, end);
  return false;
}

}  // namespace speech::velko::file_utils
