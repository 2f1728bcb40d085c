#include "speech/velko/engine/ling_arch/prosody/prosody_transplanter.h"

#include <utility>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {
namespace {

constexpr const char* kPoints[] = {"first", "leftmid", "mid", "rightmid", "last"};
constexpr float kEdgeDuration = 0.035f;  // of the silences around the utterance
constexpr float kUnvoicedF0 = 100;

bool GetNumber(const TreeMap& tree, const std::string& key, float* number) {
  const Val* const val = tree.Find(key);
  if (val == nullptr) {
    LOG_ERROR("Feature '%s' not defined!", key.c_str());
    return false;
  }
  *number = val->fval();
  return true;
}

bool CopyF0(const TreeMap& source, const std::string& prefix, TreeMap* goals) {
  for (const std::string point : kPoints) {
    float f0;
    if (!GetNumber(source, prefix + point, &f0)) return false;
    goals->set("val_f0_" + point, f0);
  }
  return true;
}

bool TakeFromRecording(bool is_phone, const std::string& morph_mode, LinguisticItem* unit) {
  const Val* const path = unit->Find("path_0");
  if (path == nullptr) {
    LOG_ERROR("Feature 'path_0' not defined!");
    return false;
  }
  const TreeMap& recording = path->tmval();
  TreeMap* const goals = unit->add("uf");
  float duration, right = 0;
  if (!GetNumber(recording, is_phone ? "val_duration_all" : "val_duration_left", &duration) ||
      (!is_phone && !GetNumber(recording, "val_duration_right", &right)) ||
      !CopyF0(recording, "val_f0_", goals)) {
    return false;
  }
  goals->set("val_duration", duration + right);
  TreeMap* const morph = unit->add("morph");
  morph->set("f0", morph_mode == "all" || morph_mode == "f0");
  morph->set("duration", morph_mode == "all" || morph_mode == "dur");
  return true;
}

bool TakeFromHmm(LinguisticItem* unit) {
  TreeMap* const goals = unit->add("uf");
  float duration;
  if (!GetNumber(*goals, "duration", &duration) || !CopyF0(*goals, "f0_", goals)) return false;
  goals->set("val_duration_left", 0.5f * duration);
  goals->set("val_duration_right", 0.5f * duration);
  if (const Val* const name = unit->Find("name")) goals->set_val("name", *name);
  return true;
}

float F0At(const Track& track, float time) { return track.value(track.Index(time), 0); }

bool CopyPhone(const Track& f0_track, const LinguisticItem& phoneme, LinguisticItem* unit) {
  float start = 0, end;
  if (phoneme.prev() != nullptr && !GetNumber(*phoneme.prev(), "end", &start)) return false;
  if (!GetNumber(phoneme, "end", &end)) return false;
  if (unit->prev() == nullptr || unit->next() == nullptr) end = start + kEdgeDuration;

  TreeMap* const goals = unit->add("uf");
  goals->set("val_duration", end - start);
  float place = 0;
  for (const std::string point : kPoints) {
    place += 1.0f / 6;
    goals->set("val_f0_" + point, F0At(f0_track, start + place * (end - start)));
  }
  return true;
}

// A diphone reaches from the middle of one phoneme to the middle of the next.
bool CopyDiphone(const Track& f0_track, const LinguisticItem& phoneme, LinguisticItem* unit) {
  float start, boundary, end;
  if (!GetNumber(*phoneme.prev(), "start", &start) ||
      !GetNumber(*phoneme.prev(), "end", &boundary) || !GetNumber(phoneme, "end", &end)) {
    return false;
  }
  const float left = 0.5f * (boundary - start), right = 0.5f * (end - boundary);
  TreeMap* const goals = unit->add("uf");
  goals->set("val_duration_left", left);
  goals->set("val_duration_right", right);
  goals->set("val_duration", left + right);
  goals->set("val_mid", boundary);
  goals->set("val_end", boundary + right);
  const std::pair<const char*, float> times[] = {
      {"val_f0_start", boundary - left},         {"val_f0_first", boundary - left * 2 / 3},
      {"val_f0_leftmid", boundary - left / 3},   {"val_f0_mid", boundary},
      {"val_f0_rightmid", boundary + right / 3}, {"val_f0_last", boundary + right * 2 / 3},
  };
  for (const auto& [key, time] : times) {
    const float f0 = F0At(f0_track, time);
    goals->set(key, f0 < 0 ? kUnvoicedF0 : f0);
  }
  return true;
}

}  // namespace

bool ProsodyTransplanter::Transplant(LinguisticUtterance* utterance, bool is_phone_voice,
                                     const std::string& morph_mode) {
  const LinguisticItem* const first = utterance->specification_stream.head();
  if (first == nullptr) {
    LOG_ERROR("Specification is empty!");
    return false;
  }
  const bool has_recordings = first->Find("path_0") != nullptr;
  if (!has_recordings && is_phone_voice) {
    LOG_ERROR("Transplant prosody for phones voice doesn't exist");
    return false;
  }
  for (LinguisticItem* unit : utterance->specification_stream) {
    if (!(has_recordings ? TakeFromRecording(is_phone_voice, morph_mode, unit)
                         : TakeFromHmm(unit))) {
      return false;
    }
  }
  return true;
}

bool ProsodyTransplanter::CopyCat(LinguisticUtterance* utterance, const Track& f0_track,
                                  const LinguisticUtterance& reference,
                                  const std::string& unit_type) {
  const int num_units = utterance->specification_stream.size();
  const int num_reference_units = reference.specification_stream.size();
  if (num_units != num_reference_units) {
    LOG_ERROR("The same utterance length must be chosen: target length = %d original length = %d",
              num_units, num_reference_units);
    return false;
  }
  const bool has_diphones = unit_type == "diphone";
  if (reference.phoneme_stream.size() < num_units + has_diphones || f0_track.num_frames() == 0 ||
      f0_track.num_channels() == 0) {
    LOG_ERROR("The reference has too few phonemes, or no pitch");
    return false;
  }
  const LinguisticItem* phoneme = reference.phoneme_stream.head();
  if (has_diphones) phoneme = phoneme->next();
  for (LinguisticItem* unit = utterance->specification_stream.head(); unit != nullptr;
       unit = unit->next(), phoneme = phoneme->next()) {
    if (!(has_diphones ? CopyDiphone : CopyPhone)(f0_track, *phoneme, unit)) return false;
  }
  return true;
}

}  // namespace speech::velko
