#include "base/strings/c_locale.h"

#include <locale.h>
#include <stdio.h>
#include <stdlib.h>

namespace strings {
namespace {

locale_t CLocale() {
  static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
  return locale;
}

}  // namespace

double CLocaleStrtod(const char* text, char** end) { return strtod_l(text, end, CLocale()); }

float CLocaleStrtof(const char* text, char** end) { return strtof_l(text, end, CLocale()); }

int CLocaleVsnprintf(char* buffer, size_t size, const char* format, va_list args) {
  const locale_t callers = uselocale(CLocale());
  const int length = vsnprintf(buffer, size, format, args);
  uselocale(callers);
  return length;
}

}  // namespace strings
