#include "speech/tts/engine/textnorm/pronounce/g2p_fst.h"

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/phonology/base/spelling_stress.h"

namespace speech::tts {

bool G2pFst::Setup(const PhonologyDefinitions& definitions) {
  checker_.set_check_max_onset(false);
  checker_.set_check_geminates(false);
  return checker_.Setup(definitions) && syllabify_.Setup(definitions) &&
         stress_assigner_.Setup(definitions);
}

bool G2pFst::Load(FileResource* file) {
  if (syllabify_.language_region().empty()) {
    LOG(ERROR) << "Tried to load G2P FST before phonology has been initialised";
    return false;
  }
  return decoder_.Load(file, syllabify_);
}

bool G2pFst::CreateWordFromSpellingWithStress(const std::string& spelling,
                                              const std::string& spelling_with_stress,
                                              LexicalWord* word) const {
  if (!decoder_.is_loaded()) {
    LOG(ERROR) << "Tried to call unitialized G2P";
    return false;
  }
  const PhonologyDefinitions& definitions = syllabify_.definitions();
  const std::string letters = RemoveStressIfAny(spelling, definitions.spelling_stress_mark());
  const std::vector<std::string> phonemes = decoder_.Decode(letters);
  if (phonemes.empty()) {
    LOG(ERROR) << "G2P failed to generate any phonemes for spelling: " << letters;
    return false;
  }
  LexicalPronunciation pronunciation(&syllabify_.legal_vowels());
  if (!MakeSyllables(phonemes, &pronunciation)) return false;
  if (!AssignStressToPronunciation(definitions, spelling_with_stress, &pronunciation) &&
      !stress_assigner_.AddStress(pronunciation, letters, &pronunciation)) {
    LOG(WARNING) << "Failed to add stress to \"" << pronunciation.ToString() << "\" (from ["
                 << pronunciation.phoneme_string() << "])";
  }
  word->SetSpelling(syllabify_.language() + ".0", letters);
  word->SetPronunciation(syllabify_.language_region() + ".0", pronunciation);
  word->set_comment("G2P generated");
  return true;
}

bool G2pFst::MakeSyllables(std::vector<std::string> phonemes,
                           LexicalPronunciation* pronunciation) const {
  const auto check = [&] {
    pronunciation->Clear();
    syllabify_.Run(phonemes, true, pronunciation);
    return checker_.CheckPhonotactics(*pronunciation, nullptr, true);
  };
  if (check().empty()) return true;
  phonemes = syllabify_.Legalize(phonemes, true);
  const LexiconReports reports = check();
  if (reports.empty()) return true;
  LOG(ERROR) << "G2P produced an illegal pronunciation!";
  for (const LexiconReport& report : reports) {
    LOG(ERROR) << "\tpronunciation error: " << report.description() << " [" << report.part()
               << "] found in /" << pronunciation->ToString() << "/\n";
  }
  return false;
}

}  // namespace speech::tts
