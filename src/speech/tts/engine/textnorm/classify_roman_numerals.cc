#include "speech/tts/engine/textnorm/classify_roman_numerals.h"

#include <algorithm>

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/utterance/is_proper.h"

namespace speech::tts {
namespace {

constexpr char kNumeralRule[] = "ROMAN_NUMERAL";
constexpr char kFeaturesRule[] = "MORPHOSYNTACTIC_FEATURES";

bool IsInWindow(const RomanNumeralContextWord& context, int distance, bool before) {
  const int min = before ? context.min_distance_before() : context.min_distance_after();
  const int max = before ? context.max_distance_before() : context.max_distance_after();
  return min <= distance && distance <= max;
}

std::string FeaturesOf(const RomanNumeralContextWord& context) {
  switch (context.semclass()) {
    case RomanNumeralContextWord::DEFINITE_ORDINAL:
      return "__DEF";
    case RomanNumeralContextWord::ORDINAL_MAS:
      return "__MAS";
    case RomanNumeralContextWord::ORDINAL_FEM:
    case RomanNumeralContextWord::CARDINAL_FEM:
      return "__FEM";
    default:
      return context.morphosyntactic_features();
  }
}

template <typename Number>
void AddFeatures(const std::string& features, Number* number) {
  if (features.empty()) return;
  std::string* const all = number->mutable_morphosyntactic_features();
  if (!all->empty()) *all += ',';
  *all += features;
}

}  // namespace

ClassifyRomanNumerals::ClassifyRomanNumerals(const GrmManager& grm,
                                             const RomanNumeralContextWords& words)
    : GrmAlgorithm("classify_roman_numerals", &grm, kNumeralRule) {
  if (ok() && !HasRule(kFeaturesRule)) {
    LOG(ERROR) << "No morphosyntactic features found!";
    Fail();
  }
  for (const Context& context : words.context()) {
    for (const std::string& spelling : context.spelling()) spellings_[spelling].push_back(&context);
    for (const std::string& text : context.text()) texts_[text].push_back(&context);
    max_distance_before_ = std::max(max_distance_before_, context.max_distance_before());
    max_distance_after_ = std::max(max_distance_after_, context.max_distance_after());
  }
}

bool ClassifyRomanNumerals::Run(Utterance* utterance, bool diagnostics) const {
  TextnormDiagnostics* const notes = GetDiagnostics(utterance, diagnostics);
  Tokens* const tokens = utterance->mutable_linguistic()->mutable_tokens();
  for (int i = 0; i < tokens->size(); ++i) {
    const Token& token = tokens->Get(i);
    std::string value;
    if (!token.has_name() || !RewriteBytes(kNumeralRule, token.name(), &value, notes) ||
        value.empty()) {
      continue;
    }
    const Context* context = FindContext(*tokens, i, true);
    if (context == nullptr) context = FindContext(*tokens, i, false);
    if (context != nullptr) Classify(*context, value, tokens->Mutable(i), notes);
  }
  return true;
}

const ClassifyRomanNumerals::Contexts& ClassifyRomanNumerals::Find(const Index& index,
                                                                   const std::string& key) {
  static const auto& none = *new const Contexts;
  const auto contexts = index.find(key);
  return contexts == index.end() ? none : contexts->second;
}

const RomanNumeralContextWord* ClassifyRomanNumerals::FindContext(const Tokens& tokens, int numeral,
                                                                  bool before) const {
  const int max_distance = before ? std::min(max_distance_before_, numeral)
                                  : std::min(max_distance_after_, tokens.size() - numeral - 1);
  bool all_proper = true;  // between the numeral and the token
  for (int distance = 1; distance <= max_distance; ++distance) {
    const Token& token = tokens.Get(before ? numeral - distance : numeral + distance);
    for (const auto* contexts :
         {&Find(spellings_, token.spelling()), &Find(texts_, token.name())}) {
      for (const Context* context : *contexts) {
        if (IsInWindow(*context, distance, before) && (all_proper || !context->all_proper())) {
          return context;
        }
      }
    }
    all_proper = all_proper && IsProper(token);
  }
  return nullptr;
}

void ClassifyRomanNumerals::Classify(const Context& context, const std::string& value,
                                     Token* numeral, TextnormDiagnostics* diagnostics) const {
  numeral->clear_letters();
  numeral->clear_spelling();
  numeral->clear_wordid();
  numeral->clear_cardinal();
  numeral->clear_verbatim();
  numeral->set_type(Token::SEMIOTIC_CLASS);
  std::string features;
  RewriteBytes(kFeaturesRule, numeral->name(), &features, diagnostics);
  const auto add_features = [&](auto* number) {
    AddFeatures(features, number);
    AddFeatures(FeaturesOf(context), number);
  };
  switch (context.semclass()) {
    case Context::CARDINAL:
    case Context::CARDINAL_FEM:
      numeral->mutable_cardinal()->set_integer(value);
      return add_features(numeral->mutable_cardinal());
    case Context::YEAR:
      numeral->mutable_date()->set_year(value);
      return add_features(numeral->mutable_date());
    default:
      numeral->mutable_ordinal()->set_integer(value);
      return add_features(numeral->mutable_ordinal());
  }
}

}  // namespace speech::tts
