#include "speech/velko/engine/hybrid/word_alternatives.h"

#include <algorithm>
#include <cstdint>

namespace speech::velko {
namespace {

using Daughter = LinguisticItem* (LinguisticItem::*)();

// The first or last unit of a word. Null for a word without any.
LinguisticItem* UnitOf(LinguisticItem* word, Daughter daughter) {
  LinguisticItem* item = word;
  for (int level = 0; level < 3 && item != nullptr; ++level) item = (item->*daughter)();
  return item;
}

void FreeUnits(LinguisticItem* word, int64_t span, int64_t path) {
  LinguisticItem* last_word = word;
  for (; span > 1 && last_word->next() != nullptr; --span) last_word = last_word->next();
  LinguisticItem* const last = UnitOf(last_word, &LinguisticItem::last_daughter);
  if (last == nullptr) return;
  for (LinguisticItem* unit = UnitOf(word, &LinguisticItem::first_daughter); unit != nullptr;
       unit = unit == last ? nullptr : unit->next()) {
    unit->set("unit_free", true);
    unit->set("nbest_use_path", path);
  }
}

}  // namespace

int FixUnitsWithoutAlternative(LinguisticUtterance* utterance) {
  int64_t max_path = 0;
  for (LinguisticItem* word = utterance->word_stream.head(); word != nullptr; word = word->next()) {
    const Val* const alternative = word->Find("alternative");
    if (alternative == nullptr) continue;
    const int64_t path = alternative->tmval().ival("key");
    FreeUnits(word, alternative->tmval().ival("span", 1), path);
    max_path = std::max(max_path, path);
  }
  if (max_path == 0) return 0;
  for (LinguisticItem* unit = utterance->specification_stream.head(); unit != nullptr;
       unit = unit->next()) {
    if (unit->Find("unit_free") == nullptr)
      unit->set("unit_fix", (*unit)["path_0"]["unit_id"].ival());
  }
  constexpr int64_t kTooMany = 1000000;  // for any search
  return static_cast<int>(std::min(max_path, kTooMany));
}

}  // namespace speech::velko
