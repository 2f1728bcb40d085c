#include "speech/velko/engine/unit_selection/audio/time_warper.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/dsp/core/interpolator_base.h"

namespace speech::velko {

namespace {

float Map(const std::vector<float>& from, const std::vector<float>& to, float instant) {
  sigmod::InterpolatorLinear<float> map;
  return map.Initialize(from, to) ? map.Interpolate(instant) : 0.0f;
}

}  // namespace

TimeWarper::TimeWarper(const std::vector<int>& analysis, const std::vector<int>& synthesis) {
  if (analysis.size() != synthesis.size() || analysis.empty()) {
    LOG_ERROR(
        "TimeWarper: number of analysis time instants (%d) should be  equal to the number of "
        "synthesis time instants (%d)",
        static_cast<int>(analysis.size()), static_cast<int>(synthesis.size()));
    return;
  }
  const auto add = [this](float analysis_instant, float synthesis_instant) {
    analysis_instants_.push_back(analysis_instant);
    synthesis_instants_.push_back(synthesis_instant);
  };
  add(-1000.0f, -1000.0f);
  for (size_t i = 0; i < analysis.size(); ++i) {
    if (i == 0 || (analysis[i] > analysis[i - 1] && synthesis[i] > synthesis[i - 1])) {
      add(static_cast<float>(analysis[i]), static_cast<float>(synthesis[i]));
    }
  }
  add(1000.0f * analysis.back(), 1000.0f * synthesis.back());
}

float TimeWarper::ToSynthesis(float analysis_instant) const {
  return Map(analysis_instants_, synthesis_instants_, analysis_instant);
}

float TimeWarper::ToAnalysis(float synthesis_instant) const {
  return Map(synthesis_instants_, analysis_instants_, synthesis_instant);
}

}  // namespace speech::velko
