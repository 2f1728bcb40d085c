// JapaneseSegmenter: divides Japanese text, which has no blanks, into words with readings and parts
// of speech.

#ifndef JAPANESE_TOKENIZER_TOKENIZER_JAPANESE_SEGMENTER_H_
#define JAPANESE_TOKENIZER_TOKENIZER_JAPANESE_SEGMENTER_H_

#include <memory>
#include <vector>

#include "japanese_tokenizer/tokenizer/best_path_iterator.h"
#include "japanese_tokenizer/tokenizer/segmentation.h"
#include "japanese_tokenizer/tokenizer/tokenizer_tables.h"

namespace tovu::tts {

// Several threads may parse at once.
class JapaneseSegmenter {
 public:
  // Uses the data where they lie, so that they must outlive this. False, with the cause logged,
  // when they are damaged; then there is no segmenter any more.
  bool Init(const char* data, size_t size);

  // False, with `nodes` as they were, without a segmenter, text, or words that keep to the
  // constraints.
  bool Parse(StringPiece text, const std::vector<tokenizer::SegmentationConstraint>& constraints,
             std::vector<tokenizer::Node>* nodes) const;

  // All ways to do it, the best first. Null where Parse() fails.
  std::unique_ptr<tokenizer::BestPathIterator> ParseNBest(
      StringPiece text, const std::vector<tokenizer::SegmentationConstraint>& constraints) const;

 private:
  std::unique_ptr<const tokenizer::TokenizerTables> tables_;
};

}  // namespace tovu::tts

#endif  // JAPANESE_TOKENIZER_TOKENIZER_JAPANESE_SEGMENTER_H_
