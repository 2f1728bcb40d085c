#include "base/testing/parse.h"

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

void Parse(const std::string& text, google::protobuf::Message* message) {
  google::protobuf::TextFormat::Parser parser;
  parser.AllowPartialMessage(true);
  EXPECT_TRUE(parser.ParseFromString(text, message)) << text;
}
