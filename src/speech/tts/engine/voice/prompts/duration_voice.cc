#include "speech/tts/engine/voice/prompts/duration_voice.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <map>
#include <vector>

#include "base/strings/strcat.h"
#include "speech/tts/engine/voice/prompts/label_tree.h"
#include "speech/tts/engine/voice/require.h"
#include "speech/velko/engine/common/core/string_utils.h"
#include "speech/velko/engine/hmm/labels/hmm_label_generator.h"
#include "speech/velko/engine/hmm/testing/hmm_voice_text.h"

namespace speech::tts {
namespace {

constexpr int kNumStates = 3;
constexpr float kTempo = 0.8f;  // Prompts are spoken more slowly than sentences.

std::vector<std::vector<std::string>> PhoneGroups(const TreeMapConfigResource& voice) {
  std::vector<std::vector<std::string>> groups;
  for (const auto& [name, phones] : voice.config["phone_defs"].tmval().entries()) {
    if (name == "all") {
      for (const std::string& phone : phones.svval()) groups.push_back({phone});
    } else if (!phones.svval().empty()) {
      groups.push_back(phones.svval());
    }
  }
  return groups;
}

LabelTree LearnDurations(const TreeMapConfigResource& voice, LabelledRecordings* recordings,
                         std::string* questions_text) {
  constexpr size_t kMinSize = 15;
  std::vector<std::string> labels;
  std::vector<float> log_durations;
  for (LabelledRecording& recording : *recordings) {
    Require(velko::HmmLabelGenerator::AddFeaturesToUtterance(voice.config, &recording.utterance),
            "labels");
    const velko::LinguisticItem* unit = recording.utterance.specification_stream.head();
    for (const LabelledRecording::Span& span : recording.spans) {
      labels.push_back((*unit)[velko::HmmLabelGenerator::kHmmLabelName].sval());
      log_durations.push_back(std::log(span.end - span.begin));
      unit = unit->next();
    }
  }
  const LabelQuestions questions(labels, PhoneGroups(voice));
  *questions_text = questions.ToString();
  return GrowTree(questions, log_durations, kMinSize);
}

// The densities, as they stand in memory. Those of durations are followed by a sound and a pitch.
std::string Pools(const std::vector<float>& log_durations) {
  std::string bytes;
  const auto add = [&bytes](auto number, int count = 1) {
    for (int i = 0; i < count; ++i) {
      bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
    }
  };
  add(uint32_t{kNumStates});
  add(static_cast<uint32_t>(log_durations.size()));
  for (const float log_duration : log_durations) {
    add(kTempo * std::exp(log_duration) / kNumStates, kNumStates);
    add(1.0f, kNumStates);  // variances
  }
  constexpr uint32_t kNumWindows = 3, kNumCoefficients = 2 * kNumWindows;
  add(kNumCoefficients);
  add(uint32_t{1}, kNumStates);
  for (int i = 0; i < kNumStates; ++i) {
    add(0.0f, kNumCoefficients);
    add(1.0f, kNumCoefficients);
  }
  add(kNumWindows);
  add(uint32_t{1}, kNumStates);
  for (uint32_t i = 0; i < kNumStates * kNumWindows; ++i) {
    const bool is_pitch = i % kNumWindows == 0;  // else its changes
    for (const float x : {is_pitch ? std::log(200.0f) : 0.0f, 1.0f, 1.0f, 0.0f}) add(x);
  }
  return bytes;
}

// By phones, the mean of the logarithm of a half's length.
class MeanLengths {
 public:
  void Add(const std::string& phone, int ms) {
    Sum& sum = sums_[phone];
    sum.total += std::log(std::max(ms, 1));
    ++sum.count;
  }
  double Of(const std::string& phone) const {
    const Sum& sum = sums_.at(phone);
    return std::exp(sum.total / sum.count);
  }

 private:
  struct Sum {
    double total = 0;
    int count = 0;
  };
  std::map<std::string, Sum> sums_;
};

}  // namespace

void EvenOutHalves(std::vector<velko::RecordedUnit<float>>* units) {
  using velko::string_utils::after;
  using velko::string_utils::before;
  MeanLengths left_lengths, right_lengths;
  for (const auto& unit : *units) {
    left_lengths.Add(before(unit.base_type, '-'), unit.record.prosody.val_duration_left);
    right_lengths.Add(after(unit.base_type, '-'), unit.record.prosody.val_duration_right);
  }
  for (auto& unit : *units) {
    const double left = left_lengths.Of(before(unit.base_type, '-')),
                 right = right_lengths.Of(after(unit.base_type, '-')), mean = (left + right) / 2;
    velko::UnitProsody& prosody = unit.record.prosody;
    prosody.val_duration_left = std::lround(prosody.val_duration_left * mean / left);
    prosody.val_duration_right = std::lround(prosody.val_duration_right * mean / right);
  }
}

std::string DurationVoiceFile(const TreeMapConfigResource& voice, LabelledRecordings* recordings) {
  std::string questions;
  const LabelTree durations = LearnDurations(voice, recordings, &questions);
  std::string leaves = "QS any { \"*\" }\n";
  for (int i = 0; i < kNumStates; ++i) StrAppend(&leaves, "{*}[", i + 2, "]\npdf_1\n");
  return velko::hmm::HmmVoiceText(
      StrCat("<mcp>\n", leaves, "</mcp>\n<lf0>\n", leaves, "</lf0>\n<dur>\n", questions, "{*}[2]\n",
             durations.text, "</dur>\n"),
      Pools(durations.means));
}

}  // namespace speech::tts
