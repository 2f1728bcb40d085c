#include "speech/velko/engine/phonology/lexicon/lexicon.h"

#include "speech/tts/engine/phonology/lexicon/lexicon_file.h"
#include "speech/velko/engine/common/core/logger.h"
#include "speech/velko/engine/common/core/string_utils.h"
#include "speech/velko/engine/phonology/lexicon/lexicon_comparator.h"

namespace speech::velko {
namespace {

void LogUnsupported() { LOG_ERROR("Operation not supported by this type of lexicon"); }

}  // namespace

Lexicon::Type Lexicon::ReadType(speech::tts::FileResource* file) {
  std::string format;
  if (!speech::tts::internal::ReadLexiconHeader(file, &format)) return kUndefined;
  if (format.empty()) return kCombined;
  if (format == "05") return kCompressedSpellingsMarisa;
  LOG_ERROR("Lexicon cannot be parsed: Unsupported format \"%s\"", format.c_str());
  return kUndefined;
}

bool Lexicon::IsValid(speech::tts::FileResource* file) {
  std::string format;
  return speech::tts::internal::ReadLexiconHeader(file, &format);
}

const char* Lexicon::TypeToString(Type type) {
  if (type == kCombined) return "combined";
  if (type == kCompressedSpellingsMarisa) return "compressed_spellings_marisa";
  return "undefined or obsolete!";
}

int Lexicon::NumProns(const std::string& word_id) const {
  return static_cast<int>(AllProns(word_id).size());
}

std::vector<std::string> Lexicon::PronAsVector(const std::string& word_id, int variant) const {
  return string_utils::SplitString(Pron(word_id, variant), ' ');
}

std::vector<std::string> Lexicon::PronAsVector(const std::string& word_id,
                                               const std::string& pron_id) const {
  return string_utils::SplitString(PronMap(word_id, pron_id), ' ');
}

bool Lexicon::IsValidSpelling(const std::string& spelling) const {
  return !WordIdsFromSpelling(spelling).empty();
}

std::vector<std::string> Lexicon::AllWordIds() const {
  LogUnsupported();
  return {};
}

std::vector<std::string> Lexicon::AllSpellings() const {
  LogUnsupported();
  return {};
}

std::vector<std::string> Lexicon::AllSpellings(const std::string& /*word_id*/) const {
  LogUnsupported();
  return {};
}

speech::tts::LexiconProto_Entry_Syntax Lexicon::Syntax(const std::string& /*word_id*/) const {
  LOG_WARN("Syntax field not available for this type of lexicon");
  return speech::tts::LexiconProto_Entry_Syntax_UNSPECIFIED;
}

int Lexicon::Size() const {
  LogUnsupported();
  return 0;
}

std::map<std::string, std::string> Lexicon::AllSpellingsMap(const std::string& /*word_id*/) const {
  return {};
}

bool Lexicon::Morphology(const std::string& /*word_id*/,
                         speech::tts::LexiconProto_Morphology* /*morphology*/) const {
  return false;
}

bool Lexicon::CompareToOther(const Lexicon& other) const {
  return LexiconComparator::Equal(*this, other);
}

}  // namespace speech::velko
