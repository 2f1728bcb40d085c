#include "speech/velko/engine/hmm/core/io_section_tags.h"

#include <gtest/gtest.h>

#include "base/testing/captured_log.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"

namespace speech::velko::hmm {
namespace {

TEST(IoSectionTagsTest, WritesMultiplesOfFourBytes) {
  const std::string text = SavedBytes([](speech::tts::FileResource* file) {
    WriteTextTag(file, MakeOpenTag("DSP"));
    WriteTextSection(file, "SAMPLE-RATE", 4000000000u);
    WriteTextSection(file, "FREQ-WARPING", 0.42f);
    WriteTextSection(file, "", "");
    WriteTextTag(file, MakeCloseTag("MODELS"));
    return true;
  });
  EXPECT_EQ(text,
            "      <DSP>\n"
            "    <SAMPLE-RATE>\n4000000000\n</SAMPLE-RATE>\n"
            "   <FREQ-WARPING>\n0.420\n</FREQ-WARPING>\n"
            "    <>\n\n</>\n"
            "      </MODELS>\n");
}

TEST(IoSectionTagsTest, ReadsTrimmedLinesUpToTheClosingTag) {
  const struct {
    std::string text, value;
  } kCases[] = {
      {"   <A>\none\n</A>\nrest", "one"},
      {"<A> \t one \r\n\n  two\r\n  </A>\t\r\nrest", "one\n\ntwo"},
      {"<A>\n\n</A>\nrest", ""},
      {"<A>\n<A>\n</A>\nrest", "<A>"},
  };
  for (const auto& c : kCases) {
    MemoryFile file(c.text.data(), c.text.size());
    std::string value;
    EXPECT_TRUE(ReadTextSection(&file, "A", &value, true)) << c.text;
    EXPECT_EQ(value, c.value);
    EXPECT_EQ(file.get_char(), 'r');
  }
}

TEST(IoSectionTagsTest, ReadsNumbersAsFarAsTheyGo) {
  const std::string text =
      "<I>\n4294967295\n</I>\n<I>\n12abc\n</I>\n<I>\nabc\n</I>\n"
      "<F>\n0.41999\n</F>\nrest";
  MemoryFile file(text.data(), text.size());
  uint32_t number;
  for (const uint32_t expected : {4294967295u, 12u, 0u}) {
    EXPECT_TRUE(ReadTextSection(&file, "I", &number, true));
    EXPECT_EQ(number, expected);
  }
  float fraction;
  EXPECT_TRUE(ReadTextSection(&file, "F", &fraction, true));
  EXPECT_EQ(fraction, 0.41999f);
}

TEST(IoSectionTagsTest, RefusesWhatIsNoSection) {
  for (const bool report_missing : {false, true}) {
    const struct {
      std::string text, message;
    } kCases[] = {
        {"<B>\n1\n</B>\nrest", report_missing ? "Opening tag \"A\" not found" : ""},
        {"<A>\n1\n", "Closing tag \"A\" not found"},
        {"<A>\n1\n</A>", "Closing tag \"A\" not found"},
    };
    for (const auto& c : kCases) {
      MemoryFile file(c.text.data(), c.text.size());
      const CapturedLog log;
      uint32_t value = 7;
      EXPECT_FALSE(ReadTextSection(&file, "A", &value, report_missing)) << c.text;
      EXPECT_EQ(value, 7u);
      EXPECT_NE(log.text().find(c.message), std::string::npos) << log.text();
      EXPECT_EQ(log.text().empty(), c.message.empty());
    }
  }
}

}  // namespace
}  // namespace speech::velko::hmm
