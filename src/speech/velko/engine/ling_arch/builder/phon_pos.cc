#include "speech/velko/engine/ling_arch/builder/phon_pos.h"

#include <algorithm>
#include <iterator>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {
namespace {

// As the records number them.
constexpr std::string_view kMarks = "~#*";
constexpr std::string_view kTypes[] = {"sil", "v", "i", "f", "c"};
constexpr std::string_view kNumbers[] = {"**", "11", "12", "22", "13", "23",
                                         "33", "14", "24", "34", "44"};
enum { kNoMark, kBoundary, kAnyMark };
enum { kSilence, kVowel, kInitial, kFinal, kConsonant };
constexpr uint8_t kAnyNumber = 0;

constexpr float kWildcardCost = 1, kMismatchCost = 5, kOtherTypeCost = 20;

bool IsMark(char c) { return kMarks.find(c) != std::string_view::npos; }

std::string MarkToString(uint8_t mark) {
  return mark == kBoundary || mark == kAnyMark ? std::string(1, kMarks[mark]) : "";
}

float FieldCost(uint8_t field, uint8_t pattern, uint8_t wildcard) {
  return field == pattern ? 0 : pattern == wildcard ? kWildcardCost : kMismatchCost;
}

}  // namespace

bool ParsePhonPos(std::string_view text, PhonPos* position) {
  PhonPos result = {};
  std::string_view rest = text;
  if (!rest.empty() && IsMark(rest.front())) {
    result.phone_boundary_before = static_cast<uint8_t>(kMarks.find(rest.front()));
    rest.remove_prefix(1);
  }
  const bool ends_with_number = rest.size() == 3 && rest.substr(1) == kNumbers[kAnyNumber];
  if (!rest.empty() && IsMark(rest.back()) && !ends_with_number) {
    result.phone_boundary_after = static_cast<uint8_t>(kMarks.find(rest.back()));
    rest.remove_suffix(1);
  }
  if (rest == kTypes[kSilence]) {
    *position = {kBoundary, kSilence, kAnyNumber, kBoundary};
    return true;
  }

  const auto type = std::find(std::begin(kTypes), std::end(kTypes), rest.substr(0, 1));
  result.phone_type = static_cast<uint8_t>(type - std::begin(kTypes));
  if (result.phone_type != kVowel) {
    const std::string_view digits = rest.substr(std::min<size_t>(rest.size(), 1));
    const auto number = std::find(std::begin(kNumbers), std::end(kNumbers), digits);
    if (type == std::end(kTypes) || number == std::end(kNumbers)) {
      LOG_ERROR("Invalid phone pos data '%s'", std::string(text).c_str());
      return false;
    }
    result.phone_pos_number = static_cast<uint8_t>(number - std::begin(kNumbers));
  }
  *position = result;
  return true;
}

std::string ToString(const PhonPos& position) {
  const uint8_t type = position.phone_type, number = position.phone_pos_number;
  std::string text = MarkToString(position.phone_boundary_before);
  if (type < std::size(kTypes)) text += kTypes[type];
  if (type >= kInitial && type <= kConsonant) {
    text += kNumbers[number < std::size(kNumbers) ? number : kAnyNumber];
  }
  return text + MarkToString(position.phone_boundary_after);
}

float PhonPosCost(const PhonPos& position, const PhonPos& pattern) {
  const uint8_t type = position.phone_type;
  if (type != pattern.phone_type) {
    const bool is_covered =
        pattern.phone_type == kConsonant && (type == kInitial || type == kFinal);
    return is_covered ? kWildcardCost : kOtherTypeCost;
  }
  return FieldCost(position.phone_boundary_before, pattern.phone_boundary_before, kAnyMark) +
         FieldCost(position.phone_pos_number, pattern.phone_pos_number, kAnyNumber) +
         FieldCost(position.phone_boundary_after, pattern.phone_boundary_after, kAnyMark);
}

}  // namespace speech::velko
