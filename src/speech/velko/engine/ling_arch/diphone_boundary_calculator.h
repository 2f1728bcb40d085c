// DiphoneBoundaryCalculator: where inside a phoneme one diphone ends and the next one begins.

#ifndef SPEECH_VELKO_ENGINE_LING_ARCH_DIPHONE_BOUNDARY_CALCULATOR_H_
#define SPEECH_VELKO_ENGINE_LING_ARCH_DIPHONE_BOUNDARY_CALCULATOR_H_

namespace speech::velko {

class DiphoneBoundaryCalculator {
 public:
  // The state boundaries are a list of floats, the times between the phoneme's HMM states. The
  // result is the middle of the phoneme, or that of its middle state if these are to be used.
  // False, with the cause logged, if the times don't rise.
  template <typename Floats>
  static bool Run(float phoneme_start, float phoneme_end, bool use_state_boundaries,
                  const Floats& state_boundaries, float* boundary) {
    return RunInternal(phoneme_start, phoneme_end, use_state_boundaries, state_boundaries.data(),
                       static_cast<int>(state_boundaries.size()), boundary);
  }

 private:
  static bool CheckBoundaryTime(float phoneme_start, float phoneme_end,
                                const float* state_boundaries, int n);
  static bool RunInternal(float phoneme_start, float phoneme_end, bool use_state_boundaries,
                          const float* state_boundaries, int n, float* boundary);
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_LING_ARCH_DIPHONE_BOUNDARY_CALCULATOR_H_
