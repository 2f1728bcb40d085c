#include "speech/velko/engine/hmm/core/dynamic_window.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::velko::hmm {
namespace {

TEST(DynamicWindow, CountsFromTheMiddle) {
  DynamicWindow windows;
  ASSERT_TRUE(windows.InitFromString("1 1\n3.7 -0.5  0 0.5\n2 -1 1"));
  ASSERT_EQ(windows.num_windows(), 3u);
  EXPECT_EQ(windows.left(0), 0);
  EXPECT_EQ(windows.right(0), 0);
  EXPECT_EQ(windows.left(1), -1);
  EXPECT_EQ(windows.right(1), 1);
  EXPECT_EQ(windows.weight(1, -1), -0.5f);
  EXPECT_EQ(windows.left(2), -1);
  EXPECT_EQ(windows.right(2), 0);
  EXPECT_EQ(windows.weight(2, 0), 1.0f);
  EXPECT_EQ(windows.max_right(), 1);
  EXPECT_EQ(windows.max_span(), 2);

  DynamicWindow copy;
  ASSERT_TRUE(copy.InitFromString(windows.ToString()));
  EXPECT_TRUE(copy.Equals(windows, 0));
  ASSERT_TRUE(copy.InitFromString("1 1\n3 -0.5 0 0.6\n2 -1 1"));
  EXPECT_TRUE(copy.Equals(windows, 0.11f));
  EXPECT_FALSE(copy.Equals(windows, 0.09f));
}

TEST(DynamicWindow, RefusesWrongCounts) {
  const CapturedLog log;
  std::string wide = "503";
  for (int i = 0; i < 503; ++i) wide += " 1";
  const std::string texts[] = {"",      "0",         "-1 1",   "1e300 1", "nan 1",
                               "3 1 2", "3 1 2 3 4", "2 1\t2", wide};
  for (const std::string& text : texts) {
    EXPECT_FALSE(DynamicWindow().InitFromString(text)) << text;
  }
}

TEST(DynamicWindow, StreamsHaveTheirOwnSections) {
  const std::string text =
      "<WINDOW-COEFFS>\n<mcp>\n1 1\n3 1 -2 1\n</mcp>\n<lf0>\n1 1\n</lf0>\n</WINDOW-COEFFS>\nrest";
  const std::vector<ModelType> types = {ModelType::kMcp, ModelType::kLf0, ModelType::kDur};
  MemoryFile file(text.data(), text.size());
  DynamicWindows windows;
  ASSERT_TRUE(LoadDynamicWindows(&file, types, &windows));
  EXPECT_EQ(file.get_char(), 'r');
  EXPECT_EQ(windows.size(), 2u);
  EXPECT_EQ(windows[ModelType::kMcp]->num_windows(), 2u);

  const auto save = [&](speech::tts::FileResource* out) {
    return SaveDynamicWindows(windows, types, out);
  };
  const std::string saved = SavedBytes(save);
  MemoryFile saved_file(saved.data(), saved.size());
  DynamicWindows copy;
  ASSERT_TRUE(LoadDynamicWindows(&saved_file, types, &copy));
  EXPECT_TRUE(copy[ModelType::kMcp]->Equals(*windows[ModelType::kMcp], 0));

  const CapturedLog log;
  file.rewind();
  EXPECT_FALSE(LoadDynamicWindows(&file, {ModelType::kMcp, ModelType::kMe}, &copy));
}

}  // namespace
}  // namespace speech::velko::hmm
