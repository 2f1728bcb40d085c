#include "speech/tts/engine/phonology/testing/test_lexicon.h"

#include <gtest/gtest.h>

#include <map>

#include "speech/tts/engine/phonology/lexicon/binary_lexicon.h"
#include "speech/tts/engine/phonology/lexicon/compressed_lexicon.h"
#include "speech/tts/engine/simple_file_resource.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::tts {

TestLexicon::TestLexicon() {
  EXPECT_TRUE(phonology.Setup(TestPhonology()));
  const auto text = SimpleFileResource::Open("testdata/lexicon.txt", FileResource::kRead);
  EXPECT_TRUE(text != nullptr && flexible.Load(text.get()));

  CompressedLexicon compressed_lexicon(phonology);
  std::map<std::string, uint32_t> numbers;
  EXPECT_TRUE(compressed_lexicon.Compile(flexible, {"read_now", "read_past"}, {"reed"}, &numbers));
  compressed_file = velko::SavedRecord(compressed_lexicon);
  compressed = Open(compressed_file);

  BinaryLexicon binary_lexicon(phonology);
  EXPECT_TRUE(binary_lexicon.Compile(flexible));
  binary_file = velko::SavedRecord(binary_lexicon);
  binary = Open(binary_file);
}

std::unique_ptr<Lexicon> TestLexicon::Open(const std::string& file) const {
  return Lexicon::Create(phonology, std::make_unique<velko::MemoryFile>(file.data(), file.size()));
}

}  // namespace speech::tts
