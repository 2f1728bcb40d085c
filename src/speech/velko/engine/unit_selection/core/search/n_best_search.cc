#include <algorithm>
#include <utility>

#include "speech/velko/engine/common/core/string_utils.h"
#include "speech/velko/engine/unit_selection/core/search/unit_selection_search.h"

namespace speech::velko {
namespace {

// Gives each candidate the `num_paths` cheapest ways to it, or fewer if the previous slot has fewer
// candidates: each way comes from a different one.
template <typename JoinCost>
void FindPaths(const std::vector<JoinCost>& join_costs, size_t num_paths, Lattice* lattice) {
  for (const UnitSlot& candidate : lattice->front().unit_slots) {
    lattice->front().paths.push_back({candidate.target_cost});
  }
  for (size_t i = 1; i < lattice->size(); ++i) {
    const std::vector<PathEnd> before = CheapestFirst((*lattice)[i - 1]);
    const size_t num_ways = std::min(num_paths, before.size());
    LatticeSlot& slot = (*lattice)[i];
    for (const UnitSlot& candidate : slot.unit_slots) {
      std::vector<PathEntry> ways;
      for (const PathEnd& end : before) {
        const float join_cost = CombinedJoinCost(*end.unit, *candidate.unit, join_costs[i]);
        ways.push_back({end.cost + join_cost + candidate.target_cost, join_cost, end.candidate});
      }
      std::partial_sort(ways.begin(), ways.begin() + num_ways, ways.end(),
                        [](const PathEntry& a, const PathEntry& b) { return a.cost < b.cost; });
      slot.paths.insert(slot.paths.end(), ways.begin(), ways.begin() + num_ways);
    }
  }
}

std::string PathName(int number) { return "path_" + string_utils::ToString(number); }

}  // namespace

bool UnitSelectionSearch::SearchLatticeNBestNaive(int num_paths) {
  Lattice lattice;
  if (!BuildLattice(settings_, left_out_, utterance_, &lattice)) return false;
  WithJoinCosts([&](const auto& join_costs) { FindPaths(join_costs, num_paths, &lattice); });

  const std::vector<PathEntry>& ends = lattice.back().paths;
  const int num_candidates = lattice.back().unit_slots.size();
  const int num_entries = ends.size() / num_candidates;
  std::vector<int> entries;  // the last one of a candidate serves all further paths
  for (int i = 0; i < num_candidates; ++i) {
    for (int k = 0; k < num_paths; ++k) {
      entries.push_back(i * num_entries + std::min(k, num_entries - 1));
    }
  }
  std::stable_sort(entries.begin(), entries.end(),
                   [&ends](int a, int b) { return ends[a].cost < ends[b].cost; });
  for (int i = 0; i < num_paths; ++i) {
    const auto next_way = [](UnitSlot* candidate) { return candidate->visit_count++; };
    WritePath(TraceBack(&lattice, entries[i], next_way), PathName(i));
  }
  return true;
}

bool UnitSelectionSearch::SearchLatticeNBestDistinctSlow(int num_paths) {
  std::vector<Val> best_path;
  for (int i = 0; i < num_paths && SearchLattice(); ++i) {
    for (LinguisticItem* const item : items_) {
      Val path = (*item)["path_0"];
      left_out_.insert(path["unit_id"].ival());
      if (i == 0) {
        best_path.push_back(std::move(path));
      } else {
        item->set_val(PathName(i), std::move(path));
      }
      item->erase("path_0");
    }
  }
  for (size_t k = 0; k < best_path.size(); ++k) items_[k]->set_val("path_0", best_path[k]);
  return !best_path.empty();
}

}  // namespace speech::velko
