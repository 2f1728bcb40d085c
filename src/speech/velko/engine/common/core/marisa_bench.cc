// Look-ups in a dictionary of 100,000 words, against those in a std::unordered_map.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <random>
#include <unordered_map>

#include "speech/velko/engine/common/core/marisa_key_value_trie.h"

namespace speech::velko {
namespace {

constexpr int kNumWords = 100000;

// Words of two to five syllables, each once.
std::vector<std::string> MakeWords() {
  std::mt19937 random(1);
  const auto one_of = [&random](std::string_view letters) {
    return letters[random() % letters.size()];
  };
  std::unordered_map<std::string, bool> known;
  std::vector<std::string> words;
  while (words.size() < kNumWords) {
    std::string word;
    for (int syllables = 2 + random() % 4; syllables > 0; --syllables) {
      word += {one_of("bcdfgklmnprstvz"), one_of("aeiou")};
      if (random() % 3 == 0) word += one_of("lnrst");
    }
    if (known.emplace(word, true).second) words.push_back(word);
  }
  return words;
}

const std::vector<std::string>& Words() {
  static const auto* const words = new std::vector<std::string>(MakeWords());
  return *words;
}

template <typename Lookup>
void LookUpAll(benchmark::State& state, size_t bytes, const Lookup& look_up) {
  size_t i = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(look_up(Words()[i]));
    i = (i + 7919) % kNumWords;  // not in the order in which the map allocated them
  }
  state.counters["bytes/word"] = static_cast<double>(bytes) / kNumWords;
}

const MarisaKeyValueTrie& Trie() {
  static const auto* const trie = [] {
    auto* const built = new MarisaKeyValueTrie;
    for (int i = 0; i < kNumWords; ++i) built->AddEntry(Words()[i], i);
    built->Build(MarisaDictionary::MAXIMUM);
    return built;
  }();
  return *trie;
}

void Dictionary(benchmark::State& state) {
  LookUpAll(state, Trie().SizeInBytes(), [](const std::string& word) {
    uint32_t id = 0;
    Trie().Lookup(word, &id);
    return id;
  });
}

void KeyValueTrie(benchmark::State& state) {
  LookUpAll(state, Trie().total_size(), [](const std::string& word) {
    uint32_t value = 0;
    Trie().GetValue(word, &value);
    return value;
  });
}

void UnorderedMap(benchmark::State& state) {
  Words();
  const size_t before = mallinfo2().uordblks;
  std::unordered_map<std::string, uint32_t> map;
  for (int i = 0; i < kNumWords; ++i) map.emplace(Words()[i], i);
  const size_t bytes = mallinfo2().uordblks - before;
  LookUpAll(state, bytes, [&map](const std::string& word) { return map.find(word)->second; });
}

BENCHMARK(UnorderedMap)->Name("look_up/baseline");
BENCHMARK(Dictionary)->Name("look_up/dictionary");
BENCHMARK(KeyValueTrie)->Name("look_up/key_value_trie");

}  // namespace
}  // namespace speech::velko
