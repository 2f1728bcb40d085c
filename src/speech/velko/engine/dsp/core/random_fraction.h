// RandomFraction: noise that is the same every time.

#ifndef SPEECH_VELKO_ENGINE_DSP_CORE_RANDOM_FRACTION_H_
#define SPEECH_VELKO_ENGINE_DSP_CORE_RANDOM_FRACTION_H_

#include <random>

namespace speech::velko {

// Draws evenly between 0 and 1. Every new object draws the same sequence, so a request sounds the
// same whenever it is spoken.
class RandomFraction {
 public:
  float operator()() {
    return static_cast<float>(generator_()) / static_cast<float>(std::minstd_rand::max());
  }

 private:
  std::minstd_rand generator_{814};
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_DSP_CORE_RANDOM_FRACTION_H_
