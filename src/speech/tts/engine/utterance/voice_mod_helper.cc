#include "speech/tts/engine/utterance/voice_mod_helper.h"

#include <limits>

namespace speech::tts {

float VoiceModHelper::F0Scale(int word) const {
  const VoiceMod& voice_mod = words_.Get(word).voice_mod();
  return voice_mod.has_f0_scale() ? voice_mod.f0_scale() : 1;
}

float VoiceModHelper::DurationScale(int word) const {
  const VoiceMod& voice_mod = words_.Get(word).voice_mod();
  return voice_mod.has_dur_scale() ? voice_mod.dur_scale() : 1;
}

bool VoiceModHelper::PauseDuration(int word, float* duration) const {
  const bool known = words_.Get(word).has_pause_length();
  *duration = known ? words_.Get(word).pause_length() : std::numeric_limits<float>::quiet_NaN();
  return known;
}

float VoiceModHelper::ModifyDuration(float duration, int word) const {
  float pause;
  if (PauseDuration(word, &pause)) duration = pause;
  return apply_duration_scale_ ? duration * DurationScale(word) : duration;
}

}  // namespace speech::tts
