// EncoderFeatureIndex: a model in training, and the writer of its file.
//
//   EncoderFeatureIndex index;
//   if (!index.convert("model.txt", "model.bin")) ... index.what() ...
//
// A trainer opens the index, lets taggers look up the features of the training text, which makes
// them known, finds weights, and saves.

#ifndef CRF_TTS_ENCODER_FEATURE_INDEX_H_
#define CRF_TTS_ENCODER_FEATURE_INDEX_H_

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "crf_tts/feature_index.h"

namespace crf_tts {

// Operations that fail return false. what() tells why, where the log doesn't.
class EncoderFeatureIndex : public FeatureIndex {
 public:
  bool open(const std::string& template_filename, const std::string& train_filename);
  // Reads templates, a line each. Those that begin with neither "U" nor "B" are left out.
  bool openTemplate(const std::string& filename);
  // Reads the labels, which are the last columns of the tokens, and counts the columns.
  bool openTagSet(const std::string& filename);

  int getID(std::string_view feature) override;
  // Drops features that were looked up less than `frequency` times, and renumbers the others.
  void shrink(uint32_t frequency, Allocator* lists);

  // The trained weights, maxid() of them, which must stay.
  void set_alpha(const double* alpha) { alpha_ = alpha; }
  void calcCost(const int* features, size_t num_costs, double* costs) const override;

  // Writes the model, and on demand its text form, in a file whose name has ".txt" added.
  bool save(const std::string& filename, bool textmodelfile);
  bool SaveToFileResource(speech::tts::FileResource* fr);
  // Makes a model of its text form. Only its cost factor is that of the index.
  bool convert(const std::string& text_filename, const std::string& binary_filename);

  const std::string& what() const { return what_; }

 private:
  struct Feature {
    int id;
    uint32_t frequency;
  };

  bool SaveText(const std::string& filename);
  bool Fail(const char* condition, const std::string& message, int line = __builtin_LINE());

  std::map<std::string, Feature, std::less<>> feature_ids_;
  const double* alpha_ = nullptr;
  uint32_t max_xsize_ = 0;  // how many columns the templates need; 0 if that isn't known
  std::string what_;
};

}  // namespace crf_tts

#endif  // CRF_TTS_ENCODER_FEATURE_INDEX_H_
