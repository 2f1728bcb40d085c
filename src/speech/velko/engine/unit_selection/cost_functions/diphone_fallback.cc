#include "speech/velko/engine/unit_selection/cost_functions/diphone_fallback.h"

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko {

DiphoneFallback::DiphoneFallback(const TreeMap& params)
    : is_silent_(params.flag("suppress_missing_basetype_warning")) {
  const Val* const map = params.Find("phoneme_fallback_map");
  if (map != nullptr && params.sval("unit_type") == "diphone") map_ = &map->tmval();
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

int DiphoneFallback::FindBaseType(const UnitSelectionVoice& voice, const std::string& name) const {
  const int base_type = voice.FindBaseType(name);
  if (base_type >= 0) return base_type;

  std::vector<std::string> alternatives;
  if (is_active() && !Alternatives(name, &alternatives)) {
    LOG_WARN("Diphone fallback failed");
  }
  for (const std::string& alternative : alternatives) {
    const int fallback = voice.FindBaseType(alternative);
    if (fallback < 0) continue;
    if (!is_silent_) {
      LOG_WARN("Trying to get Basetype %s, not in voice, using fallback %s instead", name.c_str(),
               alternative.c_str());
    }
    return fallback;
  }
  if (!is_silent_) {
    LOG_WARN("Trying to get Basetype %s, not in voice, using %s instead", name.c_str(),
             std::string(NameOf(voice.base_types()[0])).c_str());
  }
  return -1;
}

}  // namespace speech::velko
