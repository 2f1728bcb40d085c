#include "speech/tts/engine/voice/prompts/fitting_units.h"

#include <algorithm>
#include <cstddef>
#include <map>
#include <string>
#include <utility>

namespace speech::tts {
namespace {

using Unit = velko::RecordedUnit<float>;

constexpr int kUseless = 1000;

int MisfitOf(const SpokenPhoneme& left, const SpokenPhoneme& right) {
  if (left.is_gap || right.is_gap) return kUseless;
  return std::max(left.misfit, right.misfit);
}

}  // namespace

std::vector<Unit> FittingUnits(const std::vector<Prompt>& prompts, const std::vector<Unit>& units) {
  constexpr int kBad = 6;
  constexpr size_t kFewest = 5;
  std::map<std::string, std::vector<std::pair<int, size_t>>> kinds;
  size_t num_units = 0;
  for (const Prompt& prompt : prompts) {
    for (size_t i = 1; i < prompt.phonemes.size(); ++i, ++num_units) {
      const int misfit = MisfitOf(prompt.phonemes[i - 1], prompt.phonemes[i]);
      if (misfit < kUseless) kinds[units[num_units].base_type].push_back({misfit, num_units});
    }
  }

  std::vector<int> new_places(units.size(), -1);
  for (auto& [name, kind] : kinds) {
    std::sort(kind.begin(), kind.end());
    for (size_t i = 0; i < kind.size(); ++i) {
      if (i < kFewest || kind[i].first < kBad) new_places[kind[i].second] = 0;
    }
  }
  std::vector<Unit> fitting;
  for (size_t i = 0; i < units.size(); ++i) {
    if (new_places[i] < 0) continue;
    new_places[i] = static_cast<int>(fitting.size());
    fitting.push_back(units[i]);
    int& previous = fitting.back().previous;
    if (previous >= 0) previous = new_places[previous];
  }
  return fitting;
}

}  // namespace speech::tts
