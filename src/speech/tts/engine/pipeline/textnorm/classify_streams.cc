// The stages that classify tokens.

#include "speech/ardel3/core/object_registry.h"
#include "speech/tts/engine/pipeline/textnorm/grm_resource.h"
#include "speech/tts/engine/pipeline/textnorm/grm_stream.h"
#include "speech/tts/engine/textnorm/classify_grm.h"
#include "speech/tts/engine/textnorm/classify_roman_numerals.h"
#include "speech/tts/engine/textnorm/lseq_classifier.h"

namespace speech::tts {
namespace {

class ClassifyGrmStream : public UtteranceUpdatingStream {
  Res InitFromResources(const ResourceReferenceParams& refs) override {
    const GrmManager* grm = nullptr;
    const Phonology* phonology = nullptr;
    const Lexicon* lexicon = nullptr;
    const Res status =
        ReferencedResources(*resource_manager(), refs).Get(&grm, &phonology, &lexicon);
    if (!status.ok()) return status;
    if (classify_.InitGrm(*grm, *phonology, *lexicon)) return Res();
    return Res(TTS_RUNTIME_ERROR, "Failed to initialize algorithm!");
  }
  bool ModifyUtterance(Utterance* utterance) const override {
    return classify_.Run(utterance, session_params().generate_diagnostics());
  }

  ClassifyGrm classify_;
};
REGISTER_CLASS(ClassifyGrmStream);

using LseqClassifierStream =
    GrmStream<LseqClassifier, &ResourceReferenceParams::lseq_classifier_algo_ref>;
REGISTER_CLASS(LseqClassifierStream);

using ClassifyRomanNumeralsGrmStream =
    GrmStream<ClassifyRomanNumerals,
              &ResourceReferenceParams::classify_roman_numerals_grm_algo_ref>;
REGISTER_CLASS(ClassifyRomanNumeralsGrmStream);

}  // namespace
}  // namespace speech::tts
