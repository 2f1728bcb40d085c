#include "base/commandlineflags_reporting.h"

#include <gmock/gmock.h>

#include "base/commandlineflags_completions.h"
#include "base/commandlineflags_internal.h"
#include "base/strings/split.h"

DECLARE_bool(help);
DECLARE_bool(helpfull);
DECLARE_bool(helpshort);
DECLARE_bool(helpxml);
DECLARE_bool(version);
DECLARE_string(helpon);
DECLARE_string(tab_completion_word);
DECLARE_int32(tab_completion_columns);
DEFINE_string(test_markup, "a<b&c", "");
DEFINE_bool(test_secret, false, kStrippedFlagHelp);

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

class ReportingTest : public testing::Test {
 protected:
  // The program's main file is base/commandlineflags_completions.cc.
  ReportingTest() {
    const char* name = "/bin/commandlineflags_completions";
    SetArgv(1, &name);
    base::FlagInternal::CatchExit(&has_ended_);
  }
  ~ReportingTest() override { base::FlagInternal::CatchExit(nullptr); }

  std::string Help(int status = 1) {
    testing::internal::CaptureStdout();
    EXPECT_EQ(InternalPrintHelp(), status);
    return testing::internal::GetCapturedStdout();
  }

  std::string Complete(const std::string& word) {
    FLAGS_tab_completion_word = word;
    testing::internal::CaptureStdout();
    HandleCommandLineCompletions();
    EXPECT_TRUE(has_ended_);
    return testing::internal::GetCapturedStdout();
  }

  const FlagSaver saver_;
  bool has_ended_ = false;
};

TEST_F(ReportingTest, DescribesAFlagInShortLines) {
  const auto describe = [](const char* name) {
    return DescribeOneFlag(GetCommandLineFlagInfoOrDie(name));
  };
  EXPECT_EQ(describe("helpxml"),
            "    -helpxml (produce an xml version of help) type: bool default: false\n");
  EXPECT_EQ(describe("unstripped_location"),
            "    -unstripped_location (print unstripped location of binary) type: bool\n"
            "      default: false\n");
  const std::vector<std::string> undefok = strings::Split(describe("undefok"), '\n');
  EXPECT_THAT(undefok, ElementsAre(EndsWith(" on"), EndsWith(" that"), EndsWith(" the"),
                                   EndsWith("default: \"\""), ""));
  FLAGS_helpon = "x";
  EXPECT_THAT(describe("helpon"), HasSubstr("default: \"\" currently: \"x\"\n"));

  CommandLineFlagInfo info;
  info.name = "a";
  info.type = "bool";
  info.description = "one\ntwo " + std::string(90, 'x') + " y";
  info.is_default = true;
  EXPECT_EQ(DescribeOneFlag(info), "    -a (one\n      two\n      " + std::string(90, 'x') +
                                       " y)\n      type: bool default: \n");
}

TEST_F(ReportingTest, ListsTheFilesThatAreAskedFor) {
  EXPECT_EQ(Help(-1), "");
  FLAGS_version = true;
  EXPECT_THAT(Help(0), StartsWith("commandlineflags_completions\nn/a\nBuilt by n/a\n"));
  FLAGS_helpxml = true;
  EXPECT_THAT(Help(), AllOf(HasSubstr("<default>a&lt;b&amp;c</default>"),
                            Not(HasSubstr("test_secret")), EndsWith("</AllFlags>\n")));
  FLAGS_help = true;
  EXPECT_THAT(Help(), AllOf(HasSubstr("\n  Flags from base/commandlineflags.cc:\n"),
                            HasSubstr("-test_markup"), Not(HasSubstr("speech/")),
                            EndsWith("\nTry --helpfull to get a list of all flags.\n")));
  FLAGS_helpon = "none";
  EXPECT_THAT(Help(), EndsWith("\n  No modules matched: use -helpfull\n"));
  FLAGS_helpon = "logging";
  EXPECT_THAT(Help(), AllOf(HasSubstr("-v (verbose level)"), Not(HasSubstr("Flags from base/"))));
  FLAGS_helpfull = true;
  EXPECT_THAT(Help(), AllOf(HasSubstr("\n\n\n  Flags from speech/"), Not(HasSubstr("secret"))));
  FLAGS_helpshort = true;
  EXPECT_THAT(Help(), AllOf(HasSubstr("-tab_completion_word"), Not(HasSubstr("-flagfile"))));
}

TEST_F(ReportingTest, CompletesWords) {
  EXPECT_EQ(Complete("\"--unstr"), "--unstripped_location");
  EXPECT_EQ(Complete("--no_such_flag"), "");

  const std::vector<std::string> help = strings::Split(Complete("--help"), '\n');
  ASSERT_GT(help.size(), 9u);
  const std::string& details = help[0];
  EXPECT_THAT(details, StartsWith("  Details for '--help':"));
  EXPECT_EQ(details.substr(80, 11), "    --help ");
  EXPECT_EQ(details.substr(5 * 80), "    defined: base/commandlineflags_reporting.cc");
  EXPECT_EQ(help[1], " ==========");
  EXPECT_EQ(help[2], "-* Matching package flags *-");
  EXPECT_EQ(help[4], "--helpfull [false] show help on all flags");
  EXPECT_EQ(help[help.size() - 2], "~");
}

TEST_F(ReportingTest, WidensTheSearch) {
  EXPECT_EQ(Complete("on"), "");
  EXPECT_THAT(
      Complete("on?"),
      AllOf(HasSubstr("--tab_completion_columns [80] Number of columns to use in output for "
                      "tab co...\n"),
            Not(HasSubstr("--undefok"))));
  EXPECT_THAT(Complete("flags_completions??"),
              HasSubstr("--tab_completion_word [''] If non-empty"));
  EXPECT_THAT(Complete("verbose level???+"), HasSubstr("--v [0] verbose level\n"));
  FLAGS_tab_completion_columns = 0;
  EXPECT_THAT(Complete("help"), HasSubstr("Details for"));
}

}  // namespace
