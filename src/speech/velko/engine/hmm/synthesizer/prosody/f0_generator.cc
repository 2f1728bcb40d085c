#include "speech/velko/engine/hmm/synthesizer/prosody/f0_generator.h"

#include <algorithm>
#include <cstddef>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/hmm/core/utterance/linear_spline.h"
#include "speech/velko/engine/hmm/voice_modification/hmm_voice_modification.h"

namespace speech::velko::hmm {
namespace {

constexpr float kLowestPitch = 50.0f;

const TreeMap* FindTree(const TreeMap& tree, const char* key) {
  const Val* const val = tree.Find(key);
  return val == nullptr ? nullptr : &val->tmval();
}

class Curve {
 public:
  // A knot that doesn't lie after the last one is left out.
  void Add(float frame, float value) {
    if (!frames_.empty() && frame <= frames_.back()) return;
    frames_.push_back(frame);
    values_.push_back(value);
  }
  bool empty() const { return frames_.empty(); }
  float At(size_t frame) const { return EvaluateLinearSpline(frames_, values_, frame); }

 private:
  std::vector<float> frames_, values_;
};

void AddUnitTargets(const TreeMap& prosody, float factor, float start, float duration,
                    Curve* targets) {
  const struct {
    const char* key;
    float frame;
  } points[] = {{"val_f0_first", start + duration / 6},
                {"val_f0_leftmid", start + duration / 4 + 1.0f / 6},
                {"val_f0_mid", start + duration / 2},
                {"val_f0_rightmid", start + duration * 2 / 3},
                {"val_f0_last", start + duration * 5 / 6}};
  for (const auto& point : points) {
    const float f0 = prosody.fval(point.key);
    if (f0 >= kLowestPitch) targets->Add(point.frame, f0 * factor);
  }
}

// Units that don't copy their pitch keep that of the voice.
std::vector<float> MakeTargets(const LinguisticUtterance& utterance,
                               const UtteranceHmm& utterance_hmm, const std::vector<float>& f0s) {
  Curve targets;
  size_t start = 0;
  const LinguisticItem* unit = utterance.specification_stream.head();
  for (const MultiSpaceModel& model : utterance_hmm.models) {
    const size_t end = start + model.total_dur();
    if ((model.copycat_type & kProsodyControlF0) == 0) {
      for (size_t frame = start; frame < end; ++frame) {
        if (f0s[frame] >= kLowestPitch) targets.Add(frame, f0s[frame]);
      }
    } else if (const TreeMap* const prosody = FindTree(*unit, "uf"); prosody && end > start) {
      AddUnitTargets(*prosody, PitchFactor(*unit), start, end - start, &targets);
    }
    start = end;
    unit = unit->next();
  }
  if (targets.empty()) targets.Add(0, kLowestPitch);
  std::vector<float> values(f0s.size());
  for (size_t frame = 0; frame < values.size(); ++frame) values[frame] = targets.At(frame);
  return values;
}

float MeanOfVoiced(const std::vector<float>& values, const std::vector<float>& f0s) {
  double sum = 0;
  size_t num_voiced = 0;
  for (size_t frame = 0; frame < f0s.size(); ++frame) {
    if (f0s[frame] == 0) continue;
    sum += values[frame];
    ++num_voiced;
  }
  return num_voiced == 0 ? 0.0f : sum / num_voiced;
}

}  // namespace

bool GenerateF0WithProsody(const SynthParams& params, const TreeMap& config,
                           const LinguisticUtterance& utterance, const UtteranceHmm& utterance_hmm,
                           std::vector<float>* f0s) {
  const float movement_weight = config.fval("f0_alpha_e", 1.0f);
  const float mean_weight = config.fval("f0_alpha_m", 1.0f);
  for (const float weight : {movement_weight, mean_weight}) {
    if (weight >= 0 && weight <= 1) continue;
    LOG_ERROR("HMM f0 generator: Incorrect values of '0 <= alpha <= 1'");
    return false;
  }

  std::vector<float> targets = MakeTargets(utterance, utterance_hmm, *f0s);
  F0Emphasis(utterance, utterance_hmm, &targets);
  constexpr float kEdge = 0.035f;  // seconds
  const size_t edge = params.sample_rate * kEdge / params.frame_period;
  for (size_t frame = 0; frame < targets.size(); ++frame) {
    const bool is_edge = frame < edge || frame + edge > targets.size();
    if (is_edge || !(targets[frame] >= kLowestPitch)) targets[frame] = 0;
  }

  const float mean = MeanOfVoiced(*f0s, *f0s), target_mean = MeanOfVoiced(targets, *f0s);
  const float new_mean = mean + mean_weight * (target_mean - mean);
  for (size_t frame = 0; frame < targets.size(); ++frame) {
    float& f0 = (*f0s)[frame];
    if (f0 == 0) continue;
    const float movement = f0 - mean, target_movement = targets[frame] - target_mean;
    f0 = new_mean + movement + movement_weight * (target_movement - movement);
    if (!(f0 >= kLowestPitch)) f0 = 0;
  }
  return true;
}

void F0Emphasis(const LinguisticUtterance& utterance, const UtteranceHmm& utterance_hmm,
                std::vector<float>* f0s) {
  Curve factors;
  factors.Add(0, 1);
  size_t start = 0;
  bool is_within_span = false;
  const LinguisticItem* unit = utterance.specification_stream.head();
  for (const MultiSpaceModel& model : utterance_hmm.models) {
    const float middle = start + 0.5f * model.total_dur();
    const TreeMap* const prosody = FindTree(*unit, "uf");
    const TreeMap* const emphasis = prosody == nullptr ? nullptr : FindTree(*prosody, "f0emph");
    if (emphasis != nullptr) {
      factors.Add(middle, emphasis->fval("factor", 1.0f));
      if (emphasis->Find("start_word") != nullptr) {
        is_within_span = true;
      } else if (emphasis->Find("end_word") != nullptr) {
        is_within_span = false;
      }
    } else if (prosody == nullptr && !is_within_span) {
      factors.Add(middle, 1);
    }
    start += model.total_dur();
    unit = unit->next();
  }
  factors.Add(start - 1.0f, 1);
  for (size_t frame = 0; frame < f0s->size(); ++frame) {
    (*f0s)[frame] *= std::max(1.0f, factors.At(frame));
  }
}

}  // namespace speech::velko::hmm
