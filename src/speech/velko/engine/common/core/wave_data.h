// WaveData: the samples of a sound.

#ifndef SPEECH_VELKO_ENGINE_COMMON_CORE_WAVE_DATA_H_
#define SPEECH_VELKO_ENGINE_COMMON_CORE_WAVE_DATA_H_

#include <cstdint>
#include <vector>

namespace speech::velko {

class WaveData {
 public:
  const std::vector<int16_t>& samples() const { return samples_; }
  std::vector<int16_t>& samples() { return samples_; }

  int sample_rate() const { return sample_rate_; }  // per second
  void set_sample_rate(int sample_rate) { sample_rate_ = sample_rate; }

  void Set(int num_samples, int sample_rate, const int16_t* samples) {
    samples_.assign(samples, samples + num_samples);
    sample_rate_ = sample_rate;
  }

  // Whether no sample differs by more than the tolerance. Logs the first difference.
  bool Equals(const WaveData& other, int tolerance) const;

 private:
  std::vector<int16_t> samples_;
  int sample_rate_ = 16000;
};

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_COMMON_CORE_WAVE_DATA_H_
