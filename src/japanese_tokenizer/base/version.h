// The version of the Japanese tokenizer.

#ifndef JAPANESE_TOKENIZER_BASE_VERSION_H_
#define JAPANESE_TOKENIZER_BASE_VERSION_H_

#include <string>

#include "base/strings/string_piece.h"

namespace tovu {

class Version {
 public:
  static std::string GetTovuVersion() { return "1.0.0.0"; }
  static int GetTovuVersionMajor() { return 1; }
  static int GetTovuVersionMinor() { return 0; }
  static int GetTovuVersionBuildNumber() { return 0; }
  static int GetTovuVersionRevision() { return 0; }
  static int GetTovuBuildType() { return 1; }

  // Whether the first of two versions is the older one. Nothing is older or newer than "Unknown".
  static bool CompareVersion(StringPiece lhs, StringPiece rhs);
};

}  // namespace tovu

#endif  // JAPANESE_TOKENIZER_BASE_VERSION_H_
