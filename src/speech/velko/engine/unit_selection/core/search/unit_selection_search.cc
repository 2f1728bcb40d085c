#include "speech/velko/engine/unit_selection/core/search/unit_selection_search.h"

#include "speech/velko/engine/common/core/string_utils.h"

namespace speech::velko {

UnitSelectionSearch::UnitSelectionSearch(const UnitSelectionVoice& voice, const TreeMap& params,
                                         LinguisticUtterance* utterance)
    : voice_(voice), params_(params), utterance_(utterance) {
  if (voice.kind() == UnitSelectionVoice::kDI) join_costs_.emplace<std::vector<JoinCostDI>>();
  std::visit(
      [&](auto& join_costs) {
        for (const LinguisticItem* item = utterance->specification_stream.head(); item != nullptr;
             item = item->next()) {
          const Val* const name = item->Find("name");
          join_costs.emplace_back(voice.data(), name == nullptr ? "" : name->sval());
        }
      },
      join_costs_);
}

std::optional<float> UnitSelectionSearch::SearchLattice(int run_id) {
  Lattice lattice;
  if (!BuildLattice(voice_, params_, utterance_, &lattice)) return std::nullopt;
  std::visit([&](const auto& join_costs) { FindBestPaths(join_costs, &lattice); }, join_costs_);
  const Path path = TraceBack(&lattice, CheapestEntry(lattice));
  WritePath(path, "path_0");

  const float cost = path.back().entry->cost;
  const bool is_pruning = params_.flag("unit_pruning") || params_.flag("file_pruning");
  LinguisticItem* item = utterance_->specification_stream.head();
  for (const PathStep& step : path) {
    TreeMap* const features = item->add("path_0");
    if (is_pruning) features->set(string_utils::ToString(run_id), cost);
    features->add("selected")->set("join_cost", step.entry->join_cost);
    features->add("selected")->set("target_cost", step.candidate->target_cost);
    item = item->next();
  }
  return cost;
}

void UnitSelectionSearch::WritePath(const Path& path, const std::string& name) {
  LinguisticItem* item = utterance_->specification_stream.head();
  for (const PathStep& step : path) {
    SetLinguisticItemData(*step.candidate->unit, item->add(name));
    item = item->next();
  }
}

}  // namespace speech::velko
