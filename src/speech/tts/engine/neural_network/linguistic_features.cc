#include "speech/tts/engine/neural_network/linguistic_features.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/sentence_features.h"

namespace speech::tts {
namespace {

void Append(bool value, FeatureData* data) { data->add_bool_features(value); }
void Append(int32_t value, FeatureData* data) { data->add_int_features(value); }
void Append(const std::string& value, FeatureData* data) { data->add_string_features(value); }
void Append(float value, FeatureData* data) { data->add_float_features(value); }

bool SetData(const MaybeVal& value, FeatureData* data) {
  if (!value) return false;
  std::visit([data](const auto& typed) { Append(typed, data); }, *value);
  return true;
}

// Offsets come from a file: the sum stays within the type.
int Add(int i, int offset) {
  using Limits = std::numeric_limits<int>;
  return static_cast<int>(std::clamp<int64_t>(int64_t{i} + offset, Limits::min(), Limits::max()));
}

int Existing(int i, int num_items) { return 0 <= i && i < num_items ? i : -1; }

bool FloatAlmostEquals(float a, float b) {
  constexpr float kTolerance = 0x1p-18f;
  if (!std::isfinite(a) || !std::isfinite(b)) return false;
  const float largest = std::max(std::fabs(a), std::fabs(b));
  return largest <= kTolerance || std::fabs(a - b) <= kTolerance * std::max(1.0f, largest);
}

const std::string& TypeName(const Val& value) {
  return LinguisticFeatureValType_Name(static_cast<LinguisticFeatureValType>(value.index()));
}

// What a question compares a value with if not with another feature.
Val Constant(const Question& question, const Val& lhs) {
  switch (lhs.index()) {
    case INT:
      return question.ival();
    case STRING:
      return question.sval();
    case FLOAT:
      return question.fval();
    default:
      return true;  // questions have a `bval`, but voices are trained without it
  }
}

std::optional<bool> Compare(const Val& lhs, const Val& rhs, Question::Comparison comparison) {
  if (lhs.index() != rhs.index()) {
    LOG(ERROR) << "Types of features specified in nf lhs (" << TypeName(lhs) << ") and rhs ("
               << TypeName(rhs) << ") are different.";
    return {};
  }
  if (comparison == Question::EQ || lhs.index() == BOOL) {
    return lhs == rhs ||
           (lhs.index() == FLOAT && FloatAlmostEquals(std::get<FLOAT>(lhs), std::get<FLOAT>(rhs)));
  }
  if (lhs.index() == STRING) {
    LOG(ERROR) << "Only EQ comparison is supported for string type.";
    return {};
  }
  return lhs < rhs;
}

}  // namespace

template <typename Structure, typename Specification>
bool LinguisticFeaturesOf<Structure, Specification>::CalculateFeatureSet(
    int unit, const FeatureSet& feature_set, FeatureData* feature_data) const {
  for (const NavigationFeature& nf : feature_set.nf()) {
    if (!SetData(Navigate(unit, nf), feature_data)) return false;
  }
  for (const std::string& name : feature_set.custom()) {
    if (!SetData(CalculateCustom(unit, name), feature_data)) return false;
  }
  for (const Question& question : feature_set.question()) {
    const std::optional<bool> answer = CalculateQuestion(unit, question);
    if (!answer) return false;
    feature_data->add_bool_features(*answer);
  }
  return true;
}

template <typename Structure, typename Specification>
MaybeVal LinguisticFeaturesOf<Structure, Specification>::Navigate(
    int unit, const NavigationFeature& nf) const {
  unit = Existing(Add(unit, nf.position()), view_.num_specifications());
  int phoneme = view_.PhonemeOf(unit);
  if (nf.diphone_direction() == NavigationFeature::DIPHONE_LEFT) {
    unit = std::max(unit - 1, -1);
    if (phoneme > 0) --phoneme;
  }

  // A place outside has a number, but no item.
  const std::string& name = nf.feature();
  const auto feature_of = [&](int i, int num_items, auto feature) -> MaybeVal {
    return name == "index" ? i : feature(view_, Existing(i, num_items), name);
  };
  const std::string& stream = nf.stream();
  if (stream.empty() || stream == "specification") {
    const SentenceFeature<View> feature = FindSentenceFeature<View>(name);
    return feature == nullptr
               ? feature_of(unit, view_.num_specifications(), SpecificationFeature<View>)
               : feature(view_, unit);
  }
  if (stream == "phoneme") {
    return feature_of(Add(phoneme, nf.s_position()), view_.num_phonemes(), PhonemeFeature<View>);
  }
  const int syllable = view_.SyllableOf(phoneme), word = view_.WordOf(syllable);
  if (stream == "syllable") {
    return feature_of(phoneme < 0 ? -1 : Add(syllable, nf.s_position()), view_.num_syllables(),
                      SyllableFeature<View>);
  }
  if (stream == "word") {
    const std::optional<int> head =
        FollowHeads(phoneme < 0 ? -1 : Add(word, nf.s_position()), nf.dependency_parent());
    return head ? feature_of(*head, view_.num_words(), WordFeature<View>) : MaybeVal();
  }
  if (stream == "phrase") {
    return PhraseFeature(view_, phoneme < 0 ? -1 : FindPhrase(word, nf.s_position()), name);
  }
  LOG(ERROR) << "No such stream: " << stream;
  return {};
}

// Goes from a word to its syntactic head, and so on, but not beyond the root of the sentence.
template <typename Structure, typename Specification>
std::optional<int> LinguisticFeaturesOf<Structure, Specification>::FollowHeads(int word,
                                                                               int steps) const {
  for (; steps > 0; --steps) {
    const uint32_t head = view_.word(word).syntax().dependency_data().head();
    if (head == 0) break;
    if (head >= static_cast<uint32_t>(view_.num_words())) {
      LOG(ERROR) << "Focused word position " << head << " is out of bounds.";
      return {};
    }
    word = static_cast<int>(head);
  }
  return word;
}

// A word of the phrase that lies `offset` phrases on or back from the one of `word`; -1 if there is
// none. A silence lies between two phrases and is a phrase of its own.
template <typename Structure, typename Specification>
int LinguisticFeaturesOf<Structure, Specification>::FindPhrase(int word, int offset) const {
  if (offset == 0 && view_.IsSilence(word)) return word;
  const int step = offset > 0 ? 1 : -1;
  int64_t num_silences = offset > 0 ? offset : int64_t{1} - offset;
  const int end = offset > 0 ? view_.num_words() - 1 : -1;
  for (; word != end; word += step) {
    if (view_.IsSilence(word) && --num_silences == 0) return word + 1;
  }
  return -1;
}

template <typename Structure, typename Specification>
MaybeVal LinguisticFeaturesOf<Structure, Specification>::CalculateCustom(
    int unit, const std::string& name) const {
  const SentenceFeature<View> feature = FindSentenceFeature<View>(name);
  if (feature != nullptr) return feature(view_, unit);
  LOG(ERROR) << "Couldn't find definition for string feature: '" << name << "'";
  return {};
}

template <typename Structure, typename Specification>
std::optional<bool> LinguisticFeaturesOf<Structure, Specification>::CalculateQuestion(
    int unit, const Question& question) const {
  if (!question.has_nf()) return Combine(unit, question);
  if (question.q_size() > 0) {
    LOG(ERROR) << "nf and q in Question are exclusive.";
    return {};
  }
  const MaybeVal lhs = Navigate(unit, question.nf());
  if (!lhs) {
    LOG(ERROR) << "Question missing required LHS: " << question.ShortDebugString();
    return {};
  }
  const MaybeVal rhs =
      question.has_rhs() ? Navigate(unit, question.rhs()) : Constant(question, *lhs);
  return rhs ? Compare(*lhs, *rhs, question.comp()) : std::optional<bool>();
}

template <typename Structure, typename Specification>
std::optional<bool> LinguisticFeaturesOf<Structure, Specification>::Combine(
    int unit, const Question& question) const {
  if (question.q_size() == 0) {
    LOG(ERROR) << "Neither nf nor q is specified in the question.";
    return {};
  }
  bool all = true, any = false;
  for (const Question& part : question.q()) {
    const std::optional<bool> answer = CalculateQuestion(unit, part);
    if (!answer) return {};
    all &= *answer;
    any |= *answer;
  }
  return question.conj() == Question::AND ? all : any;
}

template class LinguisticFeaturesOf<LinguisticStructure, Specification>;
template class LinguisticFeaturesOf<velko::UtteranceP, velko::Specification>;

}  // namespace speech::tts
