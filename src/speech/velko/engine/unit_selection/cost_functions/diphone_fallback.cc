#include "speech/velko/engine/unit_selection/cost_functions/diphone_fallback.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko {

DiphoneFallback::DiphoneFallback(const TreeMap& params) {
  const Val* const unit_type = params.Find("unit_type");
  const Val* const map = params.Find("phoneme_fallback_map");
  if (unit_type != nullptr && map != nullptr && unit_type->sval() == "diphone") {
    map_ = &map->tmval();
  }
}

std::vector<std::string> DiphoneFallback::PhoneAlternatives(const std::string& phone) const {
  std::vector<std::string> phones = {phone};
  if (const Val* const others = map_->Find(phone)) {
    phones.insert(phones.end(), others->svval().begin(), others->svval().end());
  }
  return phones;
}

bool DiphoneFallback::Alternatives(const std::string& unit,
                                   std::vector<std::string>* alternatives) const {
  const std::vector<std::string> phones = string_utils::SplitString(unit, '-');
  if (phones.size() != 2) {
    LOG_ERROR("Current unit is not a diphone (%s)", unit.c_str());
    return false;
  }
  alternatives->clear();
  const std::vector<std::string> right_phones = PhoneAlternatives(phones[1]);
  for (const std::string& left : PhoneAlternatives(phones[0])) {
    for (const std::string& right : right_phones) alternatives->push_back(left + "-" + right);
  }
  return true;
}

}  // namespace speech::velko
