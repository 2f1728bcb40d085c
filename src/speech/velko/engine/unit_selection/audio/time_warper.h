// TimeWarper: where the samples of a unit went when its pitch or duration was changed.

#ifndef SPEECH_VELKO_ENGINE_UNIT_SELECTION_AUDIO_TIME_WARPER_H_
#define SPEECH_VELKO_ENGINE_UNIT_SELECTION_AUDIO_TIME_WARPER_H_

#include <vector>

namespace speech::velko {

// A line through pairs of instants before (analysis) and after (synthesis) the change, which goes
// on for a while beyond them.
class TimeWarper {
 public:
  // The lists must be equally long and not empty; else both maps lead to 0, and that is logged. A
  // pair counts only where both instants grew.
  TimeWarper(const std::vector<int>& analysis, const std::vector<int>& synthesis);

  float ToSynthesis(float analysis_instant) const;
  float ToAnalysis(float synthesis_instant) const;

 private:
  std::vector<float> analysis_instants_, synthesis_instants_;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_UNIT_SELECTION_AUDIO_TIME_WARPER_H_
