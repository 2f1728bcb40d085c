#include "speech/tts/engine/textnorm/linear_lseq_ranker.h"

#include <algorithm>
#include <array>
#include <limits>
#include <vector>

#include "base/hash.h"
#include "base/strings/strcat.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/i18n/unicode_utils.h"

namespace speech::tts {
namespace {

constexpr int kMinLength = 2, kMaxLength = 5;  // of features, in characters
constexpr size_t kLongestWord = 1000;          // in characters

float WeightOf(const std::string& feature, const CompactRankerModel& model) {
  const uint32_t hash = farmhash::Fingerprint32(feature.data(), feature.size());
  return model.weight(hash % model.weight_size());
}

// The characters of a word and of its abstract form, with "#" at both ends.
struct Forms {
  std::vector<std::string> word, abstract;
};

// Scores one tagging after another. Each differs from the one before in a single tag, so that
// only the features around it have to be weighed again.
class TaggingScorer {
 public:
  TaggingScorer(const Forms& forms, char tag, const CompactRankerModel& model)
      : forms_(forms), model_(model), tags_(forms.word.size(), tag), weights_(tags_.size()) {
    tags_.front() = tags_.back() = '#';
    Weigh(0, tags_.size() - 1);
  }

  std::string tagging() const { return tags_.substr(1, tags_.size() - 2); }

  void ChangeTag(int i) {
    tags_[i] = tags_[i] == 'A' ? 'L' : 'A';
    Weigh(i, i);
  }

  float Score(const Lexicon& lexicon) const {
    float score = 0;
    for (const auto& weights_here : weights_) {
      for (const float weight : weights_here) score += weight;
    }
    score += WeightOf(StrCat("len:", tags_.size() - 2), model_);
    if (tags_[1] != tags_[tags_.size() - 2]) {
      std::string as_word;
      for (size_t i = 0; i < tags_.size(); ++i) {
        if (tags_[i] == 'A') as_word += forms_.word[i];
      }
      score +=
          WeightOf(lexicon.ContainsSpelling(as_word) ? "aswdindict:1" : "aswdindict:0", model_);
    }
    return score;
  }

 private:
  // Weighs the features with any of the characters from `first` to `last`.
  void Weigh(int first, int last) {
    const int size = tags_.size();
    std::string feature;
    for (int start = std::max(0, first - kMaxLength + 1); start <= last; ++start) {
      float* weight = weights_[start].data();
      for (int length = kMaxLength; length >= kMinLength; --length) {
        for (const auto* form : {&forms_.word, &forms_.abstract}) {
          const int end = start + length;
          if (first < end && end <= size) {
            feature.clear();
            for (int i = start; i < end; ++i) feature += (*form)[i];
            feature.append(":").append(tags_, start, length);
            *weight = WeightOf(feature, model_);
          }
          ++weight;
        }
      }
    }
  }

  const Forms& forms_;
  const CompactRankerModel& model_;
  std::string tags_;
  // Of the features that begin at each character, in order. Where the word ends before the
  // feature would, 0.
  std::vector<std::array<float, 2 * (kMaxLength - kMinLength + 1)>> weights_;
};

}  // namespace

bool LinearLseqRanker::Setup(const GrmManager& grm, const CompactRankerModel& model,
                             const Lexicon& lexicon) {
  if (model.hash_function() != "FarmHash32") {
    LOG(ERROR) << "Unknown hash function: " << model.hash_function();
    return false;
  }
  if (model.weight().empty()) {
    LOG(ERROR) << "Empty ranker model";
    return false;
  }
  LOG(INFO) << "LinearLseqRanker: using FarmHash32";
  model_ = &model;
  grm_ = &grm;
  lexicon_ = &lexicon;
  return true;
}

std::string LinearLseqRanker::PredictTagging(const std::string& word) const {
  std::string abstract;
  if (!grm_->RewriteBytes(rule_, word, &abstract)) return "";
  const Forms forms = {UnicodeUtils::Utf8StringToVector("#" + word + "#"),
                       UnicodeUtils::Utf8StringToVector("#" + abstract + "#")};
  if (forms.word.size() != forms.abstract.size()) {
    LOG(ERROR) << "Size mismatch between utf8_word [" << forms.word.size()
               << "] and utf8_abstract [" << forms.abstract.size() << "].";
    return "";
  }
  if (forms.word.size() - 2 > kLongestWord) return "";
  // One begins with no character spelt out, the other with all of them. Then they change the tags
  // from the front, one by one. Of equal scores the first counts.
  TaggingScorer scorers[] = {{forms, 'A', *model_}, {forms, 'L', *model_}};
  std::string best;
  float best_score = std::numeric_limits<float>::lowest();
  for (size_t i = 0; i + 2 < forms.word.size(); ++i) {
    for (TaggingScorer& scorer : scorers) {
      if (i > 0) scorer.ChangeTag(i);
      const float score = scorer.Score(*lexicon_);
      if (score > best_score) {
        best_score = score;
        best = scorer.tagging();
      }
    }
  }
  return best;
}

}  // namespace speech::tts
