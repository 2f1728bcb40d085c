#include "nlp/morphology/morphology_utilities.h"

#include "base/strings/split.h"
#include "base/strings/strcat.h"
#include "base/strings/string_piece.h"
#include "nlp/morphology/config.h"
#include "speech/portable/compat/logging.h"

namespace nlp::morphology {
namespace {

constexpr char kBaseForm[] = "BASE_FORM";
constexpr char kBaseFormPrefix[] = "BASE_FORM=";
constexpr char kSeparator[] = "~~";

void AddAttributes(const Attributes& attributes,
                   google::protobuf::RepeatedPtrField<Attribute>* messages) {
  for (const auto& [name, value] : attributes) {
    Attribute* const message = messages->Add();
    message->set_key(name);
    message->set_value(value);
  }
}

}  // namespace

std::string MorphologyUtilities::AttributesToString(const Attributes& attributes) {
  std::vector<std::string> features;
  for (const auto& [name, value] : attributes) {
    if (name != kBaseForm) features.push_back(MakeFeatureString(name, value));
  }
  const std::string text = strings::Join(features, kSeparator);
  const auto base_form = attributes.find(kBaseForm);
  if (base_form == attributes.end() || base_form->second.empty()) return text;
  return StrCat(base_form->second, kSeparator, text);
}

std::string MorphologyUtilities::AttributesToString(const std::vector<Attributes>& sentence) {
  std::vector<std::string> tokens;
  for (const Attributes& attributes : sentence) tokens.push_back(AttributesToString(attributes));
  return strings::Join(tokens, " ");
}

Attributes MorphologyUtilities::AttributesFromAnalyzedToken(const std::string& token) {
  size_t position;
  Attributes attributes = {{kBaseForm, GetBaseFormFromToken(token, &position)}};
  const StringPiece remainder = StringPiece(token).substr(position);
  const auto has = [remainder](const char* name) {
    return remainder.find(name) != StringPiece::npos;
  };
  if (!has("POS=") && !has("IS_PREFIX=") && !has("IS_SUFFIX=")) return attributes;
  for (const StringPiece attribute : strings::Split(remainder, '~', strings::SkipEmpty())) {
    const size_t equals = attribute.find('=');
    if (equals == StringPiece::npos) continue;
    attributes.emplace(attribute.substr(0, equals), attribute.substr(equals + 1));
  }
  return attributes;
}

std::vector<Attributes> MorphologyUtilities::StringSequenceToAttributeVector(
    const std::string& sentence) {
  std::vector<Attributes> attributes;
  for (const StringPiece token : strings::Split(sentence, ' ', strings::SkipEmpty())) {
    attributes.push_back(AttributesFromAnalyzedToken(token.ToString()));
  }
  return attributes;
}

std::string MorphologyUtilities::GetBaseFormFromToken(const std::string& token, size_t* remainder) {
  // Short tokens are taken as they are.
  const bool has_prefix = token.size() > 12 && StringPiece(token).starts_with(kBaseFormPrefix);
  const size_t start = has_prefix ? sizeof(kBaseFormPrefix) - 1 : 0;
  size_t end = token.find(kSeparator, start);
  if (end == start) {
    // The base form begins with tildes, and the last two before something else separate it.
    const size_t after_tildes = token.find_first_not_of('~', start);
    end = after_tildes == std::string::npos ? after_tildes : after_tildes - 2;
  }
  if (end == start) {
    *remainder = token.size();
    return token;
  }
  *remainder = end == std::string::npos ? token.size() : end + 2;
  return token.substr(start, end - start);
}

std::string MorphologyUtilities::GetBaseForm(const std::string& sentence) {
  std::vector<std::string> base_forms;
  size_t remainder;
  for (const StringPiece token : strings::Split(sentence, ' ', strings::SkipEmpty())) {
    base_forms.push_back(GetBaseFormFromToken(token.ToString(), &remainder));
  }
  return strings::Join(base_forms, " ");
}

std::string MorphologyUtilities::MakeFeatureString(const std::string& name,
                                                   const std::string& value) {
  return StrCat(name, "=", value);
}

std::string MorphologyUtilities::FeaturesToString(const std::set<std::string>& features) {
  return strings::Join(features, kSeparator);
}

bool MorphologyUtilities::ParseRKVLine(const std::string& line,
                                       std::vector<std::pair<std::string, std::string>>* fields) {
  const std::vector<std::string> texts = strings::Split(line, '\t', strings::SkipEmpty());
  fields->assign(texts.size(), {});
  for (size_t i = 0; i < texts.size(); ++i) {
    const size_t equals = texts[i].find('=');
    if (equals == std::string::npos) return false;
    (*fields)[i] = {texts[i].substr(0, equals), texts[i].substr(equals + 1)};
  }
  return true;
}

std::map<std::string, std::vector<std::string>> MorphologyUtilities::AttributesToRKVSequence(
    const std::vector<Attributes>& sentence) {
  std::map<std::string, std::vector<std::string>> columns;
  for (size_t i = 0; i < sentence.size(); ++i) {
    for (const auto& [name, value] : sentence[i]) {
      std::vector<std::string>& values = columns[name];
      values.resize(sentence.size());
      values[i] = value;
    }
  }
  return columns;
}

bool MorphologyUtilities::IsAffix(const Attributes& attributes) {
  return attributes.count("IS_SUFFIX") + attributes.count("IS_PREFIX") > 0;
}

std::vector<std::string> MorphologyUtilities::GetAttributesToPredict(const Attributes& attributes,
                                                                     const Config& config) {
  std::vector<std::string> missing;
  const auto pos = attributes.find("POS");
  if (pos == attributes.end()) return missing;
  for (const auto& [name, value] : config.GetPosAttributes(pos->second)) {
    if (attributes.count(name) == 0) missing.push_back(name);
  }
  return missing;
}

bool MorphologyUtilities::IsCompleteForConfig(const Attributes& attributes, const Config& config) {
  return attributes.count("POS") > 0 && GetAttributesToPredict(attributes, config).empty();
}

bool MorphologyUtilities::GetAttributesExcept(const Attributes& attributes,
                                              const std::set<std::string>& excluded,
                                              Attributes* remaining_attributes) {
  size_t num_excluded = 0;
  for (const auto& [name, value] : attributes) {
    if (excluded.count(name) > 0) {
      ++num_excluded;
    } else {
      (*remaining_attributes)[name] = value;
    }
  }
  return num_excluded == excluded.size();
}

AnalyzerOutput MorphologyUtilities::PopulateProtoFromAnalyzerOutput(
    const std::vector<std::string>& tokens, const std::vector<Attributes>& analyses,
    const std::vector<int>& optional_byte_offsets) {
  CHECK_EQ(tokens.size(), analyses.size());
  if (!optional_byte_offsets.empty()) CHECK_EQ(optional_byte_offsets.size(), tokens.size());
  AnalyzerOutput output;
  for (size_t i = 0; i < tokens.size(); ++i) {
    AnalyzedToken* const token = output.add_analyzed_tokens();
    token->set_token(tokens[i]);
    if (!optional_byte_offsets.empty()) token->set_byte_offset(optional_byte_offsets[i]);
    AddAttributes(analyses[i], token->mutable_attributes());
  }
  return output;
}

GeneratorOutput MorphologyUtilities::PopulateProtoFromGeneratorOutput(
    const std::vector<Attributes>& analyses,
    const std::vector<std::vector<std::string>>& surface_strings) {
  CHECK_EQ(analyses.size(), surface_strings.size());
  GeneratorOutput output;
  for (size_t i = 0; i < analyses.size(); ++i) {
    GeneratedToken* const token = output.add_generated_tokens();
    AddAttributes(analyses[i], token->mutable_input_attributes());
    for (const std::string& form : surface_strings[i]) token->add_surface_strings(form);
  }
  return output;
}

}  // namespace nlp::morphology
