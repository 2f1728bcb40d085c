// For tests: sentences made of phones.

#ifndef SPEECH_VELKO_ENGINE_LING_ARCH_BUILDER_TESTING_SENTENCE_H_
#define SPEECH_VELKO_ENGINE_LING_ARCH_BUILDER_TESTING_SENTENCE_H_

#include <string>
#include <vector>

#include "speech/velko/engine/common/core/string_utils.h"
#include "speech/velko/engine/ling_arch/linguistic_utterance.h"

namespace speech::velko {

struct TestWord {
  std::string name;
  std::string phones;  // "b a1 n . t i0": a digit is the stress of its syllable
};

// Each word is a token of its own.
inline void AddPhrase(LinguisticUtterance* utterance, const std::string& name,
                      const std::vector<TestWord>& words) {
  LinguisticItem* const phrase = utterance->phrase_stream.Append();
  phrase->set("name", name);
  for (const TestWord& test_word : words) {
    LinguisticItem* const token = utterance->token_stream.Append();
    LinguisticItem* const word = utterance->word_stream.Append();
    token->set("name", test_word.name);
    word->set("name", test_word.name);
    phrase->last_daughter(token);
    token->last_daughter(word);
    LinguisticItem* syllable = nullptr;
    for (std::string phone : string_utils::SplitString(test_word.phones, ' ')) {
      if (phone == ".") {
        syllable = nullptr;
        continue;
      }
      if (syllable == nullptr) {
        syllable = utterance->syllable_stream.Append();
        syllable->set("stress", phone == "sil" ? "sil" : "0");
        word->last_daughter(syllable);
      }
      if (phone.back() == '0' || phone.back() == '1') {
        syllable->set("stress", phone.substr(phone.size() - 1));
        phone.pop_back();
      }
      LinguisticItem* const phoneme = utterance->phoneme_stream.Append();
      phoneme->set("name", phone);
      syllable->last_daughter(phoneme);
    }
  }
}

}  // namespace speech::velko

#endif  // SPEECH_VELKO_ENGINE_LING_ARCH_BUILDER_TESTING_SENTENCE_H_
