// What callers of the Japanese tokenizer tell it of a text, and what they get.

#ifndef JAPANESE_TOKENIZER_TOKENIZER_SEGMENTATION_H_
#define JAPANESE_TOKENIZER_TOKENIZER_SEGMENTATION_H_

#include <cstdint>
#include <string>

namespace tovu::tokenizer {

// Positions are those of bytes, where characters begin.
struct SegmentationConstraint {
  enum Type : uint32_t {
    kBoundary,      // between words
    kNoBoundary,    // inside a word
    kFixedReading,  // `length` bytes are read as the reading says
  };
  Type type = kBoundary;
  uint32_t position = 0;
  uint32_t length = 0;
  std::string reading = {};
};

// A word, or a row of digits or of unknown characters.
struct Node {
  std::string surface;
  // An accent type may follow: "はし_1". What isn't in the dictionary reads as it is written.
  std::string reading;
  // Eight features with commas between them: what the word is to its left and right neighbour.
  std::string left_pos, right_pos;
};

}  // namespace tovu::tokenizer

#endif  // JAPANESE_TOKENIZER_TOKENIZER_SEGMENTATION_H_
