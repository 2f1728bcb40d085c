#include "speech/velko/engine/hmm/core/io_section_tags.h"

#include "speech/velko/engine/common/core/file_utils.h"
#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko::hmm {

using speech::tts::FileResource;

std::string MakeOpenTag(const std::string& name) { return "<" + name + ">"; }
std::string MakeCloseTag(const std::string& name) { return MakeOpenTag("/" + name); }

void WriteTextTag(FileResource* file, const std::string& tag) {
  const size_t num_blanks = 3 + (-tag.size() & 3);
  file->fputs((std::string(num_blanks, ' ') + tag + "\n").c_str());
}

void WriteTextSection(FileResource* file, const std::string& name, const std::string& value) {
  WriteTextTag(file, MakeOpenTag(name) + "\n" + value + "\n" + MakeCloseTag(name));
}

void WriteTextSection(FileResource* file, const std::string& name, uint32_t value) {
  WriteTextSection(file, name, string_utils::ToString(value));
}

void WriteTextSection(FileResource* file, const std::string& name, float value) {
  WriteTextSection(file, name, string_utils::ToString(value, 3));
}

bool ReadOpenTag(FileResource* file, const std::string& name) {
  if (file_utils::GetToken(file) == MakeOpenTag(name)) return true;
  LOG_ERROR("Opening tag \"%s\" not found", name.c_str());
  return false;
}

bool ReadCloseTag(FileResource* file, const std::string& name) {
  if (file_utils::GetToken(file) == MakeCloseTag(name)) return true;
  LOG_ERROR("Closing tag \"%s\" not found", name.c_str());
  return false;
}

bool ReadTextSection(FileResource* file, const std::string& name, std::string* value,
                     bool report_missing) {
  if (report_missing ? !ReadOpenTag(file, name) : file_utils::GetToken(file) != MakeOpenTag(name)) {
    return false;
  }
  const std::string close_tag = MakeCloseTag(name);
  value->clear();
  while (true) {
    const std::string line = file_utils::getline(file);
    if (file->eof()) {
      LOG_ERROR("Closing tag \"%s\" not found", name.c_str());
      return false;
    }
    if (line == close_tag) return true;
    if (!value->empty()) *value += '\n';
    *value += line;
  }
}

bool ReadTextSection(FileResource* file, const std::string& name, uint32_t* value,
                     bool report_missing) {
  std::string text;
  if (!ReadTextSection(file, name, &text, report_missing)) return false;
  *value = static_cast<uint32_t>(string_utils::ToInt64(text));
  return true;
}

bool ReadTextSection(FileResource* file, const std::string& name, float* value,
                     bool report_missing) {
  std::string text;
  if (!ReadTextSection(file, name, &text, report_missing)) return false;
  *value = string_utils::ToFloat(text);
  return true;
}

}  // namespace speech::velko::hmm
