// The base form of a word, made from the word as it stands in the text.
//
// A lexicon stores one edit for all words that end alike. It is a base form, or seven fields with
// underscores between them:
//
//   1_ь_1_0_е_0_   makes день of дня: "ь" takes the place of the last letter, and before the one
//                  letter that is kept in front of it, "е" takes the place of none
//   2_ой_0_0__3_   makes большой of наибольший: "ой" takes the place of the last two letters, and
//                  nothing that of the first three
//
// In the new ending "#" stands for the digit that the word has there.

#ifndef SPEECH_TTS_ENGINE_NLP_MORPHOLOGY_BASE_FORM_H_
#define SPEECH_TTS_ENGINE_NLP_MORPHOLOGY_BASE_FORM_H_

#include <string>

#include "speech/tts/engine/i18n/utf8_case_converter.h"

namespace speech::tts::nlp::morphology {

// Returns nothing if the word is too short for the edit. Digits count from `first_digit` on, a
// position from the end of the word.
std::string EditWord(const std::string& word, const std::string& edit, int first_digit);

// Writes a base form like the word: in capitals, with a capital, or letter by letter.
std::string MatchOriginalCasing(const std::string& word, const std::string& base_form,
                                const Utf8CaseConverter& converter);

}  // namespace speech::tts::nlp::morphology

#endif  // SPEECH_TTS_ENGINE_NLP_MORPHOLOGY_BASE_FORM_H_
