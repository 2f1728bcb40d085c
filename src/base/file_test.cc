#include "base/file.h"

#include <gtest/gtest.h>

#include "base/testing/temp_folder.h"

namespace {

TEST(FileTest, JoinsPaths) {
  const struct {
    std::string a, b, joined, respecting_absolute;
  } cases[] = {
      {"a", "b", "a/b", "a/b"},     {"a/", "b", "a/b", "a/b"},
      {"a", "/b", "a/b", "/b"},     {"a/", "/b", "a/b", "/b"},
      {"a/", "//b", "a//b", "//b"}, {"", "a", "a", "a"},
      {"a", "", "a", "a"},          {"", "", "", ""},
      {"/", "a", "/a", "/a"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(file::JoinPath(c.a, c.b), c.joined);
    EXPECT_EQ(file::JoinPathRespectAbsolute(c.a, c.b), c.respecting_absolute);
  }
  EXPECT_EQ(file::JoinPath("/data", "", "voice/x.bin", ""), "/data/voice/x.bin");
  EXPECT_EQ(file::JoinPathRespectAbsolute("a", "/b", "c"), "/b/c");
}

TEST(FileTest, TakesPathsApart) {
  const struct {
    std::string path, folder, name;
  } cases[] = {{"a/b/c", "a/b", "c"}, {"a/", "a", ""}, {"/abc", "", "abc"}, {"abc", "", "abc"}};
  for (const auto& c : cases) {
    EXPECT_EQ(file::Dirname(c.path), c.folder);
    EXPECT_EQ(file::Basename(c.path), c.name);
  }
  EXPECT_TRUE(file::IsAbsolutePath("/"));
  EXPECT_FALSE(file::IsAbsolutePath(""));
}

TEST(FileTest, WritesAndReadsWholeFiles) {
  const TempFolder folder;
  const std::string path = folder.Path("data");
  std::string data(100000, '\n');
  data[5] = '\0';
  for (const std::string& text : {data, std::string()}) {
    EXPECT_TRUE(file::SetContents(path, text, file::Defaults()).ok);
    std::string content = "old";
    EXPECT_TRUE(file::GetContents(path, &content, file::Defaults()).ok);
    EXPECT_EQ(content, text);
  }
  EXPECT_TRUE(file::Exists(folder.Path(""), file::Defaults()).ok);
  EXPECT_TRUE(file::IsDirectory(folder.Path(""), file::Defaults()).ok);
  EXPECT_FALSE(file::IsDirectory(path, file::Defaults()).ok);
  EXPECT_TRUE(File::Readable(path));
  EXPECT_FALSE(File::Readable(path + "x"));
}

TEST(FileTest, ReportsFailures) {
  const TempFolder folder;
  std::string content = "old";
  EXPECT_FALSE(file::ReadFileToString(folder.Path("missing"), &content));
  EXPECT_FALSE(file::ReadFileToString(folder.Path(""), &content));  // opens, but can't be read
  EXPECT_EQ(content, "old");
  EXPECT_FALSE(file::WriteStringToFile("x", folder.Path("missing/x")));
  EXPECT_FALSE(file::WriteStringToFile("x", "/dev/full"));
  EXPECT_EXIT(file::ReadFileToStringOrDie("/missing", &content), testing::ExitedWithCode(1),
              "FATAL: Check failed: ReadFileToString\\(filename, output\\)file_name: /missing");
}

}  // namespace
