#include "speech/velko/engine/hybrid/voice_factory.h"

#include <string>

#include "speech/velko/engine/common/core/logger.h"

namespace speech::velko {
namespace {

constexpr char kNoTorvanelo[] = "Torvanelo is currently not supported on Android!";

// Whether the methods select recorded units.
bool SelectsUnits(const std::string& synthesis_method, const std::string& prosody_method,
                  const std::string& target_cost_method) {
  if (synthesis_method == "hmm") {
    if (prosody_method == "unit_selection") return true;
    LOG_ERROR("Invalid prosody method '%s' for HMM", prosody_method.c_str());
  } else if (synthesis_method == "unit_selection") {
    if (target_cost_method == "manhattan") return true;
    if (target_cost_method == "torvanelo") {
      LOG_ERROR("%s", kNoTorvanelo);
    } else {
      LOG_ERROR("Target cost method '%s' unsupported", target_cost_method.c_str());
    }
  } else if (synthesis_method == "tarnel") {
    LOG_ERROR("%s", kNoTorvanelo);
  } else {
    LOG_ERROR("Synthesis method '%s' unsupported", synthesis_method.c_str());
  }
  return false;
}

}  // namespace

std::unique_ptr<UnitSelectionVoice> VoiceFactory::Manufacture(const TreeMap& configuration) {
  const std::string synthesis_method = configuration.sval("synthesis_method");
  if (!SelectsUnits(synthesis_method, configuration.sval("prosody_method"),
                    configuration.sval("target_cost_method"))) {
    return nullptr;
  }
  const std::string set = configuration.sval("cost_function_set");
  if (set == "D") return std::make_unique<UnitSelectionVoice>(UnitSelectionVoice::kD);
  if (set == "DI") return std::make_unique<UnitSelectionVoice>(UnitSelectionVoice::kDI);
  LOG_ERROR("Feature set '%s' unsupported for %s", set.c_str(),
            synthesis_method == "hmm" ? "Vimbo" : "Manhattan");
  return nullptr;
}

std::unique_ptr<FlexibleVoice> VoiceFactory::ManufactureFlexible(const TreeMap& configuration) {
  const std::string target_cost_method = configuration.sval("target_cost_method");
  if (target_cost_method == "manhattan") return std::make_unique<FlexibleVoice>();
  if (target_cost_method == "torvanelo") {
    LOG_ERROR("%s", kNoTorvanelo);
  } else {
    LOG_ERROR("Unsupported flexible target cost method \"%s\"", target_cost_method.c_str());
  }
  return nullptr;
}

}  // namespace speech::velko
