// Texts as sequences of labels, the numbers that transducers work on.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_BASE_LABEL_UTIL_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_BASE_LABEL_UTIL_H_

#include <string>
#include <vector>

namespace fst {
class SymbolTable;
}  // namespace fst

namespace speech {

// Both directions replace the result. If they return false, it may hold a part.
class LabelUtil {
 public:
  virtual ~LabelUtil() = default;
  virtual bool StringToLabels(const std::string& text, std::vector<int>* labels) const = 0;
  virtual bool LabelsToString(const std::vector<int>& labels, std::string* text) const = 0;
};

// The symbols of a table, which must outlive this. In texts each character of the separator
// separates them.
class SymbolLabelUtil : public LabelUtil {
 public:
  SymbolLabelUtil(const fst::SymbolTable* symbols, const std::string& separator)
      : symbols_(symbols), separator_(separator) {}

  bool StringToLabels(const std::string& text, std::vector<int>* labels) const override;
  bool LabelsToString(const std::vector<int>& labels, std::string* text) const override;

 private:
  const fst::SymbolTable* symbols_;
  std::string separator_;
};

// Takes Korean syllables apart into jamo, the letters that they are composed of. Other characters
// stay.
std::string HangeulToJamo(const std::string& text);

// Korean text as jamo: U+1100 has label 1.
class HangeulJamoLabelUtil : public LabelUtil {
 public:
  bool StringToLabels(const std::string& text, std::vector<int>* labels) const override;
  bool LabelsToString(const std::vector<int>& labels, std::string* text) const override;
};

}  // namespace speech

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_BASE_LABEL_UTIL_H_
