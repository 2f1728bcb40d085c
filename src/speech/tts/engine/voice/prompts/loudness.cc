#include "speech/tts/engine/voice/prompts/loudness.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <map>
#include <string>

#include "speech/tts/engine/phonology/base/lexical_word.h"

namespace speech::tts {
namespace {

using Samples = std::vector<int16_t>;

constexpr int kFrame = 80, kWindow = 320;

double Strength(const Samples& samples, int centre) {
  const int begin = std::max(0, centre - kWindow / 2),
            end = std::min(static_cast<int>(samples.size()), centre + kWindow / 2);
  double energy = 1;
  for (int i = begin; i < end; ++i) energy += double{1} * samples[i] * samples[i];
  return std::sqrt(energy / std::max(1, end - begin));
}

int16_t Scale(int16_t sample, double factor) {
  return static_cast<int16_t>(std::clamp(factor * sample, -32768.0, 32767.0));
}

// Gives most frames with speech the same strength.
void Level(Samples* samples) {
  constexpr double kStrength = 0.08 * 32768;
  std::vector<double> strengths;
  for (size_t i = kWindow / 2; i < samples->size(); i += kWindow) {
    strengths.push_back(Strength(*samples, i));
  }
  if (strengths.empty()) return;
  std::sort(strengths.begin(), strengths.end());
  const double pause = strengths[strengths.size() * 95 / 100] / 10;
  const auto speech = std::upper_bound(strengths.begin(), strengths.end(), pause);
  if (speech == strengths.end()) return;
  const double factor = kStrength / speech[(strengths.end() - speech) * 7 / 10];
  for (int16_t& sample : *samples) sample = Scale(sample, factor);
}

int MiddleOf(const SpokenPhoneme& phoneme) { return kFrame * (phoneme.begin + phoneme.end) / 2; }

// What to multiply samples by at one place. Between places the logarithm changes evenly.
struct Gain {
  int position;
  double log_factor;
};

void Apply(const std::vector<Gain>& gains, Samples* samples) {
  size_t next = 0;
  for (int i = 0; i < static_cast<int>(samples->size()); ++i) {
    while (next < gains.size() && gains[next].position <= i) ++next;
    const Gain &left = gains[std::max<size_t>(next, 1) - 1],
               &right = gains[std::min(next, gains.size() - 1)];
    const double way = left.position == right.position
                           ? 0
                           : double(i - left.position) / (right.position - left.position);
    (*samples)[i] = Scale((*samples)[i],
                          std::exp(left.log_factor + way * (right.log_factor - left.log_factor)));
  }
}

}  // namespace

void EvenOutLoudness(const std::vector<Prompt>& prompts, std::vector<Samples>* recordings) {
  struct Sum {
    double log_strength = 0;
    int count = 0;
  };
  std::map<std::string, Sum> phonemes;
  for (size_t i = 0; i < prompts.size(); ++i) {
    Level(&(*recordings)[i]);
    for (const SpokenPhoneme& phoneme : prompts[i].phonemes) {
      Sum& sum = phonemes[phoneme.name];
      sum.log_strength += std::log(Strength((*recordings)[i], MiddleOf(phoneme)));
      ++sum.count;
    }
  }

  constexpr double kShare = 0.5;  // of the difference, so that speech keeps its accents
  const double most = std::log(2);
  for (size_t i = 0; i < prompts.size(); ++i) {
    std::vector<Gain> gains;
    for (const SpokenPhoneme& phoneme : prompts[i].phonemes) {
      if (phoneme.name == kSilence) continue;
      const Sum& sum = phonemes[phoneme.name];
      const int middle = MiddleOf(phoneme);
      const double difference =
          sum.log_strength / sum.count - std::log(Strength((*recordings)[i], middle));
      gains.push_back({middle, std::clamp(kShare * difference, -most, most)});
    }
    if (!gains.empty()) Apply(gains, &(*recordings)[i]);
  }
}

}  // namespace speech::tts
