#include "speech/tts/engine/textnorm/tokenizer_grm.h"

#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/textnorm/protobuf_parser.h"
#include "speech/tts/engine/textnorm/say_tokens.h"

namespace speech::tts {
namespace {

constexpr char kFstName[] = "TOKENIZE";

japanese::InputText MakeInputText(const Say& say) {
  japanese::InputText input;
  if (say.has_text()) {
    input.set_text(say.text());
  } else {
    input.set_text(say.verbal_info().text());
    if (say.verbal_info().has_pronunciation()) {
      input.set_pronunciation(say.verbal_info().pronunciation());
    }
  }
  if (say.has_voicemod()) *input.mutable_voice_mod() = say.voicemod();
  return input;
}

// Appends the tokens of a say item without text. The words need not be in a lexicon.
bool ProcessSay(const Say& say, LinguisticStructureHelper* structure) {
  const int first = structure->structure().tokens_size();
  const auto add_word = [&](const MarkupWord& word) {
    Token* const token = structure->AppendTokenWithoutLinks();
    token->set_wordid(word.id());
    token->set_type(Token::WORD);
    if (!word.variant().empty()) token->set_variant(word.variant());
    return true;
  };
  if (!AddMarkupToUtterance(say, add_word, structure)) return false;
  if (say.has_voicemod()) AddVoiceMod(say.voicemod(), first, structure);
  return true;
}

}  // namespace

TokenizerGrm::TokenizerGrm(const GrmManager& grm) : GrmAlgorithm("tokenizer_grm", &grm, kFstName) {}

bool TokenizerGrm::Run(Utterance* utterance, bool diagnostics) const {
  TextnormDiagnostics* const notes = GetDiagnostics(utterance, diagnostics);
  LinguisticStructureHelper structure(utterance);
  std::vector<japanese::InputText> inputs;
  const auto tokenize_inputs = [&] {
    const bool success = inputs.empty() || TokenizeText(inputs, utterance, notes);
    inputs.clear();
    return success;
  };
  AddPhraseToUtterance(&structure);
  for (const Say& say : utterance->sentence().say()) {
    if (say.has_text() || say.has_verbal_info()) {
      inputs.push_back(MakeInputText(say));
    } else if (!tokenize_inputs() || !ProcessSay(say, &structure)) {
      return false;
    }
  }
  if (!tokenize_inputs()) return false;
  AddPhraseToUtterance(&structure);
  return true;
}

bool TokenizerGrm::TokenizeText(const std::vector<japanese::InputText>& inputs,
                                Utterance* utterance, TextnormDiagnostics* diagnostics) const {
  for (const japanese::InputText& input : inputs) {
    nlp_fst::TextPath path;
    if (!RewriteText(kFstName, nlp_fst::TextPath(input.text()), &path, diagnostics)) {
      LOG(ERROR) << "Failed to tokenize input: [" << input.text() << "]";
      return false;
    }
    if (!ProtobufParser(path).ParseTokensFromFST(utterance, /*mark_semiotic=*/true,
                                                 /*fix_lookahead=*/false)) {
      return false;
    }
  }
  return true;
}

}  // namespace speech::tts
