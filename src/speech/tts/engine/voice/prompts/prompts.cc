#include "speech/tts/engine/voice/prompts/prompts.h"

#include <cstddef>
#include <sstream>
#include <string_view>
#include <utility>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/phonology/base/lexical_word.h"

namespace speech::tts {
namespace {

constexpr int kFrameMs = 5;

constexpr std::pair<std::string_view, std::string_view> kPhonemes[] = {
    {"AA", "A"}, {"AE", "a"}, {"AH", "V"}, {"AO", "o"}, {"AW", "W"}, {"AY", "Y"}, {"B", "b"},
    {"CH", "C"}, {"D", "d"},  {"DH", "D"}, {"EH", "e"}, {"ER", "R"}, {"EY", "E"}, {"F", "f"},
    {"G", "g"},  {"HH", "h"}, {"IH", "I"}, {"IY", "i"}, {"JH", "j"}, {"K", "k"},  {"L", "l"},
    {"M", "m"},  {"N", "n"},  {"NG", "N"}, {"OW", "O"}, {"OY", "J"}, {"P", "p"},  {"R", "r"},
    {"S", "s"},  {"SH", "S"}, {"T", "t"},  {"TH", "T"}, {"UH", "U"}, {"UW", "u"}, {"V", "v"},
    {"W", "w"},  {"Y", "y"},  {"Z", "z"},  {"ZH", "Z"},
};

// Reads a text such as ".AE1?3".
bool ReadPhoneme(std::string text, SpokenPhoneme* phoneme) {
  phoneme->begins_word = text[0] == '.';
  if (phoneme->begins_word) text.erase(0, 1);
  const size_t mark = text.find('?');
  if (mark != std::string::npos) {
    phoneme->misfit = std::atoi(text.c_str() + mark + 1);
    text.resize(mark);
  }
  if (text == "-") {
    phoneme->name = kSilence;
    phoneme->is_gap = mark != std::string::npos;
    return true;
  }
  if (!text.empty() && text.back() >= '0' && text.back() <= '2') {
    phoneme->stress = text.back() - '0';
    text.pop_back();
  }
  phoneme->name = PhonemeName(text);
  return !phoneme->name.empty();
}

}  // namespace

std::string PhonemeName(const std::string& dictionary_name) {
  for (const auto& [name, phoneme] : kPhonemes) {
    if (name == dictionary_name) return std::string(phoneme);
  }
  return "";
}

bool ReadPrompts(const std::string& table, std::vector<Prompt>* prompts) {
  std::istringstream lines(table);
  for (std::string line; std::getline(lines, line);) {
    if (line.empty() || line[0] == '#') continue;
    std::istringstream words(line);
    Prompt prompt;
    int border = 0;
    bool is_right = static_cast<bool>(words >> prompt.name >> border);
    for (std::string text; is_right && words >> text;) {
      SpokenPhoneme phoneme;
      phoneme.begin = border / kFrameMs;
      is_right = ReadPhoneme(text, &phoneme) && words >> border;
      phoneme.end = border / kFrameMs;
      is_right = is_right && phoneme.begin < phoneme.end;
      prompt.phonemes.push_back(std::move(phoneme));
    }
    if (!is_right) {
      LOG(ERROR) << "This line doesn't tell where phonemes lie: " << line;
      return false;
    }
    prompts->push_back(std::move(prompt));
  }
  return true;
}

}  // namespace speech::tts
