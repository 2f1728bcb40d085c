// The small lexicon that tests share, in all its forms.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_LEXICON_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_LEXICON_H_

#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <string>

#include "speech/tts/engine/phonology/lexicon/binary_lexicon.h"
#include "speech/tts/engine/phonology/lexicon/compressed_lexicon.h"
#include "speech/tts/engine/phonology/lexicon/flexible_lexicon.h"
#include "speech/tts/engine/phonology/testing/test_phonology.h"
#include "speech/tts/engine/simple_file_resource.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::tts {

// The words of testdata/lexicon.txt. The compressed form keeps the identifiers of the two words
// "read", and knows the spelling "reed" without having a word for it.
class TestLexicon {
 public:
  TestLexicon() {
    EXPECT_TRUE(phonology.Setup(TestPhonology()));
    const auto text = SimpleFileResource::Open("testdata/lexicon.txt", FileResource::kRead);
    EXPECT_TRUE(text != nullptr && flexible.Load(text.get()));

    CompressedLexicon compressed_lexicon(phonology);
    std::map<std::string, uint32_t> numbers;
    EXPECT_TRUE(
        compressed_lexicon.Compile(flexible, {"read_now", "read_past"}, {"reed"}, &numbers));
    compressed_file = velko::SavedRecord(compressed_lexicon);
    compressed = Open(compressed_file);

    BinaryLexicon binary_lexicon(phonology);
    EXPECT_TRUE(binary_lexicon.Compile(flexible));
    binary_file = velko::SavedRecord(binary_lexicon);
    binary = Open(binary_file);
  }

  // Opens a lexicon in the bytes of its file; null if that fails.
  std::unique_ptr<Lexicon> Open(const std::string& file) const {
    return Lexicon::Create(phonology,
                           std::make_unique<velko::MemoryFile>(file.data(), file.size()));
  }

  Phonology phonology;
  FlexibleLexicon flexible;
  std::string compressed_file, binary_file;
  std::unique_ptr<Lexicon> compressed, binary;
};

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_LEXICON_H_
