#include "speech/velko/engine/common/core/regexp.h"

#include <re2/re2.h>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

Regexp::Regexp() = default;
Regexp::~Regexp() = default;

bool Regexp::Compile(const std::string& pattern) {
  RE2::Options options;
  options.set_longest_match(true);
  options.set_log_errors(false);
  expression_ = std::make_unique<RE2>(pattern, options);
  if (expression_->ok()) return true;
  LOG_ERROR("Error in compiling regexp '%s' : %s", pattern.c_str(), expression_->error().c_str());
  Clear();
  return false;
}

void Regexp::Clear() { expression_.reset(); }

int Regexp::nsubexp() const { return ok() ? expression_->NumberOfCapturingGroups() : -1; }

bool Regexp::CheckMatch(const std::string& text) const {
  return ok() && RE2::PartialMatch(text, *expression_);
}

bool Regexp::CheckFullMatch(const std::string& text) const {
  return ok() && RE2::FullMatch(text, *expression_);
}

bool Regexp::CheckMatch(const std::string& text, const std::string& pattern) {
  return RE2::PartialMatch(text, pattern);
}

int Regexp::GetAllMatches(const std::string& text, std::vector<RegMatch>* matches) const {
  if (!ok()) return 0;
  matches->clear();
  const int groups = nsubexp();
  std::vector<re2::StringPiece> parts(groups + 1);  // the whole occurrence first
  size_t position = 0;
  while (position <= text.size() && expression_->Match(text, position, text.size(), RE2::UNANCHORED,
                                                       parts.data(), groups + 1)) {
    const auto offset = [&](const re2::StringPiece& part) {
      return part.data() == nullptr ? -1 : static_cast<int>(part.data() - text.data());
    };
    RegMatch match;
    match.start = offset(parts[0]);
    match.length = static_cast<int>(parts[0].size());
    match.end = match.start + match.length;
    match.match = parts[0].as_string();
    match.nsubexp = groups;
    for (int i = 1; i <= groups; ++i) {
      match.group_texts.push_back(parts[i].as_string());
      match.group_starts.push_back(offset(parts[i]));
      match.group_ends.push_back(offset(parts[i]) + static_cast<int>(parts[i].size()));
    }
    position = match.end;
    if (match.length == 0) {  // would be found again; go on behind the next character
      do ++position;
      while (position < text.size() && (text[position] & 0xc0) == 0x80);
    }
    matches->push_back(std::move(match));
  }
  return static_cast<int>(matches->size());
}

}  // namespace speech::velko
