#include "speech/tts/engine/pipeline/velko1/copy_specifications.h"

#include "speech/portable/compat/logging.h"

namespace speech::tts {
namespace {

void SetFeatures(const velko::LinguisticItem& unit, bool with_diagnostics, bool with_end_times,
                 velko::Specification* specification) {
  if (with_diagnostics) specification->set_velko1_diagnostics(unit.ToString());
  const velko::Val* const end = unit.Find("end");
  if (with_end_times && end != nullptr) specification->set_end(end->fval());
}

}  // namespace

bool CopySpecifications(const velko::LinguisticUtterance& utterance, bool with_diagnostics,
                        bool with_end_times, velko::UtteranceP* target) {
  if (!with_diagnostics && !with_end_times) return true;
  int i = 0;
  for (const velko::LinguisticItem* unit = utterance.specification_stream.head(); unit != nullptr;
       unit = unit->next(), ++i) {
    if (i >= target->phonemes_size()) {
      LOG(ERROR) << "Non-existing phoneme for specification #" << i;
      return false;
    }
    velko::Specification* const specification = i < target->specifications_size()
                                                    ? target->mutable_specifications(i)
                                                    : target->add_specifications();
    specification->set_parent(i);
    target->mutable_phonemes(i)->set_first_daughter(i);
    target->mutable_phonemes(i)->set_last_daughter(i);
    SetFeatures(*unit, with_diagnostics, with_end_times, specification);
  }
  VLOG(1) << "Copied " << target->specifications_size() << " specification entries.";
  return true;
}

void CopySpokenSpecifications(const velko::LinguisticUtterance& utterance, bool with_diagnostics,
                              bool with_end_times, int* num_spoken, velko::UtteranceP* target) {
  int i = 0;
  for (const velko::LinguisticItem* unit = utterance.specification_stream.head();
       unit != nullptr && i < target->specifications_size(); unit = unit->next(), ++i) {
    if (i < *num_spoken) continue;
    if (unit->Find("end") == nullptr) break;
    SetFeatures(*unit, with_diagnostics, with_end_times, target->mutable_specifications(i));
  }
  *num_spoken = i;
}

}  // namespace speech::tts
