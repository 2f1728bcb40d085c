// For tests and benchmarks: writes the data of a tokenizer.

#ifndef JAPANESE_TOKENIZER_TOKENIZER_TESTING_DATA_BLOB_H_
#define JAPANESE_TOKENIZER_TOKENIZER_TESTING_DATA_BLOB_H_

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "japanese_tokenizer/tokenizer/testing/dictionary_image.h"

namespace tovu::tokenizer {

// Costs must be multiples of the resolution where they differ from their row's default.
inline std::string ConnectionImage(int resolution, const std::vector<int>& default_costs,
                                   const std::vector<std::vector<int>>& costs) {
  const auto number = [](size_t n) { return std::string{char(n), char(n >> 8)}; };
  const size_t size = costs.size();
  std::string image = "\xab\xcd" + number(resolution) + number(size) + number(size);
  for (const int cost : default_costs) image += number(cost);
  if (size % 2 != 0) image += number(0);
  for (size_t row = 0; row < size; ++row) {
    std::vector<bool> groups((size + 7) / 8), cells;
    std::string values;
    for (size_t group = 0; group < groups.size(); ++group) {
      std::vector<bool> has_value(8);
      for (size_t i = 0; i < 8 && 8 * group + i < size; ++i) {
        const int cost = costs[row][8 * group + i];
        if (cost == default_costs[row]) continue;
        has_value[i] = groups[group] = true;
        const int value = cost / resolution;
        values += resolution == 1 ? number(value) : std::string(1, char(std::min(value, 255)));
      }
      if (groups[group]) cells.insert(cells.end(), has_value.begin(), has_value.end());
    }
    values.resize((values.size() + 3) / 4 * 4);
    const std::string cell_bits = storage::louds::PackedBits(cells);
    image += number(cell_bits.size()) + number(values.size()) + storage::louds::PackedBits(groups) +
             cell_bits + values;
  }
  return image;
}

struct BlobParts {
  using Pieces = std::vector<std::pair<std::string, uint16_t>>;

  std::vector<Word> words;
  std::string connections;
  std::vector<std::string> pos_strings;
  std::vector<uint16_t> rule_ids = std::vector<uint16_t>(18);
  std::vector<std::vector<std::pair<uint16_t, uint16_t>>> rule_ranges =
      std::vector<std::vector<std::pair<uint16_t, uint16_t>>>(18);
  std::vector<std::pair<std::string, std::string>> counter_suffix_features;
  std::vector<std::string> number_readings;
  Pieces large_units, small_units;
  std::vector<std::pair<uint32_t, uint32_t>> euphonic_rules;
  Pieces digits, counter_suffixes;

  std::string Write() const {
    std::string blob;
    const std::string dictionary = DictionaryImage(words);
    Append(static_cast<uint32_t>(dictionary.size()), &blob);
    blob += dictionary + std::string(-dictionary.size() % 4, '\0');
    Append(static_cast<uint32_t>(connections.size()), &blob);
    blob += connections;
    Append(pos_strings, &blob);
    Append(rule_ids, &blob);
    Append(rule_ranges, &blob);
    Append(counter_suffix_features, &blob);
    Append(number_readings, &blob);
    Append(large_units, &blob);
    Append(small_units, &blob);
    Append(euphonic_rules, &blob);
    Append(digits, &blob);
    Append(counter_suffixes, &blob);
    return blob;
  }

 private:
  static void Append(uint16_t n, std::string* blob) { *blob += {char(n >> 8), char(n)}; }
  static void Append(uint32_t n, std::string* blob) {
    Append(static_cast<uint16_t>(n >> 16), blob);
    Append(static_cast<uint16_t>(n), blob);
  }
  static void Append(const std::string& text, std::string* blob) { *blob += text + '\0'; }
  template <typename A, typename B>
  static void Append(const std::pair<A, B>& pair, std::string* blob) {
    Append(pair.first, blob);
    Append(pair.second, blob);
  }
  template <typename T>
  static void Append(const std::vector<T>& list, std::string* blob) {
    Append(static_cast<uint32_t>(list.size()), blob);
    for (const T& element : list) Append(element, blob);
  }
};

}  // namespace tovu::tokenizer

#endif  // JAPANESE_TOKENIZER_TOKENIZER_TESTING_DATA_BLOB_H_
