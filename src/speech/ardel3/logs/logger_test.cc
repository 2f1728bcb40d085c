#include "speech/ardel3/logs/logger.h"

#include <gtest/gtest.h>

#include "speech/ardel3/core/params.pb.h"

namespace ardel {
namespace {

class RecordingLogger : public Logger {
 public:
  using Logger::capacity_;
  void Add(const Loggable& event) {
    const MutexLock lock(&mutex_);
    events_.push_back(event);
  }
};

TEST(Logger, GivesOutCopies) {
  RecordingLogger logger;
  EXPECT_EQ(logger.capacity_, 1000);
  EXPECT_TRUE(logger.GetLoggedData().empty());

  Loggable event;
  event.MutableExtension(Params::log_id);
  logger.Add(event);
  logger.GetLoggedData().clear();
  ASSERT_EQ(logger.GetLoggedData().size(), 1u);
  EXPECT_TRUE(logger.GetLoggedData()[0].HasExtension(Params::log_id));
}

}  // namespace
}  // namespace ardel
