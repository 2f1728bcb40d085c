#include "speech/tts/engine/phonology/base/label_util.h"

#include <cstdint>
#include <limits>

#include "base/strings/split.h"
#include "base/strings/strcat.h"
#include "nlp/fst/openfst.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/i18n/unicode_utils.h"

namespace speech {
namespace {

// A syllable is a leading consonant, a vowel and perhaps a trailing consonant. Unicode numbers
// the syllables in that order.
constexpr int kFirstSyllable = 0xac00, kLastSyllable = 0xd7a3;
constexpr int kFirstLeading = 0x1100, kLastLeading = 0x1112;
constexpr int kFirstVowel = 0x1161, kLastVowel = 0x1175;
constexpr int kNoTrailing = 0x11a7, kLastTrailing = 0x11c2;
constexpr int kTrailings = 28;
constexpr int kVowels = 21;

constexpr int kLabelOffset = kFirstLeading - 1;

}  // namespace

bool SymbolLabelUtil::StringToLabels(const std::string& text, std::vector<int>* labels) const {
  labels->clear();
  for (const StringPiece symbol :
       strings::Split(text, strings::delimiter::AnyOf(separator_), strings::SkipEmpty())) {
    const int64_t label = symbols_->Find(symbol.ToString());
    if (label == fst::kNoSymbol) {
      LOG(ERROR) << "Unknown symbol: " << symbol;
      return false;
    }
    if (label < std::numeric_limits<int>::min() || label > std::numeric_limits<int>::max()) {
      LOG(ERROR) << "Magnitude of symbol label too large: " << label;
      return false;
    }
    labels->push_back(static_cast<int>(label));
  }
  return true;
}

bool SymbolLabelUtil::LabelsToString(const std::vector<int>& labels, std::string* text) const {
  text->clear();
  for (const int label : labels) {
    const std::string symbol = symbols_->Find(label);
    if (symbol.empty()) {
      LOG(ERROR) << "Unknown symbol label: " << label;
      return false;
    }
    StrAppend(text, text->empty() ? "" : separator_, symbol);
  }
  return true;
}

std::string HangeulToJamo(const std::string& text) {
  std::vector<wchar_t> jamo;
  for (const wchar_t character : tts::UnicodeUtils::Utf8ToUnicode(text)) {
    if (character < kFirstSyllable || character > kLastSyllable) {
      jamo.push_back(character);
      continue;
    }
    const int syllable = character - kFirstSyllable;
    const int trailing = syllable % kTrailings;
    jamo.push_back(kFirstLeading + syllable / kTrailings / kVowels);
    jamo.push_back(kFirstVowel + syllable / kTrailings % kVowels);
    if (trailing != 0) jamo.push_back(kNoTrailing + trailing);
  }
  std::string result;
  tts::UnicodeUtils::UnicodeToUtf8(jamo, &result);
  return result;
}

bool HangeulJamoLabelUtil::StringToLabels(const std::string& text, std::vector<int>* labels) const {
  labels->clear();
  for (const int character : tts::UnicodeUtils::Utf8ToUnicode(HangeulToJamo(text))) {
    if (character < kFirstLeading || character > kLastTrailing) return false;
    labels->push_back(character - kLabelOffset);
  }
  return true;
}

bool HangeulJamoLabelUtil::LabelsToString(const std::vector<int>& labels, std::string* text) const {
  std::vector<wchar_t> syllables;
  int64_t syllable = 0;  // the one being composed, 0 for none
  const auto end_syllable = [&] {
    if (syllable == 0) return true;
    if (syllable < kFirstSyllable || syllable > kLastSyllable) {
      LOG(ERROR) << "Invalid jamo sequence";
      return false;
    }
    syllables.push_back(static_cast<wchar_t>(syllable));
    return true;
  };
  for (const int label : labels) {
    const int64_t jamo = int64_t{label} + kLabelOffset;
    if (jamo >= kFirstLeading && jamo <= kLastLeading) {
      if (!end_syllable()) return false;
      syllable = kFirstSyllable + (jamo - kFirstLeading) * kVowels * kTrailings;
    } else if (jamo >= kFirstVowel && jamo <= kLastVowel) {
      syllable += (jamo - kFirstVowel) * kTrailings;
    } else if (jamo > kNoTrailing && jamo <= kLastTrailing) {
      syllable += jamo - kNoTrailing;
    } else {
      LOG(ERROR) << "Cannot compose jamo: " << std::hex << jamo;
      return false;
    }
  }
  return end_syllable() && tts::UnicodeUtils::UnicodeToUtf8(syllables, text);
}

}  // namespace speech
