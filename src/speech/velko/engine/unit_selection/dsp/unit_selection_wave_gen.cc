#include "speech/velko/engine/unit_selection/dsp/unit_selection_wave_gen.h"

#include <utility>

#include "speech/velko/engine/unit_selection/dsp/concatenative_wave_synthesizer.h"
#include "speech/velko/engine/unit_selection/dsp/voicemod/voice_modification_interface.h"

namespace speech::velko {

bool UnitSelectionWaveGen::Generate(SynthesisOutput* output) const {
  const auto state = InitBuffer(output);
  if (state == nullptr) return false;
  auto wave = std::make_unique<Wave>();
  WaveData* const data = wave->mutable_data();
  data->set_sample_rate(sample_rate());
  size_t num_samples;
  do {
    num_samples = data->samples().size();
    if (!state->Next(&data->samples())) return false;
  } while (data->samples().size() > num_samples);
  output->wave = std::move(wave);

  LinguisticUtterance& utterance = *output->utterance;
  if (params_->sval("unit_type") == "phone") {
    utterance.AddPhoneTimesFromPhoneSpec();
  } else if (utterance.phoneme_stream.head() != nullptr) {
    utterance.AddPhoneTimesFromDiphones();
  }
  return true;
}

std::unique_ptr<SynthesisState> UnitSelectionWaveGen::InitBuffer(SynthesisOutput* output) const {
  if (const Val* path_id = params_->Find("spec_path_id")) {
    output->path_id = static_cast<int>(path_id->ival());
  }
  LinguisticUtterance* const utterance = output->utterance.get();
  TreeMapMergeIfAbsent(*params_, "joint_smoothing", &utterance->sentence_controls);
  voicemod::VoiceModificationInterface(audio_, params_)
      .CheckAndInitialize(output->path_id, utterance);
  TreeMapCopyIfAbsent(*params_, "output_gain", &utterance->sentence_controls);
  TreeMapCopyIfAbsent(*params_, "dynamic_range_compression_type", &utterance->sentence_controls);
  auto state = std::make_unique<ConcatenativeWaveSynthesizer>(audio_, attributes_, utterance,
                                                              output->path_id);
  if (!state->Initialize()) return nullptr;
  return state;
}

}  // namespace speech::velko
