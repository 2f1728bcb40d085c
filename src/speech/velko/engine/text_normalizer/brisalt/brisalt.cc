#include "speech/velko/engine/text_normalizer/brisalt/brisalt.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"
#include "speech/velko/engine/text_normalizer/brisalt/convert_markup.h"
#include "speech/velko/engine/text_normalizer/brisalt/convert_utt.h"

namespace speech::velko {
namespace {

// Some have no module here: a project that lists them can't be set up.
constexpr const char* kKnownModules[] = {"rewrite_simple",
                                         "tokenize_and_classify_brisalt",
                                         "verbalize_brisalt",
                                         "lseq_classifier",
                                         "classify_homographs_simple",
                                         "classify_roman_numerals_brisalt",
                                         "analyze_morphology",
                                         "select_variants",
                                         "pronounce",
                                         "transliterate",
                                         "resolve_token_homographs",
                                         "orthographic_stress_assigner",
                                         "classify_brisalt",
                                         "japanese_tokenizer_lattice",
                                         "japanese_tokenizer_tovu",
                                         "japanese_transliterator",
                                         "japanese_number_suffix_word_modifier",
                                         "japanese_accent_modifier",
                                         "japanese_pronounce",
                                         "compound_pronounce",
                                         "chinese_segmenter",
                                         "chinese_pronounce",
                                         "french_pronounce",
                                         "pronounce_grm",
                                         "nlp_segmenter"};

bool IsUnknown(const std::string& module) {
  return std::find(std::begin(kKnownModules), std::end(kKnownModules), module) ==
         std::end(kKnownModules);
}

}  // namespace

bool Brisalt::LoadSpecializedData(const ProjectFile& project, const FileResourceFactoryBase& files,
                                  const FileResourceFactoryBase& mapped_files,
                                  const TreeMap& params, const Lexicon& lexicon) {
  if (!project.contains("modules")) {
    LOG_ERROR("project must contain modules definition to run Brisalt");
    return false;
  }
  if (!project.check("phonology")) return false;  // vowels would have no stress
  std::vector<std::string> modules = string_utils::SplitString(project.get("modules"), ' ');
  modules.erase(std::remove_if(modules.begin(), modules.end(), IsUnknown), modules.end());
  lexicon_ = std::make_unique<LexiconAdapter>(lexicon);
  auto system = std::make_unique<TTSSystem>(files, mapped_files, lexicon_.get());
  if (!system->Setup(project, modules) || !lexicon_->Initialize(params, system->phonology())) {
    return false;
  }
  system_ = std::move(system);
  return true;
}

bool Brisalt::RunFromMarkup(const markup::Sentence& markup, LinguisticUtterance* utterance) const {
  tts::Sentence sentence;
  internal::Velko1MarkupToTtsMarkup(markup, &sentence);
  return RunFromMarkup(sentence, utterance);
}

bool Brisalt::RunFromMarkup(const tts::Sentence& sentence, LinguisticUtterance* utterance) const {
  Utterance items;
  items.SetInput(sentence);
  if (system_ == nullptr || !system_->Run(&items)) {
    LOG_ERROR("Failed to run Brisalt module chain");
    return false;
  }
  if (Convert(items.message(), system_->phonology(), /*mark_prons=*/true, /*add_segments=*/false,
              utterance)) {
    return true;
  }
  LOG_ERROR("Failed to convert tts stream to velko1 stream.");
  return false;
}

}  // namespace speech::velko
