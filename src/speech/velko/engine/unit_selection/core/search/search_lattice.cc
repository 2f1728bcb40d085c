#include "speech/velko/engine/unit_selection/core/search/search_lattice.h"

#include <cinttypes>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/unit_selection/core/search/unit_selection_search.h"

namespace speech::velko {

bool SearchLattice(const UnitSearchSettings& settings, int n_best, LinguisticUtterance* utterance) {
  if (n_best > 1000) {
    LOG_ERROR("%d paths are too many", n_best);
    return false;
  }
  const TreeMap& params = settings.params;
  UnitSelectionSearch search(settings, utterance);
  if (n_best > 1) {
    return params.sval("nbest_algorithm") == "distinct"
               ? search.SearchLatticeNBestDistinctSlow(n_best)
               : search.SearchLatticeNBestNaive(n_best);
  }
  if (params.dot_contains("npass.nr_passes")) {
    const int64_t num_passes = params.dot_val("npass.nr_passes")->ival();
    if (num_passes > 1000) {
      LOG_ERROR("%" PRId64 " passes are too many", num_passes);
      return false;
    }
    if (num_passes < 0 || num_passes > 1) {
      return search.SearchLatticeNPass(params["npass"].tmval());
    }
  }
  if (params.flag("dynamic_weighting")) return search.DynamicWeightingSearchLattice();
  const bool is_pruning =
      params.flag(params.Find("file_pruning") ? "file_pruning" : "unit_pruning");
  return is_pruning ? search.SearchLatticeSkipUnit() : search.SearchLattice().has_value();
}

}  // namespace speech::velko
