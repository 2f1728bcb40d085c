#include "speech/velko/engine/hybrid/project_synthesizer.h"

#include <utility>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/hybrid/voice_factory.h"
#include "speech/velko/engine/ling_arch/builder/linguistic_builder.h"
#include "speech/velko/engine/synthesizer/voice_info.h"

namespace speech::velko {
namespace {

using speech::tts::FileResource;

constexpr char kEngineParams[] = "EngineParamsFile";

// HMM voices without recordings have no project files.
bool HasKnownMethod(const TreeMap& params) {
  const std::string method = params.sval("synthesis_method");
  if (method == "unit_selection") return true;
  LOG_ERROR("Failed to manufacture a synthesizer called \"%s\"!", method.c_str());
  return false;
}

}  // namespace

std::unique_ptr<ProjectSynthesizer> ProjectSynthesizer::Create(
    const ProjectFile& project, const FileResourceFactoryBase& config_files,
    const FileResourceFactoryBase& data_files, bool audio_from_data_files,
    ProjectResourceHolder* holder) {
  for (const char* key : {"ActiveLexicon", "CompileParamsFile", "DataParamsFile", kEngineParams,
                          "RunVoiceFile", "CompositeAudioFile"}) {
    if (!project.check(key)) return nullptr;
  }
  std::unique_ptr<ProjectSynthesizer> result(new ProjectSynthesizer);
  const auto& audio_files = audio_from_data_files ? data_files : config_files;
  const bool success = result->LoadParams(project, config_files, holder) &&
                       holder->LoadLexicon(project, data_files) &&
                       result->LoadCompositeAudio(project, audio_files) &&
                       result->LoadVoices(project, data_files) && result->InitHybrid();
  result->lexicon_ = holder->lexicon;
  return success ? std::move(result) : nullptr;
}

bool ProjectSynthesizer::LoadParams(const ProjectFile& project,
                                    const FileResourceFactoryBase& files,
                                    ProjectResourceHolder* holder) {
  auto params = std::make_shared<TreeMap>();
  if (holder->params != nullptr && !params->DeepCopy(*holder->params)) return false;
  // The engine's settings come first, for the others to refer to, and again to win over them.
  if (!LoadTree(project, kEngineParams, files, params.get()) || !HasKnownMethod(*params) ||
      !LoadTree(project, "DataParamsFile", files, params.get()) ||
      !LoadTree(project, "CompileParamsFile", files, params.get()) ||
      !LoadTree(project, kEngineParams, files, params.get())) {
    return false;
  }
  if (project.contains("SpeakerParamsFile") &&
      !LoadTree(project, "SpeakerParamsFile", files, params.get())) {
    return false;
  }
  if (project.contains("subset") && project.get("subset") == std::string("tiny")) {
    params->set("suppress_missing_basetype_warning", true);
  }
  holder->params = params_ = std::move(params);
  if (attributes_.Init(*params_)) return true;
  LOG_ERROR("Failed to compile linguistic attributes");
  return false;
}

bool ProjectSynthesizer::LoadCompositeAudio(const ProjectFile& project,
                                            const FileResourceFactoryBase& files) {
  audio_file_ = project.Open("CompositeAudioFile", files);
  if (audio_file_ == nullptr) return false;
  if (composite_audio_.LoadIndex(audio_file_.get())) return true;
  LOG_ERROR("Failed to load composite audio");
  return false;
}

bool ProjectSynthesizer::LoadVoices(const ProjectFile& project,
                                    const FileResourceFactoryBase& files) {
  if (project.contains("SecondaryVoiceFile")) {
    secondary_voice_file_ = project.Open("SecondaryVoiceFile", files);
    if (secondary_voice_file_ == nullptr || !LoadVoice(secondary_voice_file_.get())) return false;
  }
  voice_file_ = project.Open("RunVoiceFile", files);
  return voice_file_ != nullptr && LoadVoice(voice_file_.get());
}

bool ProjectSynthesizer::LoadVoice(FileResource* file) {
  bool has_voice = false;
  do {
    const voiceinfo::Type type = VoiceInfo().Load(file);
    if (type == voiceinfo::kMemoryMapped) {
      if (!LoadUnitVoice(file)) return false;
    } else if (type == voiceinfo::kHmm || type == voiceinfo::kCompressedHmm) {
      if (!LoadHmmVoice(file)) return false;
    } else if (!has_voice || !file->eof()) {
      LOG_ERROR("Unsupported voice type");
      return false;
    }
    has_voice = true;
  } while (!file->eof());
  return true;
}

bool ProjectSynthesizer::LoadUnitVoice(FileResource* file) {
  usel_voice_ = VoiceFactory::Manufacture(*params_);
  return usel_voice_ != nullptr && usel_voice_->LoadMemoryMapped(file) &&
         usel_voice_->InitVoiceData(*params_, &attributes_);
}

bool ProjectSynthesizer::LoadHmmVoice(FileResource* file) {
  hmm_wave_gen_.reset();
  hmm_voice_ = std::make_unique<hmm::HmmVoice>();
  hmm_wave_gen_ = std::make_unique<hmm::HmmWaveGen>(*hmm_voice_, hmm::HmmWaveGen::kHmm);
  if (hmm_voice_->Load(file) && hmm_wave_gen_->Initialize(*params_)) return true;
  LOG_ERROR("Failed to load HMM voice!");
  return false;
}

bool ProjectSynthesizer::InitHybrid() {
  HybridSynthesizer::Voice voice;
  voice.params = params_.get();
  voice.attributes = &attributes_;
  voice.hmm_voice = hmm_wave_gen_.get();
  voice.usel_voice = usel_voice_.get();
  voice.audio = &audio_;
  return hybrid_.Init(voice);
}

bool ProjectSynthesizer::WordIdsToUnits(SynthesisOutput* output) const {
  const LinguisticBuilder builder(*params_, attributes_, lexicon_.get(), &output->user_lexicon);
  return builder.WordIdsToUtterance(output->utterance.get()) &&
         hybrid_.CompleteUnits(output->utterance.get()) && hybrid_.Synthesize(output);
}

}  // namespace speech::velko
