// The algorithms that classify tokens, and the data that they work with, as resources.

#include "speech/ardel3/core/object_registry.h"
#include "speech/tts/engine/pipeline/textnorm/algorithm_resource.h"
#include "speech/tts/engine/textnorm/classify_roman_numerals.h"
#include "speech/tts/engine/textnorm/lseq_classifier.h"

namespace speech::tts {
namespace {

using CompactRankerModelResourceBuilder = ProtoResource<CompactRankerModel>;
REGISTER_CLASS(CompactRankerModelResourceBuilder);

using LseqClassifierResourceBuilder =
    AlgorithmResource<LseqClassifier, GrmManager, CompactRankerModel, Phonology, Lexicon>;
REGISTER_CLASS(LseqClassifierResourceBuilder);

using RomanNumeralContextWordsResourceBuilder = ProtoResource<RomanNumeralContextWords>;
REGISTER_CLASS(RomanNumeralContextWordsResourceBuilder);

class ClassifyRomanNumeralsResourceBuilder
    : public CompoundResource<ResourceReferenceParams, ClassifyRomanNumerals> {
  Res Init(const ResourceReferenceParams& refs, const ardel::ResourceManager& resources,
           const std::string&, std::unique_ptr<ClassifyRomanNumerals>* out) const override {
    return ReferencedResources(resources, refs)
        .Make<GrmManager, RomanNumeralContextWords>(
            out, Res(TTS_INITIALIZATION_ERROR, "Failed to initialize roman numerals"));
  }
};
REGISTER_CLASS(ClassifyRomanNumeralsResourceBuilder);

}  // namespace
}  // namespace speech::tts
