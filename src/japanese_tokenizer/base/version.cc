#include "japanese_tokenizer/base/version.h"

#include <vector>

#include "base/strings/numbers.h"
#include "base/strings/split.h"

namespace tovu {
namespace {

std::vector<int> Parts(StringPiece version) {
  std::vector<int> parts;
  for (const StringPiece part : strings::Split(version, '.', strings::SkipEmpty())) {
    parts.push_back(ParseLeadingDec32Value(part.ToString().c_str(), 0));
  }
  return parts;
}

}  // namespace

bool Version::CompareVersion(StringPiece lhs, StringPiece rhs) {
  return !lhs.contains("Unknown") && !rhs.contains("Unknown") && Parts(lhs) < Parts(rhs);
}

}  // namespace tovu
