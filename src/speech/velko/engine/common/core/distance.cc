// The record of a distance matrix:
//
//   4 bytes             the scale, a float
//   4 bytes             the size n
//   n (n - 1) / 2 bytes the entries, without padding

#include "speech/velko/engine/common/core/distance.h"

#include <cmath>

namespace speech::velko {

ScaledDistanceMatrix::ScaledDistanceMatrix(uint32_t size, float scale)
    : size_(size),
      scale_(scale == 0 ? 1 : scale),
      entries_(std::vector<uint8_t>(NumEntries(size))) {}

uint8_t ScaledDistanceMatrix::Scale(float distance) const {
  const double steps = std::floor(double{distance} * scale_ + 0.499);
  return static_cast<uint8_t>(std::fmax(0, std::fmin(255, steps)));
}

bool ScaledDistanceMatrix::SaveMemoryMapped(speech::tts::FileResource* file) const {
  return file->write(&scale_, sizeof(scale_), 1) == 1 &&
         file->write(&size_, sizeof(size_), 1) == 1 && entries_.Save(file);
}

bool ScaledDistanceMatrix::LoadMemoryMapped(speech::tts::FileResource* file) {
  float scale;
  uint32_t size;
  ScaledDistanceMatrix loaded;
  if (file->SafeRead(&scale, 1) != 1 || file->SafeRead(&size, 1) != 1 ||
      !loaded.entries_.Load(file, NumEntries(size))) {
    return false;
  }
  loaded.size_ = size;
  loaded.scale_ = scale == 0 ? 1 : scale;
  *this = std::move(loaded);
  return true;
}

}  // namespace speech::velko
