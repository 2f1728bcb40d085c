#include "speech/ardel3/pipeline/builtin_streams.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "base/testing/captured_log.h"
#include "speech/ardel3/pipeline/testing/number_stream.h"

namespace ardel {
namespace {

TEST(CopyStream, ReportsThatItHasNoInput) {
  CopyStream stream;
  stream.set_name("x");
  std::shared_ptr<const Object> object;
  CapturedLog log;
  EXPECT_EQ(stream.Read(&object).code(), INITIALIZATION_ERROR);
  EXPECT_EQ(log.text(), "ERROR: CopyStream 'x' not connected\n");
  stream.Connect(std::make_shared<NumberStream>(1));
  EXPECT_TRUE(stream.Read(&object).ok());
  EXPECT_EQ(stream.Read(&object).code(), END_OF_STREAM);
  EXPECT_EQ(NumberIn(object), 0) << "is left alone at the end";
}

// Two writers and three readers share 2,000 numbers; then each reader sees the end.
TEST(DataQueueStream, HandsObjectsBetweenThreads) {
  DataQueueStream stream;
  VectorOutputStream output;
  std::vector<std::thread> readers, writers;
  for (int i = 0; i < 3; ++i) {
    readers.emplace_back([&] {
      std::shared_ptr<const Object> object;
      while (stream.Read(&object).ok()) output.Write(object);
      EXPECT_EQ(stream.Read(&object).code(), END_OF_STREAM);
    });
  }
  for (const int first : {0, 1000}) {
    writers.emplace_back([&stream, first] {
      for (int i = 0; i < 1000; ++i) stream.AddData(std::make_shared<Number>(first + i));
    });
  }
  for (std::thread& thread : writers) thread.join();
  std::this_thread::sleep_for(std::chrono::milliseconds(10));  // now the readers wait for more
  EXPECT_TRUE(stream.Close().ok());
  for (std::thread& thread : readers) thread.join();

  std::vector<int> times_seen(2000);
  for (const auto& object : *output.vector()) ++times_seen[NumberIn(object)];
  EXPECT_EQ(times_seen, std::vector<int>(2000, 1));
}

TEST(DataQueueStream, KeepsTheOrderAndEndsAfterTheLastObject) {
  DataQueueStream stream;
  for (int i = 0; i < 3; ++i) stream.AddData(std::make_shared<Number>(i));
  EXPECT_TRUE(stream.Close().ok());
  EXPECT_TRUE(stream.Close().ok());
  std::shared_ptr<const Object> object;
  for (int i = 0; i < 3; ++i) {
    EXPECT_TRUE(stream.Read(&object).ok());
    EXPECT_EQ(NumberIn(object), i);
  }
  EXPECT_EQ(stream.Read(&object).code(), END_OF_STREAM);
  EXPECT_FALSE(stream.AddData(nullptr));
}

}  // namespace
}  // namespace ardel
