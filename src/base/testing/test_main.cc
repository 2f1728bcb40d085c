// Runs a test program under the locale of its environment, as a Java host runs the engine.

#include <gmock/gmock.h>

#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <cstring>

int main(int argc, char** argv) {
  setlocale(LC_ALL, "");
  if (getenv("EXPECT_COMMA") != nullptr && strcmp(localeconv()->decimal_point, ",") != 0) {
    fprintf(stderr, "The locale with a decimal comma is missing.\n");
    return 1;
  }
  testing::InitGoogleMock(&argc, argv);
  return RUN_ALL_TESTS();
}
