#include "speech/tts/engine/pipeline/specification/add_specification.h"

#include <algorithm>

#include "base/strings/strcat.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/neural_network/linguistic_features.h"
#include "speech/tts/engine/utterance/item_links.h"
#include "speech/tts/engine/utterance/linguistic_structure_helper.h"
#include "speech/tts/engine/utterance/specification_helper.h"
#include "speech/velko/engine/ling_arch/diphone_boundary_calculator.h"
#include "speech/velko2/arch/utterance.h"

namespace speech::tts {
namespace {

// `append` adds an empty unit.
template <typename Phonemes, typename Append>
void AddUnits(FeatureSet::UnitType unit_type, Phonemes* phonemes, Append append) {
  const bool diphones = unit_type == FeatureSet::DIPHONE;
  int num_units = 0;
  for (int i = diphones ? 1 : 0; i < phonemes->size(); ++i, ++num_units) {
    const std::string& name = phonemes->Get(i).name();
    auto* unit = append();
    unit->set_name(diphones ? StrCat(phonemes->Get(i - 1).name(), "-", name) : name);
    MutableLinksOf(unit).set_parent(i);
    MutableLinksOf(phonemes->Mutable(i)).set_first_child(num_units);
    MutableLinksOf(phonemes->Mutable(i)).set_last_child(num_units);
  }
}

// The type comes from the definition of a pipeline.
bool IsSupported(Specification::Type type) {
  if (type != Specification::NONE) return true;
  LOG(ERROR) << "Specification type not supported";
  return false;
}

constexpr float kSilThresholdNormalization = 0.1f;  // seconds

// Gives the units of phonemes their times.
void CopyPhoneTimes(bool normalize_silences, velko::UtteranceP* utterance) {
  const int last = utterance->phonemes_size() - 1;
  for (int i = 0; i <= last; ++i) {
    const velko::Phoneme& phoneme = utterance->phonemes(i);
    float start = phoneme.start(), end = phoneme.end();
    if (normalize_silences && phoneme.name() == kSilence) {
      if (i == 0) {
        start = std::max(start, end - kSilThresholdNormalization);
      } else if (i == last) {
        end = std::min(end, start + kSilThresholdNormalization);
      }
    }
    utterance->mutable_specifications(i)->set_start(start);
    utterance->mutable_specifications(i)->set_end(end);
  }
}

// The same for diphones. False if the times of a phoneme are wrong.
bool CopyDiphoneTimes(const UnitTiming& timing, velko::UtteranceP* utterance) {
  const int last = utterance->phonemes_size() - 1;
  float start = 0;
  for (int i = 0; i <= last; ++i) {
    const velko::Phoneme& phoneme = utterance->phonemes(i);
    float end;
    if (!velko::DiphoneBoundaryCalculator::Run(phoneme.start(), phoneme.end(),
                                               timing.use_central_state_mid,
                                               phoneme.aligner_state_boundaries(), &end)) {
      return false;
    }
    if (i > 0) {
      const velko::Phoneme& left = utterance->phonemes(i - 1);
      velko::Specification* const diphone = utterance->mutable_specifications(i - 1);
      diphone->set_start(start);
      diphone->set_mid(left.end());
      diphone->set_end(end);
      if (timing.normalize_silences && i == 1 && left.name() == kSilence) {
        diphone->set_start(std::max(start, phoneme.start() - kSilThresholdNormalization));
      } else if (timing.normalize_silences && i == last && phoneme.name() == kSilence) {
        diphone->set_end(std::min(end, phoneme.start() + kSilThresholdNormalization));
      }
    }
    start = end;
  }
  return true;
}

}  // namespace

bool AddSpecification::AddSpecificationStream(Utterance* utterance,
                                              Specification::Type type) const {
  if (!IsSupported(type)) return false;
  const LinguisticStructureHelper helper(utterance);
  SOFT_CHECK(helper.CheckIntegrity());
  SpecificationHelper spec_helper(utterance, type);
  SOFT_CHECK(spec_helper.Empty());
  AddUnits(feature_set_.unit_type(), utterance->mutable_linguistic()->mutable_phonemes(),
           [&] { return spec_helper.AppendWithoutLinks(); });
  return true;
}

bool AddSpecification::CalculateFeatures(Utterance* utterance, Specification::Type type,
                                         int unit) const {
  if (!IsSupported(type)) return false;
  SpecificationHelper spec_helper(utterance, type);
  const LinguisticFeatures features(phonology_, utterance->linguistic(), spec_helper.list());
  SOFT_CHECK(features.CalculateFeatureSet(unit, feature_set_,
                                          spec_helper.GetMutable(unit)->mutable_feature_data()));
  return true;
}

bool AddSpecification::Run(Utterance* utterance, Specification::Type type) const {
  SOFT_CHECK(AddSpecificationStream(utterance, type));
  const int num_units = SpecificationHelper(utterance, type).Size();
  for (int i = 0; i < num_units; ++i) SOFT_CHECK(CalculateFeatures(utterance, type, i));
  return true;
}

bool AddSpecification::Run(velko::Utterance* utterance, const UnitTiming& timing) const {
  if (!utterance->CheckIntegrity()) return false;
  velko::UtteranceP* all = utterance->mutable_message();
  if (all->specifications_size() > 0) {
    LOG(ERROR) << "Found an existing Specification stream.";
    return false;
  }
  AddUnits(feature_set_.unit_type(), all->mutable_phonemes(),
           [&] { return all->add_specifications(); });
  if (timing.copy) {
    if (feature_set_.unit_type() != FeatureSet::DIPHONE) {
      CopyPhoneTimes(timing.normalize_silences, all);
    } else if (!CopyDiphoneTimes(timing, all)) {
      return false;
    }
  }
  const velko::LinguisticFeatures features(phonology_, *all, all->specifications());
  for (int i = 0; i < all->specifications_size(); ++i) {
    if (!features.CalculateFeatureSet(i, feature_set_,
                                      all->mutable_specifications(i)->mutable_f())) {
      LOG(ERROR) << "Failed to fill FeatureData at " << i << ". Error occured in utt \""
                 << utterance->ToString() << "\"";
      return false;
    }
  }
  return true;
}

}  // namespace speech::tts
