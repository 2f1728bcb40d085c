// The stages that turn the text of a request into words.

#include <memory>
#include <utility>

#include "speech/ardel3/core/object_registry.h"
#include "speech/tts/engine/pipeline/textnorm/algorithm_stream.h"
#include "speech/tts/engine/textnorm/rewrite_grm.h"
#include "speech/tts/engine/textnorm/tokenize_and_classify_grm.h"
#include "speech/tts/engine/textnorm/transliterate_grm.h"
#include "speech/tts/engine/textnorm/verbalize_grm.h"

namespace speech::tts {
namespace {

class RewriteGrmStream : public ProtoInputStream<Sentence, Sentence> {
 public:
  Res Init(const ardel::Params& params) override {
    return ReferencedResources(*resource_manager(),
                               params.GetExtension(ResourceReferenceParams::id))
        .Make<GrmManager, TextnormParams>(
            &rewrite_, Res(TTS_INITIALIZATION_ERROR, "Failed to initialize rewrite!"));
  }

 private:
  // The algorithm works on utterances, but there is none before the text has tokens.
  bool ModifyProto(const Sentence& in, Sentence* out) const override {
    Utterance utterance;
    *utterance.mutable_sentence() = in;
    if (!rewrite_->Run(&utterance, false)) return false;
    *out = std::move(*utterance.mutable_sentence());
    return true;
  }

  std::unique_ptr<RewriteGrm> rewrite_;
};
REGISTER_CLASS(RewriteGrmStream);

using TokenizeAndClassifyGrmStream =
    TokenizerStream<TokenizeAndClassifyGrm,
                    &ResourceReferenceParams::tokenize_and_classify_grm_algo_ref>;
REGISTER_CLASS(TokenizeAndClassifyGrmStream);

using VerbalizeGrmStream =
    AlgorithmStream<VerbalizeGrm, &ResourceReferenceParams::verbalize_grm_algo_ref>;
REGISTER_CLASS(VerbalizeGrmStream);

using TransliterateGrmStream =
    AlgorithmStream<TransliterateGrm, &ResourceReferenceParams::transliterate_grm_algo_ref>;
REGISTER_CLASS(TransliterateGrmStream);

}  // namespace
}  // namespace speech::tts
