#include "speech/ardel3/core/proto_utils.h"

#include <gtest/gtest.h>

#include <sstream>

#include "base/testing/temp_folder.h"
#include "speech/ardel3/core/status_codes.h"
#include "speech/tts/public/lexicon.pb.h"

namespace ardel {
namespace {

using speech::tts::LexiconProto;

std::string Outcome(const Res& status) {
  return status.ok() ? "ok" : std::to_string(status.code()) + " " + status.message();
}

TEST(ProtoFiles, BothFormats) {
  const TempFolder folder;
  const std::string path = folder.Path("message"), missing = path + "/x";
  LexiconProto::Syllable complete, incomplete, message;
  complete.set_stress(1);
  complete.set_vowel("a");
  incomplete.set_stress(2);
  const struct {
    Res (*write)(const std::string&, const google::protobuf::Message&);
    Res (*read)(const std::string&, google::protobuf::Message*);
    std::string written_as, read_as;
  } kFormats[] = {
      {WriteProtoToFile, ReadProtoFromFile, "binary", "proto file"},
      {WriteProtoToTextFile, ReadProtoFromTextFile, "ascii", "ascii proto file"},
  };
  for (const auto& format : kFormats) {
    EXPECT_EQ(Outcome(format.write(path, complete)), "ok");
    EXPECT_EQ(Outcome(format.read(path, &message)), "ok");
    EXPECT_EQ(message.ShortDebugString(), "stress: 1 vowel: \"a\"");

    EXPECT_EQ(Outcome(format.write(path, incomplete)), "ok");
    EXPECT_EQ(Outcome(format.read(path, &message)),
              "-73504 unable to parse contents of " + format.read_as + " '" + path + "': vowel");

    EXPECT_EQ(Outcome(format.write(missing, complete)),
              "-73503 unable to write " + format.written_as + " proto file: '" + missing + "'");
    EXPECT_EQ(Outcome(format.read(missing, &message)),
              "-73502 unable to read file '" + missing + "'");
  }
  std::ostringstream text;
  text << incomplete;
  EXPECT_EQ(text.str(), "stress: 2\n");
}

TEST(CheckRequiredFieldsAreSet, NamesTheFirstFieldThatIsNot) {
  LexiconProto::Entry entry;
  entry.set_id("a");
  entry.set_c("");
  entry.set_syn(LexiconProto::Entry::UNSPECIFIED);
  entry.add_p();
  entry.mutable_m()->set_pos(LexiconProto::Morphology::NOUN);
  const std::pair<const char*, const char*> kCases[] = {
      {"", "ok"},
      {"id,,syn,m,m.pos", "ok"},
      {"id,c", "-73501 Required field c cannot be an empty string"},
      {"m.pos,m.gender,c", "-73501 Required field gender is not set"},
      {"p", "-73501 Repeated field p canot be required"},
      {"p.id", "-73501 Repeated field p canot be required"},
  };
  for (const auto& [names, outcome] : kCases) {
    EXPECT_EQ(Outcome(CheckRequiredFieldsAreSet(entry, names)), outcome) << names;
  }
  entry.clear_m();
  EXPECT_EQ(Outcome(CheckRequiredFieldsAreSet(entry, "m.pos")),
            "-73501 Required field m is not set");
}

TEST(CheckRequiredFieldsAreSetDeathTest, UnknownNames) {
  const LexiconProto::Entry entry;
  const std::pair<std::vector<std::string>, const char*> kCases[] = {
      {{" id"}, "Check failed: field_desc != NULLField  id not found"},
      {{""}, "Check failed: field_desc != NULLField  not found"},
      {{"x.id"}, "Check failed: field_desc != NULLNo field x found"},
      {{"id.x"}, "Check failed: .*Field id is not a sub message"},
  };
  for (const auto& [names, message] : kCases) {
    EXPECT_EXIT(CheckRequiredFieldsAreSet(entry, names), testing::ExitedWithCode(1), message);
  }
}

}  // namespace
}  // namespace ardel
