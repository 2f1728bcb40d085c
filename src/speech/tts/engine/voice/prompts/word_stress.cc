#include "speech/tts/engine/voice/prompts/word_stress.h"

#include <algorithm>
#include <cstddef>
#include <sstream>
#include <string_view>

namespace speech::tts {
namespace {

bool IsOneOf(const std::string& vowel, std::string_view vowels) {
  return vowels.find(vowel) != vowels.npos;
}

// Stress mostly lies on the first vowel that can't be a weak one.
size_t GuessStressed(const std::vector<std::string*>& vowels, bool ends_in_vowel) {
  const auto can_be_weak = [&](const std::string* vowel) {
    return IsOneOf(*vowel, "VIR") ||
           (ends_in_vowel && vowel == vowels.back() && IsOneOf(*vowel, "iO"));
  };
  const auto first = std::find_if_not(vowels.begin(), vowels.end(), can_be_weak);
  return first == vowels.end() ? 0 : first - vowels.begin();
}

// Other syllables have some stress too, but never the one in front of the stressed syllable.
bool HasSecondaryStress(const std::string& vowel, size_t syllable, size_t stressed) {
  return syllable < stressed ? syllable + 1 < stressed : !IsOneOf(vowel, "VIRiuO");
}

}  // namespace

WordStress::WordStress(const std::string& table) {
  std::istringstream lines(table);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream texts(line);
    int syllable = 0;
    texts >> syllable;
    for (std::string text; syllable > 0 && texts >> text;) {
      endings_[text[0] == '-' ? text.substr(1) : " " + text] = syllable;
    }
  }
}

int WordStress::SyllableFromEnd(const std::string& spelling) const {
  for (std::string ending = " " + spelling; !ending.empty(); ending.erase(0, 1)) {
    const auto found = endings_.find(ending);
    if (found != endings_.end()) return found->second;
  }
  return 0;
}

void WordStress::AddTo(const std::string& spelling, const Phonology& phonology,
                       std::vector<std::string>* phones) const {
  std::vector<std::string*> vowels;
  for (std::string& phone : *phones) {
    if (phonology.vowel(phone)) vowels.push_back(&phone);
  }
  const size_t from_end = SyllableFromEnd(spelling);
  const size_t stressed = from_end > 0 && from_end <= vowels.size()
                              ? vowels.size() - from_end
                              : GuessStressed(vowels, phonology.vowel(phones->back()));
  for (size_t i = 0; i < vowels.size(); ++i) {
    *vowels[i] += i == stressed ? "1" : HasSecondaryStress(*vowels[i], i, stressed) ? "2" : "0";
  }
}

}  // namespace speech::tts
