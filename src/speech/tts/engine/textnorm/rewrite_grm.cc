#include "speech/tts/engine/textnorm/rewrite_grm.h"

#include <string>

#include "base/strings/strip.h"
#include "speech/portable/compat/logging.h"
#include "speech/tts/engine/i18n/unicode_utils.h"

namespace speech::tts {
namespace {

constexpr char kRewriteRule[] = "REWRITE";

}  // namespace

RewriteGrm::RewriteGrm(const GrmManager& grm, const TextnormParams& params)
    : GrmAlgorithm("rewrite_grm", &grm, kRewriteRule),
      normalize_to_nfc_(params.normalize_to_nfc()) {}

bool RewriteGrm::Run(Utterance* utterance, bool diagnostics) const {
  TextnormDiagnostics* const notes = GetDiagnostics(utterance, diagnostics);
  for (Say& say : *utterance->mutable_sentence()->mutable_say()) {
    if (!say.has_text()) continue;
    std::string text = say.text(), rewritten;
    if (normalize_to_nfc_) UnicodeUtils::Utf8NormalizeToNFC(say.text(), &text);
    if (!RewriteBytes(kRewriteRule, text, &rewritten, notes)) {
      LOG(WARNING) << "Failed to rewrite input: [" << say.text() << "]";
      continue;
    }
    StripWhitespace(&rewritten);
    say.set_text(rewritten);
  }
  VLOG(1) << "Rewrite: Input " << PrintToString(utterance->sentence(), /*single_line=*/true);
  return true;
}

}  // namespace speech::tts
