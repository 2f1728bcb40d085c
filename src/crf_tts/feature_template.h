// FeatureTemplate: how a model makes features of the columns of a sentence's tokens.
//
//   U05:%x[-1,0]/%x[0,2]   the first column of the token before, "/", the third of the token itself
//
// A feature is text. Besides the macros "%x[row,column]" it has the template's own text, which
// tells the features of different templates apart. Beyond the ends of the sentence a macro stands
// for "_B-1", "_B-2"... and "_B+1", "_B+2"...

#ifndef CRF_TTS_FEATURE_TEMPLATE_H_
#define CRF_TTS_FEATURE_TEMPLATE_H_

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace crf_tts {

using Columns = std::vector<std::string>;  // of one token

class FeatureTemplate {
 public:
  explicit FeatureTemplate(const std::string& text);

  const std::string& text() const { return text_; }
  // How many columns a token must have. No token has enough for a template that is malformed or
  // looks further than 8 tokens away.
  size_t num_columns() const { return num_columns_; }

  // Replaces the feature by that of the token at a position. All tokens must have enough columns.
  void Apply(const std::vector<Columns>& tokens, size_t position, std::string* feature) const;

 private:
  struct Macro {
    std::string text_before;
    int row;
    size_t column;
  };
  // Reads what follows the "%" of a macro, and moves the cursor behind it.
  static bool ParseMacro(std::string_view* cursor, Macro* macro);

  std::string text_;
  std::vector<Macro> macros_;
  std::string text_after_;
  size_t num_columns_ = 0;
};

}  // namespace crf_tts

#endif  // CRF_TTS_FEATURE_TEMPLATE_H_
