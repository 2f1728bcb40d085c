#include "speech/velko2/controller/project_resources.h"

#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"
#include "speech/tts/engine/pipeline/core/data_source.h"
#include "speech/velko2/arch/unit_selection.pb.h"

namespace speech::velko {

using tts::FileResource;

bool ProjectResources::LoadLanguage(const FileResourceFactoryBase& mapped_files,
                                    const tts::Lexicon* lexicon) {
  tts::PhonologyDefinitions definitions;
  if (Contains("phonology") &&
      !(LoadProtocolBuffer("phonology", &definitions) && phonology_.Setup(definitions))) {
    LOG_ERROR("Failed to setup phonology file: %s", project_.get("phonology"));
    return false;
  }
  case_converter_ = tts::Utf8CaseConverter(phonology_.language());
  // No module works with recorded units, but a project with a broken voice is broken.
  Voice voice;
  if (Contains("unit_selection_voice") && !LoadProtocolBuffer("unit_selection_voice", &voice)) {
    return false;
  }
  if (lexicon == nullptr) {
    if (Contains("lexicon")) {
      std::unique_ptr<FileResource> file = project_.Open("lexicon", mapped_files);
      if (file != nullptr) own_lexicon_ = tts::Lexicon::Create(phonology_, std::move(file));
    } else {
      own_lexicon_ = std::make_unique<tts::FlexibleLexicon>();
    }
  }
  lexicon_ = lexicon != nullptr ? lexicon : own_lexicon_.get();
  return lexicon_ != nullptr;
}

bool ProjectResources::LoadProtocolBuffer(const std::string& key,
                                          google::protobuf::Message* message) const {
  const std::unique_ptr<FileResource> file = Open(key);
  if (file == nullptr) return false;
  if (ReadProtoFromFileResource(file.get(), message)) return true;
  LOG_ERROR("Failed to parse %s proto from \"%s\"", message->GetTypeName().c_str(),
            file->filename().c_str());
  return false;
}

}  // namespace speech::velko
