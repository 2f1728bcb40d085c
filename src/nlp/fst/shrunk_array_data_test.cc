#include "nlp/fst/shrunk_array_data.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "base/testing/captured_log.h"
#include "base/testing/temp_folder.h"

namespace {

using nlp_fst::internal::ShrunkArrayData;

std::string Written(const std::vector<uint32_t>& values, bool align, const std::string& before) {
  ShrunkArrayData data;
  data.Construct(values);
  std::ostringstream stream(before, std::ios::ate);
  fst::FstWriteOptions options("test");
  options.align = align;
  EXPECT_TRUE(data.Write(stream, options));
  return stream.str();
}

bool Read(std::istream& stream, bool align, uint32_t count, ShrunkArrayData* data,
          fst::FstReadOptions::FileReadMode mode = fst::FstReadOptions::READ,
          const std::string& source = "test") {
  fst::FstHeader header;
  if (align) header.SetFlags(fst::FstHeader::IS_ALIGNED);
  fst::FstReadOptions options(source);
  options.mode = mode;
  return data->Read(stream, options, header, count);
}

TEST(ShrunkArrayData, Layout) {
  const std::string expected(
      "\x08\0\0\0\0\0\0\0"
      "\3\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0"
      "\x50\x0b\0\0\0\0\0\0",
      32);
  EXPECT_EQ(Written({0, 2, 5, 5}, false, "x"), "x" + expected);

  const std::string aligned = Written({0, 2, 5, 5}, true, "x");
  EXPECT_EQ(aligned, "x" + std::string(15, '\0') + expected.substr(0, 8) + std::string(8, '\0') +
                         expected.substr(8));
}

TEST(ShrunkArrayData, ReadsOrMaps) {
  const std::vector<uint32_t> values = {7, 100000, 7, 7, 4294967295, 0};
  const TempFolder folder;
  const std::string name = folder.Write("data", Written(values, true, ""));
  for (const auto mode : {fst::FstReadOptions::READ, fst::FstReadOptions::MAP}) {
    std::ifstream stream(name);
    ShrunkArrayData data;
    ASSERT_TRUE(Read(stream, true, values.size(), &data, mode, name));
    for (size_t i = 0; i < values.size(); ++i) EXPECT_EQ(data.Get(i), values[i]);
    EXPECT_EQ(stream.peek(), EOF);
  }
}

TEST(ShrunkArrayData, RefusesWhatIsCutOffOrDamaged) {
  const std::string bytes = Written({0, 2, 5, 5}, false, "");
  const auto with = [&](size_t position, char byte) {
    std::string changed = bytes;
    changed[position] = byte;
    return changed;
  };
  const struct {
    std::string bytes;
    bool align;
    uint32_t count;
    const char* message;
  } cases[] = {
      {bytes.substr(0, 7), false, 4, "Read: Failed to read size of region: test"},
      {bytes.substr(0, 20), false, 4, "Read: Read failed: test"},
      {bytes.substr(0, 31), false, 4, "Read: Read failed: test"},
      {bytes.substr(0, 12), true, 4, "Read: Alignment failed: test"},
      {with(7, '\x80'), false, 4, "Read: Read failed: test"},     // size below 0
      {with(6, '\x10'), false, 4, "Read: Read failed: test"},     // 2^52 bytes
      {bytes, false, 22, "Read: Damaged region: test"},           // 22 x 3 bits
      {with(8, '\x7f'), false, 4, "Read: Damaged region: test"},  // 127 bits each
  };
  for (const auto& c : cases) {
    const CapturedLog log;
    std::istringstream stream(c.bytes);
    ShrunkArrayData data;
    EXPECT_FALSE(Read(stream, c.align, c.count, &data));
    EXPECT_EQ(log.text(), "ERROR: " + std::string(c.message) + "\n");
  }
}

}  // namespace
