#include "nlp/fst/compact_label_reachable_data.h"

#include <gtest/gtest.h>

#include <sstream>

#include "base/testing/captured_log.h"

namespace {

template <class Alpha>
using Data = nlp_fst::grm_utils::internal::CompactLabelReachableData<Alpha>;

TEST(CompactLabelReachableData, Layout) {
  Data<uint16_t> data(true);
  data.MutableLabel2Index()->emplace(300, 2);
  data.SetFinalLabel(9);
  data.MutableIntervalSets()->resize(2);
  data.MutableIntervalSets()->front().MutableIntervals()->emplace_back(2, 300);
  std::ostringstream file;
  EXPECT_TRUE(data.Write(file, fst::FstWriteOptions()));
  const std::string bytes(
      "\1\1"
      "\1\0\0\0\0\0\0\0\x2c\1\0\0\2\0\0\0"
      "\x09\0\0\0"
      "\2\0\0\0\0\0\0\0\1\0\2\0\x2c\1\0\0",
      38);
  ASSERT_EQ(file.str(), bytes);

  std::istringstream stream(bytes);
  const std::unique_ptr<Data<uint16_t>> read(Data<uint16_t>::Read(stream, fst::FstReadOptions()));
  ASSERT_NE(read, nullptr);
  EXPECT_TRUE(read->ReachInput());
  EXPECT_EQ(*read->Label2Index(), *data.Label2Index());
  EXPECT_EQ(read->FinalLabel(), 9);
  ASSERT_EQ(read->NumIntervalSets(), 2);
  EXPECT_EQ(read->GetIntervalSet(0), data.GetIntervalSet(0));
  EXPECT_TRUE(read->GetIntervalSet(1).Empty());

  for (size_t size = 0; size < bytes.size(); ++size) {
    std::istringstream cut(bytes.substr(0, size));
    EXPECT_EQ(Data<uint16_t>::Read(cut, fst::FstReadOptions()), nullptr) << size;
  }
}

TEST(CompactLabelReachableData, IntervalsMustFitTheirType) {
  const struct {
    int num_intervals, end;
    bool fits;
  } cases[] = {{255, 255, true}, {256, 255, false}, {1, 256, false}};
  for (const auto& c : cases) {
    const CapturedLog log;
    Data<uint8_t> data(false);
    data.MutableIntervalSets()->resize(1);
    data.MutableIntervalSets()->front().MutableIntervals()->resize(c.num_intervals, {1, c.end});
    std::ostringstream file;
    EXPECT_EQ(data.Write(file, fst::FstWriteOptions()), c.fits);
    EXPECT_EQ(file.good(), c.fits);
    EXPECT_EQ(log.text(), c.fits ? "" : "ERROR: Can't fit interval set into an AlphaType.\n");
  }
}

}  // namespace
