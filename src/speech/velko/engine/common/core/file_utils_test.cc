#include "speech/velko/engine/common/core/file_utils.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "speech/tts/engine/memory_file_resource.h"

namespace speech::velko::file_utils {
namespace {

using std::string;

TEST(FileUtils, Paths) {
  const struct {
    const char *path, *folder, *name;
  } cases[] = {
      {"a/b/c.cc", "a/b/", "c.cc"},
      {"c.cc", "c.cc", "c.cc"},
      {"a/b/", "a/b/", "a/b/"},
      {"/x", "/", "x"},
      {"", "", ""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Directory(c.path), c.folder);
    EXPECT_EQ(Filename(c.path), c.name);
  }
}

TEST(FileUtils, Basename) {
  const struct {
    const char *path, *extension, *name;
  } cases[] = {
      {"d.d/name.tar.gz", "*", "name.tar"},
      {"d.d/name.tar.gz", "?", "name"},
      {"d/name.tar.gz", "", "name.tar.gz"},
      {"d/name.tar.gz", ".tar", "name"},
      {"d/name.tar.gz", ".x", "name.tar.gz"},
      {"d.d/name", "*", "name"},
      {"dir/", "*", ""},
  };
  for (const auto& c : cases) EXPECT_EQ(Basename(c.path, c.extension), c.name);
}

using TextFile = speech::tts::MemoryFileResourceImpl<speech::tts::SimpleFileResource>;

TEST(FileUtils, TokensOfAFile) {
  const string text = "  ab\t\x01\xc3\xa9\x7f" + string(8200, 'x') + " cd";
  TextFile file(text.data(), text.size());
  EXPECT_EQ(GetToken(&file), "ab");
  EXPECT_EQ(GetToken(&file), "\xc3\xa9");
  EXPECT_EQ(GetToken(&file), string(8192, 'x'));
  EXPECT_EQ(GetToken(&file), string(8, 'x'));
  EXPECT_EQ(GetToken(&file), "cd");
  EXPECT_EQ(GetToken(&file), "");
}

TEST(FileUtils, LinesOfAFile) {
  string text;
  const size_t lengths[] = {2046, 2047, 2048, 5000, 0, 1};
  for (const size_t length : lengths) text += string(length, 'x') + "\n";
  text += "  a b  \r\nend";
  TextFile file(text.data(), text.size());
  for (const size_t length : lengths) EXPECT_EQ(getline(&file), string(length, 'x'));
  EXPECT_EQ(getline(&file), "a b");
  EXPECT_FALSE(file.eof());
  EXPECT_EQ(getline(&file), "end");
  EXPECT_TRUE(file.eof());
  EXPECT_EQ(getline(&file), "");
}

TEST(FileUtils, Expect) {
  CapturedLog log;
  const string text = "Header Body";
  TextFile file(text.data(), text.size());
  EXPECT_TRUE(Expect("Header", &file));
  EXPECT_FALSE(Expect("Header", &file));
  EXPECT_NE(log.text().find("] Error in reading voice file. Expected 'Header', got 'Body'\n"),
            string::npos);
}

TEST(FileUtils, TokensOfAText) {
  const struct {
    const char *text, *token;
    int consumed;
    bool at_end;
  } cases[] = {
      {"  abc def", "abc", 5, false}, {"abc", "abc", 3, true},
      {"   ", "", 0, true},           {"", "", 0, true},
      {"a\r\nb", "a", 2, false},      {"a\r", "a", 2, false},
      {"a\rb", "a\rb", 3, true},      {"\r", "", 1, false},
  };
  for (const auto& c : cases) {
    string token = "old";
    int consumed = -1;
    EXPECT_EQ(GetTokenFromChars(c.text, &token, &consumed), c.at_end) << c.text;
    EXPECT_EQ(token, c.token);
    EXPECT_EQ(consumed, c.consumed);
  }
}

TEST(FileUtils, LinesOfAText) {
  const struct {
    const char *text, *line;
    int consumed;
    bool at_end;
  } cases[] = {
      {"ab\r\ncd", "ab", 4, false}, {"cd", "", 0, true}, {"\ncd", "", 1, false}, {"", "", 0, true}};
  for (const auto& c : cases) {
    string line = "old";
    int consumed = -1;
    EXPECT_EQ(getlineFromChars(c.text, &line, &consumed), c.at_end) << c.text;
    EXPECT_EQ(line, c.line);
    EXPECT_EQ(consumed, c.consumed);
  }
}

}  // namespace
}  // namespace speech::velko::file_utils
