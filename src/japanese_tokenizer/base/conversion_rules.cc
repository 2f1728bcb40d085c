#include "japanese_tokenizer/base/conversion_rules.h"

#include <algorithm>

#include "japanese_tokenizer/base/util.h"

namespace tovu {

std::string Convert(const ConversionRules& rules, StringPiece text) {
  std::string converted;
  while (!text.empty()) {
    const ConversionRule* longest = nullptr;
    for (const ConversionRule& rule : rules) {
      if (text.starts_with(rule.from) &&
          (longest == nullptr || rule.from.size() > longest->from.size())) {
        longest = &rule;
      }
    }
    if (longest != nullptr) {
      converted += longest->to;
      text.remove_prefix(longest->from.size() - longest->give_back);
    } else {
      const size_t length = std::min(Util::OneCharLen(text.data()), text.size());
      converted.append(text.data(), length);
      text.remove_prefix(length);
    }
  }
  return converted;
}

}  // namespace tovu
