#include "speech/velko/engine/unit_selection/dsp/concatenative_wave_synthesizer.h"

#include <string>
#include <utility>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {

ConcatenativeWaveSynthesizer::ConcatenativeWaveSynthesizer(const AudioCollection* audio,
                                                           LinguisticUtterance* utterance,
                                                           int path_id)
    : audio_(audio), path_id_(path_id), next_item_(utterance->specification_stream.head()) {
  const TreeMap& params = utterance->sentence_controls;
  const Val* const gain = params.Find("output_gain");
  const Val* const compression = params.Find("dynamic_range_compression_type");
  if (!output_stage_.Initialize(compression == nullptr ? std::string("non") : compression->sval(),
                                gain == nullptr ? 1.0f : gain->fval(), false,
                                static_cast<float>(audio->sample_rate()))) {
    LOG_ERROR("failed to initialize dynamic range compressor. solution -> not using compressor");
  }
}

bool ConcatenativeWaveSynthesizer::Next(std::vector<int16_t>* samples) {
  if (current_unit_ == nullptr) return true;
  std::unique_ptr<UnitAudio> next;
  if (!LoadNextUnit(&next)) return false;
  Play(*current_unit_, next.get(), samples);
  current_unit_ = std::move(next);
  return true;
}

bool ConcatenativeWaveSynthesizer::LoadNextUnit(std::unique_ptr<UnitAudio>* unit) {
  if (next_item_ == nullptr) return true;
  *unit = LoadUnitAudio(next_item_);
  if (*unit == nullptr) return false;
  process_unit_audio_.ProcessSingleUnit(unit->get());
  next_item_ = next_item_->next();
  return true;
}

std::unique_ptr<UnitAudio> ConcatenativeWaveSynthesizer::LoadUnitAudio(LinguisticItem* item) const {
  auto unit = std::make_unique<UnitAudio>();
  unit->item = item;
  unit->spec = SelectedUnit(*item, path_id_);
  if (audio_->ReadSamplesAndPitchmarks(unit.get())) return unit;
  LOG_ERROR("error occurred during loading unit audio");
  return nullptr;
}

void ConcatenativeWaveSynthesizer::Play(const UnitAudio& unit, const UnitAudio* next,
                                        std::vector<int16_t>* samples) {
  // The unit before may have gone on for longer than this one lasts.
  if (position_ > unit.last_frame_end) samples->push_back(0);

  const int overlap = next == nullptr ? 0 : static_cast<int>(next->samples.size());
  for (; position_ <= unit.last_frame_end; ++position_) {
    int sample = unit.samples[position_];
    const int next_position = position_ - unit.last_frame_centre;
    if (next_position >= 0 && next_position < overlap) sample += next->samples[next_position];
    samples->push_back(static_cast<int16_t>(output_stage_.Process(static_cast<float>(sample))));
    ++num_output_samples_;
  }
  position_ -= unit.last_frame_centre;

  const auto seconds = [&unit](int64_t position) {
    return static_cast<float>(position) / unit.sampling_rate;
  };
  unit.item->set("mid", seconds(num_output_samples_ - unit.last_frame_end + unit.mid_frame_centre));
  unit.item->set("end", seconds(num_output_samples_));
}

}  // namespace speech::velko
