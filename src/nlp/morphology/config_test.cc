#include "nlp/morphology/config.h"

#include <gmock/gmock.h>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/common/core/testing/built_dictionary.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace {

using nlp::morphology::Attributes;
using nlp::morphology::AttributeValue;
using nlp::morphology::Config;
using speech::velko::BuiltDictionary;
using speech::velko::MemoryFile;
using speech::velko::SavedRecord;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

std::vector<std::string> Values(const Config& config, const std::string& attribute) {
  std::vector<std::string> texts;
  for (const AttributeValue& value : *config.GetAttributeValues(attribute)) {
    texts.push_back(value.name + " " + value.long_name);
  }
  return texts;
}

TEST(MorphologyConfig, KnowsPartsOfSpeechAndAttributes) {
  const std::string record = SavedRecord(BuiltDictionary(std::vector<std::string>{
      "POS=NOUN\tlong_name=noun\tattr=Case::Nom,,Number\tattr=Gender",
      "\tpos=VERB\t\tattributes=Tense=past,Number\t",
      "pos=ADV",
      "attribute=Case\tvalue=nom\tlong_name=nominative",
      "attribute=Number\tvalues=sg,pl",
      "comment=x",
  }));
  MemoryFile file(record.data(), record.size());
  Config config;
  ASSERT_TRUE(config.Load(&file));
  EXPECT_EQ(SavedRecord(config), record);

  EXPECT_EQ(config.GetNumPos(), 3);
  EXPECT_THAT(config.GetAllPosNames(), ElementsAre("ADV", "NOUN", "VERB"));
  EXPECT_EQ(config.GetPosAttributes("NOUN"),
            (Attributes{{"Case", "Nom"}, {"Gender", ""}, {"Number", ""}}));
  EXPECT_EQ(config.GetPosAttributes("VERB"), (Attributes{{"Number", ""}, {"Tense", "past"}}));
  EXPECT_TRUE(config.HasAttributes("VERB"));
  EXPECT_FALSE(config.HasAttributes("ADV"));
  EXPECT_FALSE(config.HasAttributes("ADJ"));
  EXPECT_THAT(config.GetAttributeNames(), ElementsAre("Case", "Gender", "Number", "Tense"));

  EXPECT_EQ(config.GetNumAttributes(), 3);
  EXPECT_THAT(Values(config, "POS"), UnorderedElementsAre("NOUN noun", "VERB VERB", "ADV ADV"));
  EXPECT_THAT(Values(config, "Case"), ElementsAre("nom nominative"));
  EXPECT_THAT(Values(config, "Number"), ElementsAre("sg sg", "pl pl"));
  EXPECT_EQ(config.GetAttributeValues("Tense"), nullptr);
}

TEST(MorphologyConfig, ReplacesTheAttributesOfAPartOfSpeech) {
  Config config;
  EXPECT_TRUE(config.ParseLine("POS=NOUN\tattr=Case,Number", 0));
  EXPECT_TRUE(config.ParseLine("POS=NOUN\tattr=Gender", 1));
  EXPECT_EQ(config.GetPosAttributes("NOUN"), (Attributes{{"Gender", ""}}));
}

TEST(MorphologyConfig, RefusesMalformedLines) {
  const std::pair<std::string, std::string> cases[] = {
      {"POS=NOUN\tattr", "missing field value in line_num: 0\nPOS=NOUN\tattr"},
      {"pos=", "missing field value in line_num: 0\npos="},
      {"POS=NOUN\tattr=Case,a:b:c", "0: Bad attribute 1 a:b:c"},
      {"POS=NOUN\tattr=:", "0: Bad attribute 0 :"},
      {"attribute=Case\tvalues=,,", "missing attribute value in line_num: 0\nattribute=Case"},
      {"attribute=Case\tvalue=nom", "missing long name in line_num: 0\nattribute=Case"},
  };
  for (const auto& [line, message] : cases) {
    const CapturedLog log;
    const std::string record = SavedRecord(BuiltDictionary(std::vector<std::string>{line}));
    MemoryFile file(record.data(), record.size());
    Config config;
    EXPECT_FALSE(config.Load(&file)) << line;
    EXPECT_THAT(log.text(), HasSubstr(message));
  }
}

}  // namespace
