// FeatureIndex: what a tagger knows of its model: the labels, the templates that make features, and
// a weight for each feature with each label, or with each pair of neighbouring labels.
//
// Features that begin with "U" have as many weights as there are labels. All others have one for
// each pair: that of left label a and right label b is the one numbered a * labels + b.

#ifndef CRF_TTS_FEATURE_INDEX_H_
#define CRF_TTS_FEATURE_INDEX_H_

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "crf_tts/allocator.h"
#include "crf_tts/feature_template.h"
#include "speech/tts/engine/file_resource.h"
#include "speech/velko/engine/common/core/marisa_key_value_trie.h"

namespace crf_tts {

class FeatureIndex {
 public:
  virtual ~FeatureIndex() = default;

  const std::vector<std::string>& tags() const { return tags_; }
  uint32_t xsize() const { return xsize_; }  // columns of a token
  uint32_t maxid() const { return maxid_; }  // number of weights
  double cost_factor() const { return cost_factor_; }
  void set_cost_factor(double factor) { cost_factor_ = factor; }
  // All templates, those for single labels first, each with a line ending.
  std::string getTemplate() const;

  // The number of a feature's first weight, or -1 for an unknown feature. In training there is
  // none: the index learns every feature that it is asked for.
  virtual int getID(std::string_view feature) = 0;
  // Sums up the weights of features for the first `num_costs` labels or pairs, times the cost
  // factor. The list ends with -1.
  virtual void calcCost(const int* features, size_t num_costs, double* costs) const = 0;
  // All weights, or null where they are still being trained.
  virtual const float* weight_vector() const { return nullptr; }

  // Adds a list for the labels of each token, then one for the pairs of each token but the first
  // and its left neighbour. False, with nothing added, when the templates don't suit the tokens.
  bool buildFeatures(const std::vector<Columns>& tokens, Allocator* lists);

 protected:
  uint64_t NumWeights(std::string_view feature) const {
    const uint64_t num_tags = tags_.size();
    return !feature.empty() && feature.front() == 'U' ? num_tags : num_tags * num_tags;
  }
  // Puts a template in its place. False if it is none.
  bool AddTemplate(const std::string& text);

  uint32_t maxid_ = 0;
  uint32_t xsize_ = 0;
  double cost_factor_ = 1.0;
  std::vector<std::string> tags_;
  std::vector<FeatureTemplate> unigram_templates_, bigram_templates_;
};

// A finished model, as the engine uses it. encoder_feature_index.cc explains its file.
class DecoderFeatureIndex : public FeatureIndex {
 public:
  // Read an index that is still empty; after a failure it can only be destroyed. If the file lies
  // in memory, it must outlive the index, as the buffer must.
  bool OpenFromFileResource(speech::tts::FileResource* fr);
  bool OpenFromFile(const std::string& filename);
  bool OpenFromBuffer(const void* buffer, size_t size);

  int getID(std::string_view feature) override;
  void calcCost(const int* features, size_t num_costs, double* costs) const override;
  const float* weight_vector() const override { return weights_.data(); }

 private:
  bool ReadTemplates(speech::tts::FileResource* fr, char kind, const char* name);
  bool ReadWeights(speech::tts::FileResource* fr);

  speech::velko::MarisaKeyValueTrie trie_;  // from features to the numbers of their first weights
  std::vector<float> weights_;
};

}  // namespace crf_tts

#endif  // CRF_TTS_FEATURE_INDEX_H_
