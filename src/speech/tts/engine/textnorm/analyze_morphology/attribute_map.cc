#include "speech/tts/engine/textnorm/analyze_morphology/attribute_map.h"

#include <algorithm>

#include "base/strings/strcat.h"

namespace speech::tts {

using ::nlp::morphology::Attributes;

AttributeMap::Group::Group(
    const google::protobuf::RepeatedPtrField<AttributeMapProto::Mapping>& mappings) {
  for (const AttributeMapProto::Mapping& mapping : mappings) {
    by_attribute_.emplace(std::make_pair(mapping.category(), mapping.source()), mapping.dest());
    features_.insert(mapping.dest());
  }
}

std::string AttributeMap::Group::Choose(const Attributes& analysis,
                                        const std::vector<std::string>& features) const {
  const auto own = std::find_if(features.rbegin(), features.rend(),
                                [this](const std::string& f) { return features_.count(f) > 0; });
  if (own != features.rend()) return *own;
  for (const auto& attribute : analysis) {
    const auto found = by_attribute_.find(attribute);
    if (found != by_attribute_.end() && !found->second.empty()) return found->second;
  }
  return "";
}

AttributeMap::AttributeMap(const AttributeMapProto& proto)
    : default_features_(proto.default_features()),
      gender_numbers_(proto.gender_numbers()),
      cases_(proto.cases()),
      numbers_(proto.numbers()) {}

std::string AttributeMap::ComposeFeatures(const Attributes& analysis,
                                          const std::vector<std::string>& features) const {
  const std::string gender_number = gender_numbers_.Choose(analysis, features);
  const std::string grammatical_case = cases_.Choose(analysis, features);
  const std::string number = numbers_.Choose(analysis, features);
  if (gender_number.empty() && grammatical_case.empty()) return "";
  return StrCat("__", number, number.empty() ? "" : ",", gender_number,
                gender_number.empty() || grammatical_case.empty() ? "" : ",", grammatical_case);
}

}  // namespace speech::tts
