#include "speech/portable/compat/logging.h"

#include <google/protobuf/text_format.h>

#include <cstdlib>

#include "base/commandlineflags.h"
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
