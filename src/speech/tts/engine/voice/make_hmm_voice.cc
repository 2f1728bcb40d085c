#include "speech/tts/engine/voice/make_hmm_voice.h"

#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <map>
#include <vector>

#include "base/strings/strcat.h"
#include "speech/velko/engine/common/core/string_utils.h"
#include "speech/velko/engine/hmm/testing/hmm_voice_text.h"

namespace speech::tts {
namespace {

using Frame = LabelledRecording::Frame;
using Span = LabelledRecording::Span;

constexpr int kNumStates = 3;

struct Sound {
  int num_frames = 0, num_voiced = 0;
  double log_f0 = 0;  // a sum, as the spectrum
  std::vector<double> spectrum;

  void Add(const std::vector<Frame>& frames, int begin, int end) {
    num_frames += end - begin;
    for (int i = begin; i < end; ++i) {
      spectrum.resize(frames[i].spectrum.size());
      for (size_t k = 0; k < spectrum.size(); ++k) spectrum[k] += frames[i].spectrum[k];
      if (frames[i].f0 == 0) continue;
      ++num_voiced;
      log_f0 += std::log(frames[i].f0);
    }
  }

  bool is_voiced() const { return 2 * num_voiced > num_frames; }
  // What the first coefficient lacks. Recordings have the amplitudes of harmonics, which for noise
  // are 100 Hz apart. The voice filters pulses, whose harmonics are 2 / sqrt(period) high.
  double missing_level() const {
    const double mean_log_f0 = is_voiced() ? log_f0 / num_voiced : std::log(100);
    return 0.5 * (std::log(kFramesPerSecond * kSamplesPerFrame) - mean_log_f0) - std::log(2);
  }
};

struct Durations {
  int num_units = 0;
  std::array<int, kNumStates> num_frames = {};
};

// By phones. The first state of a diphone belongs to its left phone, the others to the right one;
// so do the durations.
struct Averages {
  std::array<std::map<std::string, Sound>, kNumStates> sounds;
  std::map<std::string, Durations> durations;
};

std::string PhoneOf(const std::string& unit, int state) {
  const size_t hyphen = unit.find('-');
  if (hyphen == std::string::npos) return unit;
  return state == 0 ? unit.substr(0, hyphen) : unit.substr(hyphen + 1);
}

Averages Average(const LabelledRecordings& recordings) {
  Averages averages;
  for (const LabelledRecording& recording : recordings) {
    const velko::LinguisticItem* item = recording.utterance.specification_stream.head();
    for (const Span& span : recording.spans) {
      const std::string& unit = (*item)["name"].sval();
      Durations& durations = averages.durations[PhoneOf(unit, kNumStates - 1)];
      ++durations.num_units;
      const int borders[] = {span.begin, span.middle, (span.middle + span.end) / 2, span.end};
      for (int i = 0; i < kNumStates; ++i) {
        durations.num_frames[i] += borders[i + 1] - borders[i];
        averages.sounds[i][PhoneOf(unit, i)].Add(recording.frames, borders[i], borders[i + 1]);
      }
      item = item->next();
    }
  }
  return averages;
}

// Asks for one phone after the other. The last one also stands for phones that no recording has.
template <typename T>
std::string Tree(int number, const std::map<std::string, T>& phones, const std::string& question) {
  const int last = static_cast<int>(phones.size()) - 1;
  const auto leaf = [](int phone) { return StrCat("pdf_", phone + 1); };
  std::string tree = StrCat("{*}[", number, "]\n");
  if (last == 0) return tree + leaf(0) + "\n";
  tree += "{\n";
  auto phone = phones.begin();
  for (int i = 0; i < last; ++i, ++phone) {
    const std::string no = i + 1 < last ? StrCat(-i - 1) : leaf(last);
    StrAppend(&tree, -i, " ", question, phone->first, " ", no, " ", leaf(i), "\n");
  }
  return tree + "}\n";
}

std::string Trees(const Averages& averages, bool diphones) {
  std::string questions;
  for (const auto& phone : averages.sounds[0]) {
    // Labels have a diphone's name as "e__l".
    const std::string end = diphones ? "__*" : "+*";
    StrAppend(&questions, "QS first_", phone.first, " { \"*-", phone.first, end, "\" }\n");
  }
  for (const auto& phone : averages.durations) {
    const std::string begin = diphones ? "*__" : "*-";
    StrAppend(&questions, "QS last_", phone.first, " { \"", begin, phone.first, "+*\" }\n");
  }
  std::string sounds = questions;
  for (int i = 0; i < kNumStates; ++i) {
    sounds += Tree(i + 2, averages.sounds[i], i == 0 ? "first_" : "last_");
  }
  return StrCat("<mcp>\n", sounds, "</mcp>\n<lf0>\n", sounds, "</lf0>\n<dur>\n", questions,
                Tree(2, averages.durations, "last_"), "</dur>\n");
}

// Appends numbers as they stand in memory.
class Pools {
 public:
  template <typename T>
  void Add(T number) {
    bytes_.append(reinterpret_cast<const char*>(&number), sizeof number);
  }
  void AddCount(size_t count) { Add(static_cast<uint32_t>(count)); }
  const std::string& bytes() const { return bytes_; }

 private:
  std::string bytes_;
};

void AddDurations(const Averages& averages, Pools* pools) {
  pools->AddCount(kNumStates);
  pools->AddCount(averages.durations.size());
  for (const auto& [phone, durations] : averages.durations) {
    for (const int num_frames : durations.num_frames) {
      pools->Add(static_cast<float>(num_frames) / durations.num_units);
    }
    for (int i = 0; i < kNumStates; ++i) pools->Add(1.0f);
  }
}

// Means are those of a sound and of its first and second differences, which are 0.
constexpr int kNumWindows = 3;

void AddSpectra(const Averages& averages, Pools* pools) {
  const size_t size = kNumWindows * averages.sounds[0].begin()->second.spectrum.size();
  pools->AddCount(size);
  for (const auto& sounds : averages.sounds) pools->AddCount(sounds.size());
  for (const auto& sounds : averages.sounds) {
    for (const auto& [phone, sound] : sounds) {
      double level = sound.missing_level();
      for (const double sum : sound.spectrum) {
        pools->Add(static_cast<float>(sum / sound.num_frames + level));
        level = 0;
      }
      for (size_t i = sound.spectrum.size(); i < size; ++i) pools->Add(0.0f);
      for (size_t i = 0; i < size; ++i) pools->Add(1.0f);
    }
  }
}

void AddPitch(const Averages& averages, Pools* pools) {
  pools->AddCount(kNumWindows);
  for (const auto& sounds : averages.sounds) pools->AddCount(sounds.size());
  for (const auto& sounds : averages.sounds) {
    for (const auto& [phone, sound] : sounds) {
      for (int i = 0; i < kNumWindows; ++i) {
        pools->Add(i == 0 && sound.is_voiced() ? static_cast<float>(sound.log_f0 / sound.num_voiced)
                                               : 0.0f);
        pools->Add(1.0f);
        pools->Add(sound.is_voiced() ? 1.0f : 0.0f);
        pools->Add(sound.is_voiced() ? 0.0f : 1.0f);
      }
    }
  }
}

}  // namespace

std::string HmmVoiceFile(const LabelledRecordings& recordings, bool diphones) {
  const Averages averages = Average(recordings);
  Pools pools;
  AddDurations(averages, &pools);
  AddSpectra(averages, &pools);
  AddPitch(averages, &pools);
  return velko::hmm::HmmVoiceText(Trees(averages, diphones), pools.bytes());
}

}  // namespace speech::tts
