#include "speech/velko/engine/hmm/core/dynamic_window.h"

#include <algorithm>
#include <cmath>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"
#include "speech/velko/engine/hmm/core/io_section_tags.h"

namespace speech::velko::hmm {
namespace {

// Wider windows would take gigabytes to generate an utterance.
constexpr size_t kMaxWeights = 501;

bool HasWindows(ModelType type) {
  return type != ModelType::kDur && type != ModelType::kSupraSegmental;
}

}  // namespace

bool DynamicWindow::InitFromString(const std::string& text) {
  windows_.clear();
  for (const std::string& line : string_utils::SplitString(text, '\n')) {
    const std::vector<std::string> fields = string_utils::SplitString(line, ' ');
    if (fields.size() < 2 || fields.size() > kMaxWeights + 1 ||
        std::trunc(string_utils::ToDouble(fields[0])) != fields.size() - 1) {
      LOG_ERROR("Invalid window \"%s\"", line.c_str());
      return false;
    }
    std::vector<float>& window = windows_.emplace_back();
    for (size_t i = 1; i < fields.size(); ++i) window.push_back(string_utils::ToFloat(fields[i]));
  }
  if (windows_.empty()) LOG_ERROR("No windows");
  return !windows_.empty();
}

std::string DynamicWindow::ToString() const {
  std::string text;
  for (const std::vector<float>& window : windows_) {
    text += string_utils::ToString(window.size()) + " ";
    for (const float weight : window) text += string_utils::ToString(weight) + " ";
    text += "\n";
  }
  return text;
}

int DynamicWindow::max_right() const {
  int max = 0;
  for (size_t i = 0; i < num_windows(); ++i) max = std::max(max, right(i));
  return max;
}

int DynamicWindow::max_span() const {
  int max = 0;
  for (size_t i = 0; i < num_windows(); ++i) max = std::max(max, right(i) - left(i));
  return max;
}

bool DynamicWindow::Equals(const DynamicWindow& other, float tolerance) const {
  const auto are_near = [=](float a, float b) { return !(std::abs(a - b) > tolerance); };
  return std::equal(windows_.begin(), windows_.end(), other.windows_.begin(), other.windows_.end(),
                    [&](const std::vector<float>& a, const std::vector<float>& b) {
                      return std::equal(a.begin(), a.end(), b.begin(), b.end(), are_near);
                    });
}

bool LoadDynamicWindows(speech::tts::FileResource* file, const std::vector<ModelType>& model_types,
                        DynamicWindows* windows) {
  if (!ReadOpenTag(file, SectionNames::kTagWindCoeffs)) return false;
  for (const ModelType type : model_types) {
    if (!HasWindows(type)) continue;
    std::string text;
    auto window = std::make_shared<DynamicWindow>();
    if (!ReadTextSection(file, ModelType2Str(type), &text, true) || !window->InitFromString(text)) {
      LOG_ERROR("Failed to load dynamic window for \"%s\"", ModelType2Str(type).c_str());
      return false;
    }
    (*windows)[type] = std::move(window);
  }
  return ReadCloseTag(file, SectionNames::kTagWindCoeffs);
}

bool SaveDynamicWindows(const DynamicWindows& windows, const std::vector<ModelType>& model_types,
                        speech::tts::FileResource* file) {
  WriteTextTag(file, MakeOpenTag(SectionNames::kTagWindCoeffs));
  for (const ModelType type : model_types) {
    if (!HasWindows(type)) continue;
    const auto window = windows.find(type);
    if (window == windows.end()) return false;
    WriteTextTag(file, MakeOpenTag(ModelType2Str(type)));
    file->fputs(window->second->ToString().c_str());
    WriteTextTag(file, MakeCloseTag(ModelType2Str(type)));
  }
  WriteTextTag(file, MakeCloseTag(SectionNames::kTagWindCoeffs));
  return true;
}

}  // namespace speech::velko::hmm
