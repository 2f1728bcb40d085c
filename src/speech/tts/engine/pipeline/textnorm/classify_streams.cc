// The stages that classify tokens.

#include "speech/ardel3/core/object_registry.h"
#include "speech/tts/engine/pipeline/textnorm/algorithm_stream.h"
#include "speech/tts/engine/textnorm/classify_grm.h"
#include "speech/tts/engine/textnorm/classify_roman_numerals.h"
#include "speech/tts/engine/textnorm/lseq_classifier.h"

namespace speech::tts {
namespace {

using ClassifyGrmStream = OwnAlgorithmStream<ClassifyGrm, GrmManager, Phonology, Lexicon>;
REGISTER_CLASS(ClassifyGrmStream);

using LseqClassifierStream =
    AlgorithmStream<LseqClassifier, &ResourceReferenceParams::lseq_classifier_algo_ref>;
REGISTER_CLASS(LseqClassifierStream);

using ClassifyRomanNumeralsGrmStream =
    AlgorithmStream<ClassifyRomanNumerals,
                    &ResourceReferenceParams::classify_roman_numerals_grm_algo_ref>;
REGISTER_CLASS(ClassifyRomanNumeralsGrmStream);

}  // namespace
}  // namespace speech::tts
