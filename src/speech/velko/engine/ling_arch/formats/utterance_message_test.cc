#include "speech/velko/engine/ling_arch/formats/utterance_message.h"

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include <utility>
#include <vector>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/ling_arch/builder/testing/sentence.h"
#include "speech/velko/engine/ling_arch/formats/utterance_text.h"
#include "speech/velko/engine/ling_arch/linguistic_utterance_utils.h"

namespace speech::velko {
namespace {

void FillUtterance(LinguisticUtterance* utterance) {
  utterance->name = "utt";
  utterance->runtime_id = 7;
  AddPhrase(utterance, "sil", {{"sil", "sil"}});
  AddPhrase(utterance, "p", {{"banti", "b a1 n . t i0"}, {"sab", "s a1 b"}});
  LinguisticUtteranceUtils::CreateSpecification(utterance, true);
}

TEST(UtteranceMessage, TreesComeBack) {
  TreeMap tree, copy;
  ASSERT_TRUE(TreeMap::StringToTreeMap(
      R"(i -1 ; f 0.5 ; s "text" ; b false ; t.u.v 3 ; is { 1 2 } ; fs { 0.5 2 } ; ss { "a" "" } ;)"
      R"( vs { 1 "a" } ;)",
      &tree));
  ling_utt::TreeMap message;
  ASSERT_TRUE(ToTreeMapProto(tree, &message));
  ASSERT_TRUE(FromTreeMapProto(message, &copy));
  EXPECT_EQ(copy.ToString(), tree.ToString());
  for (const auto& [key, val] : tree.entries()) EXPECT_EQ(copy[key].type(), val.type()) << key;

  CapturedLog log;
  TreeMap bad;
  bad.set("list", std::vector<float>());
  EXPECT_FALSE(ToTreeMapProto(bad, &message));
  bad.set("list", &message);
  EXPECT_FALSE(ToTreeMapProto(bad, &message));
  for (const char* text : {"val { name: 'a' }", "val { name: 'a' sval: '' ival: 1 }",
                           "val { name: '' ival: 1 }", "val { name: 'a' tmval { name: 'b' } }"}) {
    ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(text, &message));
    EXPECT_FALSE(FromTreeMapProto(message, &copy)) << text;
  }
}

TEST(UtteranceMessage, UtterancesComeBack) {
  LinguisticUtterance utterance, copy;
  FillUtterance(&utterance);
  ASSERT_TRUE(CopyUtterance(utterance, &copy));
  EXPECT_EQ(copy.name, "utt");
  EXPECT_EQ(copy.runtime_id, 7);
  EXPECT_TRUE(copy.Validate());
  EXPECT_EQ(ToLabels(copy), ToLabels(utterance));
}

TEST(UtteranceMessage, MayLackStreams) {
  LinguisticUtterance utterance, copy;
  FillUtterance(&utterance);
  ling_utt::Utterance message;
  ASSERT_TRUE(ToProto(utterance, &message));
  ASSERT_EQ(message.streams(1).name(), "token");
  message.mutable_streams()->DeleteSubrange(1, 1);
  ASSERT_TRUE(FromProto(message, &copy));
  EXPECT_EQ(copy.token_stream.size(), 0);
  EXPECT_EQ(copy.word_stream.size(), 3);
  EXPECT_EQ(copy.word_stream.head()->parent(), nullptr);
  EXPECT_NE(copy.word_stream.head()->first_daughter(), nullptr);
}

TEST(UtteranceMessage, RefusesWrongLinks) {
  LinguisticUtterance utterance, copy;
  FillUtterance(&utterance);
  ling_utt::Utterance message;
  ASSERT_TRUE(ToProto(utterance, &message));
  ling_utt::Item* const word = message.mutable_streams(2)->mutable_items(1);
  ASSERT_EQ(word->first_daughter(), 1);
  ASSERT_EQ(word->last_daughter(), 2);
  CapturedLog log;
  for (const auto& [first, last] : std::vector<std::pair<int, int>>{
           {2, 1}, {1, 4}, {0, 2}, {1, 3}, {-2, 2}, {-1, 2}, {1, -1}, {1 << 30, 1 << 30}}) {
    word->set_first_daughter(first);
    word->set_last_daughter(last);
    EXPECT_FALSE(FromProto(message, &copy)) << first << " to " << last;
  }
  word->set_first_daughter(1);
  word->set_last_daughter(2);
  EXPECT_TRUE(FromProto(message, &copy));
  message.mutable_streams(1)->set_name("phrase");
  EXPECT_FALSE(FromProto(message, &copy));
}

}  // namespace
}  // namespace speech::velko
