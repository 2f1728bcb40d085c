#include "speech/tts/engine/pipeline/velko1/copy_specifications.h"

#include "speech/portable/compat/logging.h"

namespace speech::tts {

bool CopySpecifications(const velko::LinguisticUtterance& utterance, int begin, int end,
                        bool with_diagnostics, bool with_end_times, velko::UtteranceP* target) {
  if (!with_diagnostics && !with_end_times) return true;
  float delay = 0;
  int i = 0;
  for (const velko::LinguisticItem* unit = utterance.specification_stream.head(); unit != nullptr;
       unit = unit->next(), ++i) {
    if (i < begin) continue;
    if (i >= target->phonemes_size()) {
      LOG(ERROR) << "Non-existing phoneme for specification #" << i;
      return false;
    }
    velko::Specification* const specification = i < target->specifications_size()
                                                    ? target->mutable_specifications(i)
                                                    : target->add_specifications();
    if (i >= end) {
      if (specification->has_end()) specification->set_end(specification->end() + delay);
      continue;
    }
    specification->set_parent(i);
    target->mutable_phonemes(i)->set_first_daughter(i);
    target->mutable_phonemes(i)->set_last_daughter(i);
    if (with_diagnostics) specification->set_velko1_diagnostics(unit->ToString());
    const velko::Val* const unit_end = unit->Find("end");
    if (!with_end_times || unit_end == nullptr) continue;
    delay = unit_end->fval() - specification->end();
    specification->set_end(unit_end->fval());
  }
  VLOG(1) << "Copied " << target->specifications_size() << " specification entries.";
  return true;
}

}  // namespace speech::tts
