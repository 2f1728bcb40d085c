#include "speech/velko/engine/unit_selection/core/flexible/distance_table.h"

#include <gtest/gtest.h>

#include "base/file.h"
#include "base/testing/captured_log.h"
#include "base/testing/temp_folder.h"
#include "speech/velko/engine/common/core/testing/saved_record.h"
#include "speech/velko/engine/unit_selection/core/flexible/vq_data_set.h"

namespace speech::velko {
namespace {

DistanceTable ThreeThings() {
  DistanceTable table(3);
  EXPECT_TRUE(table.SetDistance(0, 1, 1.26f) && table.SetDistance(0, 2, -2) &&
              table.SetDistance(1, 2, 30));
  return table;
}

TEST(DistanceTable, KnowsTheDistanceOfAnyTwoThings) {
  DistanceTable table = ThreeThings();
  EXPECT_EQ(table.GetDistance(2, 1), 30);
  EXPECT_EQ(table.GetDistance(1, 1), 0);
  EXPECT_EQ(table.GetDistance(0, 3), 0);
  EXPECT_FALSE(table.SetDistance(2, 0, 5));
  EXPECT_FALSE(table.SetDistance(0, 3, 5));

  const ScaledDistanceMatrix matrix = table.CreateScaledDistanceMatrix(2);
  EXPECT_EQ(matrix.At(1, 2), 60);
  EXPECT_EQ(matrix.At(1, 0), 3);
}

TEST(DistanceTable, IsText) {
  const std::string text = SavedBytes([](auto* file) {
    WriteMFCDistanceTablesAscii({{"cep", ThreeThings()}, {"one", DistanceTable(1)}}, file);
    return true;
  });
  EXPECT_EQ(text,
            "<DISTANCE_TABLES> 2\n"
            "   <TABLE> cep 3\n 1.26 -2.00 \n30.00 \n   <END_TABLE>\n"
            "   <TABLE> one 1\n   <END_TABLE>\n"
            "<END_DISTANCE_TABLES>\n");

  const std::string tables_text = text.substr(text.find("   <TABLE>"));
  MemoryFile file(tables_text.data(), tables_text.size());
  DistanceTables tables;
  ASSERT_TRUE(ReadMFCDistanceTablesAscii(&file, 2, &tables));
  EXPECT_EQ(tables["cep"].GetDistance(0, 1), 1.3f);
  EXPECT_EQ(tables["cep"].GetDistance(0, 2), 0);
  EXPECT_EQ(tables["cep"].GetDistance(1, 2), 25.5f);
  EXPECT_EQ(tables["one"].size(), 1u);

  const CapturedLog log;
  for (const std::string damaged : {"<TABLE> cep 2000000000 1 ", "<TABLE> cep -3 1 2 3 ", "cep"}) {
    MemoryFile damaged_file(damaged.data(), damaged.size());
    EXPECT_FALSE(ReadMFCDistanceTablesAscii(&damaged_file, 1, &tables)) << damaged;
  }
}

TEST(VQDataSet, IsReadAsItWasWritten) {
  const CapturedLog log;
  const TempFolder folder;
  const std::string path = folder.Path("vectors");
  const std::vector<std::vector<float>> vectors = {{1, 2, 3}, {4, 5, 6}};
  ASSERT_TRUE(WriteVQDataSet(path, vectors));
  std::string bytes;
  ASSERT_TRUE(file::ReadFileToString(path, &bytes));
  EXPECT_EQ(bytes, Bytes<uint32_t>({2, 3}) + Bytes<float>({1, 2, 3, 4, 5, 6}));
  std::vector<std::vector<float>> read;
  EXPECT_TRUE(ReadVQDataSet(path, &read));
  EXPECT_EQ(read, vectors);

  EXPECT_FALSE(ReadVQDataSet(folder.Write("cut", bytes.substr(0, 31)), &read));
  EXPECT_FALSE(ReadVQDataSet(folder.Write("huge", Bytes<uint32_t>({4000000000u, 0})), &read));
  EXPECT_FALSE(WriteVQDataSet(path, {{1}, {1, 2}}));
}

}  // namespace
}  // namespace speech::velko
