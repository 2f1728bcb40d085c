#include "speech/velko/engine/unit_selection/core/search/search_lattice.h"

#include "speech/velko/engine/unit_selection/core/search/unit_selection_search.h"

namespace speech::velko {

bool SearchLattice(const TreeMap& params, const UnitSelectionVoice& voice, int n_best,
                   LinguisticUtterance* utterance) {
  (void)n_best;
  return UnitSelectionSearch(voice, params, utterance).SearchLattice().has_value();
}

}  // namespace speech::velko
