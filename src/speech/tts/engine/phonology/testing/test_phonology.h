// The small phonology that tests share.

#ifndef SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_PHONOLOGY_H_
#define SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_PHONOLOGY_H_

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>

#include "speech/tts/engine/phonology/base/phonology_defs.pb.h"

namespace speech::tts {

// The definitions of testdata/phonology.txt. `more`, in text format, adds to its lists and
// replaces its single values.
inline PhonologyDefinitions TestPhonology(const std::string& more = "") {
  std::ifstream file("testdata/phonology.txt");
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  PhonologyDefinitions definitions;
  EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(text, &definitions));
  google::protobuf::TextFormat::Parser parser;
  parser.AllowPartialMessage(true);
  EXPECT_TRUE(parser.MergeFromString(more, &definitions));
  return definitions;
}

}  // namespace speech::tts

#endif  // SPEECH_TTS_ENGINE_PHONOLOGY_TESTING_TEST_PHONOLOGY_H_
