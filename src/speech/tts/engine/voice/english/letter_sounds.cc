#include "speech/tts/engine/voice/english/letter_sounds.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace speech::tts {
namespace {

struct SpokenWord {
  std::string letters, phonemes;
};

std::vector<SpokenWord> WordsOf(const FlexibleLexicon& lexicon) {
  std::vector<SpokenWord> words;
  for (const auto& [spelling, entries] : lexicon.spelling_index()) {
    SpokenWord word = {spelling, ""};
    for (const std::string& name : entries[0]->p("default").phonemes()) word.phonemes += name;
    words.push_back(std::move(word));
  }
  return words;
}

// Tells which phonemes of a word belong to which of its letters. All are tried as often as they
// were found in the round before.
class Alignment {
 public:
  explicit Alignment(const std::vector<SpokenWord>& words) {
    constexpr int kRounds = 2;
    for (const SpokenWord& word : words) CountNeighbours(word);
    for (int round = 0; round < kRounds; ++round) {
      std::map<char, std::map<std::string, double>> counts;
      for (const SpokenWord& word : words) {
        const std::vector<std::string> sounds = Divide(word);
        for (size_t i = 0; i < sounds.size(); ++i) ++counts[word.letters[i]][sounds[i]];
      }
      counts_ = std::move(counts);
    }
  }

  // The phonemes of each letter: none, or up to three. Empty if the word has too many.
  std::vector<std::string> Divide(const SpokenWord& word) const {
    const auto& [letters, phonemes] = word;
    struct Way {
      double cost = kImpossible;
      size_t last_length = 0;
    };
    std::vector<std::vector<Way>> ways(letters.size() + 1, std::vector<Way>(phonemes.size() + 1));
    ways[0][0].cost = 0;
    for (size_t i = 0; i < letters.size(); ++i) {
      for (size_t end = 0; end <= phonemes.size(); ++end) {
        for (size_t length = 0; length <= std::min<size_t>(end, 3); ++length) {
          const double before = ways[i][end - length].cost;
          if (before == kImpossible) continue;
          const double cost = before + Cost(letters[i], phonemes.substr(end - length, length));
          if (cost < ways[i + 1][end].cost) ways[i + 1][end] = {cost, length};
        }
      }
    }
    if (ways.back().back().cost == kImpossible) return {};
    std::vector<std::string> sounds(letters.size());
    for (size_t i = letters.size(), end = phonemes.size(); i > 0; --i) {
      const size_t length = ways[i][end].last_length;
      end -= length;
      sounds[i - 1] = phonemes.substr(end, length);
    }
    return sounds;
  }

 private:
  static constexpr double kImpossible = 1e9;

  // For a start, takes a letter to stand for what lies at the same place of the word.
  void CountNeighbours(const SpokenWord& word) {
    const auto& [letters, phonemes] = word;
    for (size_t i = 0; i < letters.size(); ++i) {
      const size_t place = i * phonemes.size() / letters.size();
      auto& counts = counts_[letters[i]];
      counts[""] += 0.3;
      counts[phonemes.substr(place, 1)] += 1;
      counts[phonemes.substr(place, 2)] += 0.1;
    }
  }

  double Cost(char letter, const std::string& sound) const {
    const auto& counts = counts_.at(letter);
    const auto count = counts.find(sound);
    return -std::log(count == counts.end() ? 0.001 : count->second);
  }

  std::map<char, std::map<std::string, double>> counts_;
};

// A letter as it was read, for instance "x" as "ks".
struct Sound {
  char letter;
  std::string phonemes;
};

void AddSound(const Sound& sound, int from, double cost, int to, fst::StdVectorFst* rules) {
  const std::string& phonemes = sound.phonemes;
  int letter = sound.letter;
  auto weight = static_cast<float>(cost);
  for (size_t i = 0; i + 1 < phonemes.size(); ++i) {
    const int next = rules->AddState();
    rules->AddArc(from, {letter, phonemes[i], weight, next});
    from = next;
    letter = 0;
    weight = 0;
  }
  rules->AddArc(from, {letter, phonemes.empty() ? 0 : phonemes.back(), weight, to});
}

// How likely each sound is behind others. Sounds have numbers; 0 is the border of a word.
class SoundModel {
 public:
  explicit SoundModel(const std::vector<SpokenWord>& words) {
    std::vector<std::map<Context, std::map<int, int>>> counts(kMaxContext + 1);
    const Alignment alignment(words);
    for (const SpokenWord& word : words) {
      const std::vector<std::string> phonemes = alignment.Divide(word);
      Context context(1, kBorder);
      for (size_t i = 0; i <= phonemes.size() && !phonemes.empty(); ++i) {
        const int sound = i == phonemes.size() ? kBorder : NumberOf(word.letters[i], phonemes[i]);
        for (size_t length = 0; length <= context.size(); ++length) {
          ++counts[length][context.substr(context.size() - length)][sound];
        }
        context = Follow(context, sound);
      }
    }
    for (const auto& of_length : counts) {
      for (const auto& [context, followers] : of_length) AddContext(context, followers);
    }
  }

  // Adds the model to a transducer, and returns where its words begin.
  int AddTo(fst::StdVectorFst* rules) const {
    std::map<Context, int> states;
    for (const auto& context : followers_) states[context.first] = rules->AddState();
    const int start = states.at(Known(Context(1, kBorder)));
    for (const auto& [context, followers] : followers_) {
      const int state = states.at(context);
      for (const auto& [sound, probability] : followers.probabilities) {
        const double cost = -std::log(probability);
        if (sound != kBorder) {
          AddSound(sounds_[sound], state, cost, states.at(Known(Follow(context, sound))), rules);
        } else {
          rules->SetFinal(state, static_cast<float>(cost));
          if (state != start) AddSound({}, state, cost + kCompoundCost, start, rules);
        }
      }
      if (context.empty()) continue;
      AddSound({}, state, -std::log(followers.rest), states.at(Known(context.substr(1))), rules);
    }
    return start;
  }

 private:
  using Context = std::u16string;  // the last sounds
  struct Followers {
    std::map<int, double> probabilities;
    double rest = 0;  // the share of those that only shorter contexts tell
  };

  static constexpr int kBorder = 0;
  static constexpr size_t kMaxContext = 3;
  static constexpr double kCompoundCost = 2;

  int NumberOf(char letter, const std::string& phonemes) {
    const auto [number, is_new] = numbers_.try_emplace({letter, phonemes}, sounds_.size());
    if (is_new) sounds_.push_back({letter, phonemes});
    return number->second;
  }

  static Context Follow(Context context, int sound) {
    context += static_cast<char16_t>(sound);
    return context.size() > kMaxContext ? context.substr(1) : context;
  }

  Context Known(Context context) const {
    while (followers_.count(context) == 0) context.erase(0, 1);
    return context;
  }

  double Probability(Context context, int sound) const {
    context = Known(context);
    const Followers& followers = followers_.at(context);
    const auto known = followers.probabilities.find(sound);
    if (known != followers.probabilities.end()) return known->second;
    return followers.rest * Probability(context.substr(1), sound);
  }

  // Keeps what differs from the shorter contexts, which are there already.
  void AddContext(const Context& context, const std::map<int, int>& counts) {
    constexpr double kMinGain = 10, kDiscount = 0.7;
    double total = 0;
    for (const auto& follower : counts) total += follower.second;
    Followers followers;
    if (!context.empty()) followers.rest = 1;
    for (const auto& [sound, count] : counts) {
      if (context.empty()) {
        followers.probabilities[sound] = count / total;
        continue;
      }
      const double shorter = Probability(context.substr(1), sound);
      if (count * std::abs(std::log(count / total / shorter)) < kMinGain) continue;
      followers.probabilities[sound] = (count - kDiscount) / total;
      followers.rest -= (count - kDiscount) / total;
    }
    if (!followers.probabilities.empty()) followers_[context] = std::move(followers);
  }

  std::vector<Sound> sounds_ = {{}};
  std::map<std::pair<char, std::string>, int> numbers_;
  std::map<Context, Followers> followers_;
};

// Adds a state that spells words, and returns it.
int AddSpelling(const std::vector<SpokenWord>& words, fst::StdVectorFst* rules) {
  const int state = rules->AddState();
  rules->SetFinal(state, 0);
  for (const SpokenWord& word : words) {
    if (word.letters.size() == 1 && word.letters.find_first_of("aeiouy'") == std::string::npos) {
      AddSound({word.letters[0], word.phonemes}, state, 0, state, rules);
    }
  }
  return state;
}

}  // namespace

fst::StdVectorFst LearnLetterSounds(const FlexibleLexicon& lexicon) {
  const std::vector<SpokenWord> words = WordsOf(lexicon);
  fst::StdVectorFst rules;
  rules.SetStart(rules.AddState());
  AddSound({}, rules.Start(), 0, SoundModel(words).AddTo(&rules), &rules);
  AddSound({}, rules.Start(), 0, AddSpelling(words, &rules), &rules);
  return rules;
}

}  // namespace speech::tts
