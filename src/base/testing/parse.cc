#include "base/testing/parse.h"

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

void Parse(const std::string& text, google::protobuf::Message* message) {
  EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(text, message)) << text;
}
