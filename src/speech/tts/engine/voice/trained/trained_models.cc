#include "speech/tts/engine/voice/trained/trained_models.h"

#include <cstring>
#include <string_view>

#include "base/strings/numbers.h"
#include "base/strings/split.h"
#include "speech/tts/engine/voice/require.h"
#include "speech/tts/engine/voice/texts.h"

namespace speech::tts {

TrainedModels::TrainedModels(const std::string& path) : text_(ReadText(path)) {
  constexpr std::string_view kBorder = "[DATA]\n";
  const size_t border = text_.find(kBorder);
  Require(border != std::string::npos, path + " has no [DATA]");
  data_ = text_.substr(border + kBorder.size());
  text_.resize(border);
}

std::string TrainedModels::Value(const std::string& name) const {
  const size_t found = text_.find("\n" + name + ":");
  Require(found != std::string::npos, "The models have no " + name);
  const size_t begin = found + name.size() + 2;
  return text_.substr(begin, text_.find('\n', begin) - begin);
}

uint32_t TrainedModels::Number(const std::string& name) const {
  uint32_t number = 0;
  Require(safe_strtou32_base(Value(name), &number, 10), name + " isn't a number");
  return number;
}

std::string TrainedModels::Part(const std::string& name, size_t index) const {
  const std::vector<std::string> parts = strings::Split(Value(name), ',');
  Require(index < parts.size(), name + " has too few parts");
  const std::vector<std::string> ends = strings::Split(parts[index], '-');
  size_t first = 0, last = 0;
  Require(ends.size() == 2 && safe_strtosize_t_base(ends[0], &first, 10) &&
              safe_strtosize_t_base(ends[1], &last, 10) && first <= last && last < data_.size(),
          name + " has an invalid byte range");
  return data_.substr(first, last - first + 1);
}

TrainedModels::Densities TrainedModels::ReadDensities(const std::string& name,
                                                      size_t num_states) const {
  const std::string part = Part(name);
  Densities densities;
  densities.sizes.resize(num_states);
  const size_t begin = num_states * sizeof(uint32_t);
  Require(begin <= part.size(), name + " is too short");
  densities.numbers.resize((part.size() - begin) / sizeof(float));
  memcpy(densities.sizes.data(), part.data(), begin);
  memcpy(densities.numbers.data(), part.data() + begin, densities.numbers.size() * sizeof(float));
  return densities;
}

}  // namespace speech::tts
