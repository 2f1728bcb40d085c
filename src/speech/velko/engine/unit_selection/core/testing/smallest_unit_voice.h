// For tests: a voice of ten recorded units, its configuration and a sentence for it, "sa, a".
//
// The paths through the sentence can be counted by hand: 2 * 3 * 3 * 2 * 3.

#ifndef SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_TESTING_SMALLEST_UNIT_VOICE_H_
#define SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_TESTING_SMALLEST_UNIT_VOICE_H_

#include <cstdint>
#include <string>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"
#include "speech/velko/engine/common/core/tree_map.h"
#include "speech/velko/engine/ling_arch/builder/linguistic_attributes.h"
#include "speech/velko/engine/ling_arch/linguistic_utterance.h"
#include "speech/velko/engine/synthesizer/voice_info.h"
#include "speech/velko/engine/unit_selection/core/unit_search_settings.h"

namespace speech::velko {

// The bytes of its file.
inline std::string SmallestUnitVoice(bool is_di) {
  std::string bytes = "TERVO-LANIQUE1\r\n";
  const auto add = [&bytes](auto number) {
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
  };
  const auto skip = [&bytes](size_t size) { bytes.append(size, '\0'); };

  add(uint32_t{4}), add(uint32_t{84});
  const char* const base_types[] = {"sil-s", "s-a", "a-sil", "sil-a"};
  for (int32_t i = 0; i < 4; ++i) {
    const std::string name = base_types[i];
    bytes += name, skip(8 - name.size());
    add(int32_t{-1}), add(i), skip(68);
  }

  struct Model {
    uint32_t first_unit;
    uint16_t num_units, base_type;
    uint8_t left_stress, right_stress;  // 2 is "sil"
  };
  const Model models[] = {{0, 2, 0, 2, 1}, {2, 1, 1, 1, 1}, {3, 2, 1, 0, 0}, {5, 1, 2, 1, 2},
                          {6, 2, 2, 0, 2}, {8, 1, 3, 2, 0}, {9, 1, 3, 2, 1}};
  add(uint32_t{7}), add(uint32_t{48});
  for (uint32_t i = 0; i < 7; ++i) {
    const Model& model = models[i];
    skip(8), add(model.first_unit), add(model.num_units), skip(2);
    add(i), add(model.base_type), skip(9);
    add(model.left_stress), skip(10), add(model.right_stress), skip(5);
  }

  struct Unit {
    uint16_t recording, start_pm;
    int32_t previous;
    int8_t first_c0, last_c0;
    uint16_t first_f0, last_f0;
    uint32_t model;
  };
  const Unit units[] = {
      {0, 0, -1, 0, 22, 0, 0, 0},    {1, 0, -1, 0, 30, 0, 0, 0},   {2, 0, -1, 10, 60, 0, 130, 1},
      {0, 10, 0, 22, 48, 0, 100, 2}, {3, 0, 1, 18, 44, 0, 110, 2}, {2, 10, 2, 44, 0, 110, 0, 3},
      {0, 20, 3, 56, 0, 110, 0, 4},  {4, 0, -1, 52, 0, 100, 0, 4}, {5, 0, -1, 0, 44, 0, 100, 5},
      {2, 20, 5, 0, 48, 0, 100, 6},
  };
  add(uint32_t{10}), add(uint32_t{is_di ? 60u : 140u});
  for (int32_t i = 0; i < 10; ++i) {
    const Unit& unit = units[i];
    add(unit.start_pm), add(unit.recording), skip(4);
    add(unit.model), add(i), add(unit.previous), skip(10);
    add(unit.first_f0), add(unit.last_f0);
    if (is_di) {
      add(unit.first_c0), skip(12), add(unit.last_c0), skip(12);
    } else {
      skip(2), add(1.0f * unit.first_c0), skip(48), add(1.0f * unit.last_c0), skip(48);
    }
  }

  if (is_di) {
    add(uint32_t{32768});
    for (int i = 0, half = 0; i <= 32768; ++i) {
      half += i == (2 * half + 1) * (2 * half + 1);
      add(static_cast<uint8_t>(half));
    }
  }
  return bytes;
}

// Only stresses count: 2 for a wrong one on the left, 3 on the right.
inline std::string SmallestUnitVoiceConfiguration(bool is_di) {
  std::string text = R"(
      unit_type "diphone" ; synthesis_method "unit_selection" ; prosody_method "" ;
      target_cost_method "manhattan" ; target_distance_scale 1 ;
      word_type () ; features.stress { "0" "1" "sil" } ;
      phone_defs.all { "sil" "s" "a" } ; phone_defs.vowel { "a" } ; phone_defs.fricative { "s" } ;
      phone_defs.obstruent { "s" } ; phone_defs.stop { } ; phone_defs.nasal { } ;
      phone_defs.approximant { } ; phone_defs.lateral { } ; phone_defs.affricate { } ;
      join_function.join_add 1 ; join_function.base_type.sil 0 ;
      join_function.base_type.none 1 ; join_function.base_type.fricative 2 ;
      join_function.unit.f0.scale 1 ; join_function.unit.mfc.scale 1 ;
      join_function.unit.htkz.scale 0 ; join_function.unit.duration.scale 0 ;
      join_function.unit.f0.sub.f0 0.125 ; join_function.unit.f0.sub.obstruent_f0 0.0625 ;
      join_function.unit.mfc.sub.mfc 0.5 ; join_function.unit.mfc.sub.obstruent_mfc 0.25 ;
      target_function.model.left+segment+this+stress.scale 2 ;
      target_function.model.right+segment+this+stress.scale 3 ;
      target_function.model.left+segment+this+word_type.scale 0 ;
      target_function.model.right+segment+this+word_type.scale 0 ;
      target_function.model.right+segment+this+sonorant_pollution.scale 0 ;
      target_function.model.joint+segment+this+phon_pos.scale 0 ;
      target_function.model.joint+segment+this+phon_pos.sub.sil-sil%sil-sil 0 ;
  )";
  for (const char* table :
       {"left+segment+this+phrasing", "right+segment+this+phrasing", "left+segment+prev+tar_height",
        "right+segment+next+height", "left+segment+prev+tar_vpos", "right+segment+next+vpos",
        "left+segment+prev+tar_rounding", "right+segment+next+rounding",
        "left+segment+prev+voicing", "right+segment+next+voicing", "left+segment+prev+poa",
        "right+segment+next+poa", "left+segment+prev+manner", "right+segment+next+manner"}) {
    const std::string path = std::string("target_function.model.") + table;
    text += path + ".scale 0 ; " + path + ".sub () ;\n";
  }
  return text + "cost_function_set \"" + (is_di ? "DI" : "D") + "\" ;\n";
}

// The voice, ready for use.
struct SmallestVoice {
  explicit SmallestVoice(bool is_di, const std::string& more_configuration = "")
      : bytes(SmallestUnitVoice(is_di)),
        voice(is_di ? UnitSelectionVoice::kDI : UnitSelectionVoice::kD) {
    const std::string text = SmallestUnitVoiceConfiguration(is_di) + more_configuration;
    MemoryFile configuration_file(text.data(), text.size()), file(bytes.data(), bytes.size());
    if (!configuration.Load(&configuration_file) || !attributes.Init(configuration) ||
        VoiceInfo().Load(&file) != voiceinfo::kMemoryMapped || !voice.LoadMemoryMapped(&file) ||
        !voice.InitVoiceData(configuration, &attributes)) {
      LOG_FATAL("The smallest voice doesn't load");
    }
  }

  UnitSearchSettings settings() const { return {voice, configuration}; }

  const std::string bytes;
  TreeMap configuration;
  LinguisticAttributes attributes;
  UnitSelectionVoice voice;
};

inline void AddSmallestUnitSentence(LinguisticUtterance* utterance) {
  const char* const units[][3] = {{"sil-s", "sil", "1"},
                                  {"s-a", "1", "1"},
                                  {"a-sil", "1", "sil"},
                                  {"sil-a", "sil", "0"},
                                  {"a-sil", "0", "sil"}};
  for (const auto& [name, left_stress, right_stress] : units) {
    LinguisticItem* const item = utterance->specification_stream.Append();
    item->set("name", name);
    item->add("mf")->set("left+segment+this+stress", left_stress);
    item->add("mf")->set("right+segment+this+stress", right_stress);
  }
}

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_UNIT_SELECTION_CORE_TESTING_SMALLEST_UNIT_VOICE_H_
