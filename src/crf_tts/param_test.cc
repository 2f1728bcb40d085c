#include "crf_tts/param.h"

#include <gtest/gtest.h>

#include "base/testing/temp_folder.h"

namespace crf_tts {
namespace {

TEST(ParamTest, ReadsOptions) {
  const struct {
    const char *arg, *option, *value;
  } cases[] = {
      {"", "nbest", "0"},
      {"", "model", ""},
      {"  -m   model\t-v3 ", "model", "model"},
      {"-v3", "verbose", "3"},
      {"-v 3", "verbose", "3"},
      {"-version", "verbose", "ersion"},
      {"--version", "version", "1"},
      {"--nbest 2", "nbest", "2"},
      {"--nbest=2", "nbest", "2"},
      {"-n 2 -n 4", "nbest", "4"},
      {"- a -- -n 3 b", "nbest", "0"},
  };
  for (const auto& c : cases) {
    Param param;
    ASSERT_TRUE(param.open(c.arg, long_options)) << param.what();
    EXPECT_EQ(param.get<std::string>(c.option), c.value) << c.arg;
  }
  Param param;
  ASSERT_TRUE(param.open("x -c 0.5 - y -n 5x -- z", long_options));
  EXPECT_EQ(param.rest_args(), std::vector<std::string>({"x", "y"}));
  EXPECT_EQ(param.get<double>("cost-factor"), 0.5);
  EXPECT_EQ(param.get<int>("nbest"), 0);
  EXPECT_EQ(param.help_version(), 1);
}

TEST(ParamTest, ExplainsErrors) {
  const std::pair<const char*, const char*> cases[] = {
      {"--mod", "unrecognized option `--mod`"},
      {"-x", "unrecognized option `-x`"},
      {"-m", "`-m` requires an argument"},
      {"--model= x", "`--model=` requires an argument"},
      {"--help=yes", "`--help=yes` doesn't allow an argument"},
      {"-hx", "`-hx` doesn't allow an argument"},
  };
  for (const auto& [arg, error] : cases) {
    Param param;
    EXPECT_FALSE(param.open(arg, long_options));
    EXPECT_EQ(param.what(), error);
  }
}

TEST(ParamTest, LoadsSettingsThatAreNew) {
  const TempFolder folder;
  Param param;
  param.set("b", 1);
  EXPECT_TRUE(param.load(folder.Write("a", "; x=1\n#y=1\n\na = b c \na=z\nb=2\n")));
  EXPECT_EQ(param.get<std::string>("a"), "b c ");
  EXPECT_EQ(param.get<int>("b"), 1);
  EXPECT_FALSE(param.load(folder.Write("b", "abc\n")));
  EXPECT_NE(param.what().find("[pos != std::string::npos] format error: abc"), std::string::npos);
  EXPECT_FALSE(param.load(folder.Path("")));  // the folder itself
}

TEST(ParamTest, DescribesOptionsInColumns) {
  Param param;
  ASSERT_TRUE(param.open("", long_options));
  EXPECT_NE(param.help().find("\nUsage: crf_tts [options] files\n"), std::string::npos);
  EXPECT_NE(param.help().find("\n -n, --nbest=INT          output n-best results\n"),
            std::string::npos);
  EXPECT_NE(param.help().find("\n -c, --cost-factor=FLOAT  set cost factor\n"), std::string::npos);
  EXPECT_EQ(param.version(), "crf_tts of 1.0\n");
}

}  // namespace
}  // namespace crf_tts
