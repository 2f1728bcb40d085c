#include "speech/portable/compat/logging.h"

#include <google/protobuf/text_format.h>

#include <cstdlib>

#include "base/commandlineflags.h"
#include "base/strings/c_locale.h"
#include "platform/android_log.h"

DEFINE_int32(v, 0, "verbose level");

namespace {

constexpr const char* kSeverityNames[] = {"INFO: ", "WARNING: ", "ERROR: ", "FATAL: "};

}  // namespace

DecoderLogger::DecoderLogger(Severity severity) : fatal_(severity == FATAL) {
  stream_ << kSeverityNames[severity];
}

DecoderLogger::~DecoderLogger() {
  __android_log_write(ANDROID_LOG_INFO, "decoder", stream_.str().c_str());
  if (fatal_) exit(1);
}

void compat::BreakpointOnError() {}

void StringAppendV(std::string* target, const char* format, va_list args) {
  char local[1024];
  va_list copy;
  va_copy(copy, args);
  const int length = strings::CLocaleVsnprintf(local, sizeof(local), format, copy);
  va_end(copy);
  if (length < 0) return;  // the format itself is wrong: nothing to append
  if (static_cast<size_t>(length) < sizeof(local)) {
    target->append(local, length);
    return;
  }
  const size_t old_size = target->size();
  target->resize(old_size + length + 1);
  va_copy(copy, args);
  strings::CLocaleVsnprintf(&(*target)[old_size], length + 1, format, copy);
  va_end(copy);
  target->resize(old_size + length);
}

void StringAppendF(std::string* target, const char* format, ...) {
  va_list args;
  va_start(args, format);
  StringAppendV(target, format, args);
  va_end(args);
}

const std::string& SStringPrintf(std::string* target, const char* format, ...) {
  target->clear();
  va_list args;
  va_start(args, format);
  StringAppendV(target, format, args);
  va_end(args);
  return *target;
}

std::string StringPrintf(const char* format, ...) {
  std::string result;
  va_list args;
  va_start(args, format);
  StringAppendV(&result, format, args);
  va_end(args);
  return result;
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

std::string speech::tts::PrintToString(const google::protobuf::Message& message, bool single_line,
                                       bool short_repeated_fields) {
  google::protobuf::TextFormat::Printer printer;
  printer.SetSingleLineMode(single_line);
  printer.SetUseShortRepeatedPrimitives(short_repeated_fields);
  printer.SetUseUtf8StringEscaping(true);
  std::string text;
  printer.PrintToString(message, &text);
  return text;
}
