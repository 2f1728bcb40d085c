#include "speech/velko/engine/hmm/labels/patt_match_questions.h"

#include <algorithm>

#include "speech/velko/engine/hmm/labels/string_pattern_matcher.h"

namespace speech::velko::hmm {

bool PattMatchQuestion::Satisfies(const std::string& label) const {
  return std::any_of(patterns_.begin(), patterns_.end(), [&](const std::string& pattern) {
    return StringPatternMatcher::Match(label, pattern);
  });
}

bool PattMatchQuestion::Satisfies(const Predictee& predictee) const {
  const auto& phone = static_cast<const PattMatchPredictee&>(predictee);
  if (phone.matches_ == nullptr) return Satisfies(phone.label_);
  return std::any_of(pattern_ids_.begin(), pattern_ids_.end(),
                     [&](uint32_t id) { return (*phone.matches_)[id]; });
}

bool PattMatchQuestions::push_back(std::unique_ptr<PattMatchQuestion> question) {
  if (!by_name_.emplace(question->GetName(), question.get()).second) return false;
  list_.push_back(std::move(question));
  return true;
}

const PattMatchQuestion* PattMatchQuestions::Find(const std::string& name) const {
  const auto entry = by_name_.find(name);
  return entry == by_name_.end() ? nullptr : entry->second;
}

}  // namespace speech::velko::hmm
