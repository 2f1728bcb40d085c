#include "speech/portable/compat/init_flags.h"

#include "base/parse_flags.h"

DEFINE_bool(silent_init, false, "No log message on initialization");

uint32_t InitFlags(const char* usage, int* argc, char*** argv, bool remove_flags) {
  if (usage != nullptr && *usage != '\0') SetUsageMessage(usage);
  return ParseCommandLineFlags(argc, argv, remove_flags);
}
