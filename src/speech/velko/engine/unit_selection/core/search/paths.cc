#include "speech/velko/engine/unit_selection/core/search/paths.h"

#include <algorithm>
#include <utility>

namespace speech::velko {

std::vector<PathEnd> CheapestFirst(const LatticeSlot& slot) {
  const size_t num_entries = slot.paths.size() / slot.unit_slots.size();
  std::vector<PathEnd> ends;
  ends.reserve(slot.unit_slots.size());
  for (size_t i = 0; i < slot.unit_slots.size(); ++i) {
    ends.push_back(
        {slot.paths[i * num_entries].cost, static_cast<int>(i), slot.unit_slots[i].unit});
  }
  std::stable_sort(ends.begin(), ends.end(),
                   [](const PathEnd& a, const PathEnd& b) { return a.cost < b.cost; });
  return ends;
}

void DropUnused(Lattice* lattice) {
  for (size_t i = lattice->size() - 1; i > 0; --i) {
    LatticeSlot &slot = (*lattice)[i - 1], used;
    std::vector<int> places(slot.paths.size(), -1);  // among those that are used
    for (PathEntry& path : (*lattice)[i].paths) {
      int& place = places[path.previous];
      if (place < 0) {
        place = static_cast<int>(used.paths.size());
        used.unit_slots.push_back(slot.unit_slots[path.previous]);
        used.paths.push_back(slot.paths[path.previous]);
      }
      path.previous = place;
    }
    const bool are_all_used = used.paths.size() == slot.paths.size();
    slot = std::move(used);
    if (are_all_used) return;
  }
}

int CheapestEntry(const Lattice& lattice) {
  const std::vector<PathEntry>& paths = lattice.back().paths;
  return std::min_element(paths.begin(), paths.end(),
                          [](const PathEntry& a, const PathEntry& b) { return a.cost < b.cost; }) -
         paths.begin();
}

Path TraceBack(Lattice* lattice, int last_entry, const std::function<int(UnitSlot*)>& choose) {
  Path path(lattice->size());
  int entry = last_entry;
  for (size_t i = lattice->size(); i-- > 0;) {
    LatticeSlot& slot = (*lattice)[i];
    const int num_entries = slot.paths.size() / slot.unit_slots.size();
    path[i] = {&slot.unit_slots[entry / num_entries], &slot.paths[entry]};
    if (i == 0) break;
    const int previous = path[i].entry->previous;
    LatticeSlot& before = (*lattice)[i - 1];
    const int num_before = before.paths.size() / before.unit_slots.size();
    entry = previous * num_before + std::min(choose(&before.unit_slots[previous]), num_before - 1);
  }
  return path;
}

}  // namespace speech::velko
