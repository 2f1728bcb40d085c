// Morphology packs for tests.

#ifndef SPEECH_TTS_ENGINE_NLP_MORPHOLOGY_TESTING_MORPHOLOGY_PACK_RECORD_H_
#define SPEECH_TTS_ENGINE_NLP_MORPHOLOGY_TESTING_MORPHOLOGY_PACK_RECORD_H_

#include <map>
#include <string>
#include <vector>

#include "speech/tts/engine/learning/grad_boost/testing/model_suite_record.h"
#include "speech/tts/engine/nlp/morphology/testing/suffix_lexicon_record.h"

namespace speech::tts::nlp::morphology {

struct TestPack {
  std::vector<std::string> config;
  TestLexicon lexicon;
  std::map<std::string, grad_boost::TestModel> models;
};

inline std::string MorphologyPackRecord(const TestPack& pack) {
  return velko::SavedRecord(velko::BuiltDictionary(pack.config)) + velko::Bytes<int32_t>({1}) +
         SuffixLexiconRecord(pack.lexicon) + grad_boost::ModelSuiteRecord(pack.models);
}

// Knows numbers, a form that a noun has in three cases, and two postpositions: these decide the
// case of the words beside them, which is nominative otherwise.
inline TestPack MakeTestPack(const std::string& language, const std::string& noun,
                             const std::string& edit, const std::string& after_dative,
                             const std::string& after_genitive) {
  const auto in_case = [&edit](const char* name) -> ::nlp::morphology::Attributes {
    return {{"POS", "noun"}, {"case", name}, {"edit", edit}};
  };
  TestPack pack;
  pack.config = {"POS=noun\tattr=case", "POS=num\tattr=case", "POS=post"};
  pack.lexicon.language = language;
  pack.lexicon.full_forms = {
      {noun, {in_case("nominative"), in_case("genitive"), in_case("dative")}},
      {after_dative, {{{"POS", "post"}, {"edit", ""}}}},
      {after_genitive, {{{"POS", "post"}, {"edit", ""}}}},
  };
  pack.lexicon.endings = {{"5", {{{"POS", "num"}, {"edit", ""}}}}};
  pack.models["POS"] = {{{"noun", 0}, {"num", 0}, {"post", 0}},
                        {{"POS:noun:ONLY:0", {{"noun", 7}}},
                         {"POS:num:ONLY:0", {{"num", 7}}},
                         {"POS:post:ONLY:0", {{"post", 7}}}}};
  pack.models["case"] = {{{"NONE", 0}, {"dative", 0}, {"genitive", 0}, {"nominative", 1}},
                         {{"Lex:" + after_dative + ":1", {{"dative", 7}}},
                          {"Lex:" + after_dative + ":-1", {{"dative", 7}}},
                          {"Lex:" + after_genitive + ":1", {{"genitive", 7}}},
                          {"Lex:" + after_genitive + ":-1", {{"genitive", 7}}}}};
  return pack;
}

inline TestPack RussianTestPack() {
  return MakeTestPack("ru", "степи", "1_ь_0_0__0_", "навстречу", "ради");
}

inline TestPack PolishTestPack() {
  return MakeTestPack("pl", "kości", "2_ć_0_0__0_", "wbrew", "bez");
}

}  // namespace speech::tts::nlp::morphology

#endif  // SPEECH_TTS_ENGINE_NLP_MORPHOLOGY_TESTING_MORPHOLOGY_PACK_RECORD_H_
