#include "speech/ardel3/core/thread.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <functional>
#include <stdexcept>

#include "base/testing/captured_log.h"
#include "speech/ardel3/core/mutex.h"
#include "speech/ardel3/core/status_codes.h"

namespace ardel {
namespace {

class FunctionThread : public Thread {
 public:
  explicit FunctionThread(std::function<Res()> function) : function_(std::move(function)) {}
  Res Run() override { return function_(); }

 private:
  const std::function<Res()> function_;
};

TEST(Thread, JoinReturnsWhatRunReturned) {
  Thread idle;
  EXPECT_TRUE(idle.Start().ok());
  EXPECT_EQ(idle.Join().code(), 0);

  FunctionThread failing([] { return Res(-5, "broken"); });
  EXPECT_TRUE(failing.Join().ok()) << "was never started";
  EXPECT_TRUE(failing.Start().ok());
  for (int i = 0; i < 2; ++i) {
    const Res status = failing.Join();
    EXPECT_EQ(status.code(), -5);
    EXPECT_STREQ(status.message(), "broken");
  }
}

TEST(Thread, ExceptionsAreFailures) {
  FunctionThread throwing([]() -> Res { throw std::length_error("too long"); });
  EXPECT_TRUE(throwing.Start().ok());
  const Res status = throwing.Join();
  EXPECT_EQ(status.code(), GENERIC_STREAM_FAILURE);
  EXPECT_STREQ(status.message(), "too long");
}

TEST(Thread, ReportsThatItCannotStart) {
  pthread_attr_t former, impossible;
  ASSERT_EQ(pthread_getattr_default_np(&former), 0);
  ASSERT_EQ(pthread_attr_init(&impossible), 0);
  ASSERT_EQ(pthread_attr_setstacksize(&impossible, SIZE_MAX / 4 * 3), 0);
  ASSERT_EQ(pthread_setattr_default_np(&impossible), 0);
  CapturedLog log;
  bool ran = false;
  FunctionThread thread([&] {
    ran = true;
    return Res();
  });
  const Res status = thread.Start();
  ASSERT_EQ(pthread_setattr_default_np(&former), 0);

  EXPECT_EQ(status.code(), CREATE_THREAD_FAILED);
  EXPECT_STREQ(status.message(), "Resource temporarily unavailable");
  EXPECT_EQ(log.text(), "ERROR: Thread create failed: Resource temporarily unavailable\n");
  EXPECT_TRUE(thread.Join().ok());
  EXPECT_FALSE(ran);
}

TEST(Thread, ReportsThatItCannotJoin) {
  Res status;
  FunctionThread* self;
  FunctionThread thread([&] {
    status = self->Join();
    return Res();
  });
  self = &thread;
  ASSERT_TRUE(thread.Start().ok());
  EXPECT_TRUE(thread.Join().ok());
  EXPECT_EQ(status.code(), JOIN_THREAD_FAILED);
  EXPECT_STREQ(status.message(), "Resource deadlock avoided");
}

TEST(Condition, SignalWakesOneWaiterAndBroadcastAll) {
  Mutex mutex;
  Condition changed, woken;
  int waiting = 0, tickets = 0;
  const auto wait_for_ticket = [&] {
    const MutexLock lock(&mutex);
    ++waiting;
    woken.Signal();
    while (tickets == 0) changed.Wait(&mutex);
    --tickets;
    --waiting;
    woken.Signal();
    return Res();
  };
  FunctionThread first(wait_for_ticket), second(wait_for_ticket), third(wait_for_ticket);
  for (Thread* thread : {&first, &second, &third}) ASSERT_TRUE(thread->Start().ok());
  {
    const MutexLock lock(&mutex);
    while (waiting < 3) woken.Wait(&mutex);
    tickets = 1;
    changed.Signal();
    while (waiting > 2) woken.Wait(&mutex);
    tickets = 2;
    changed.Broadcast();
  }
  for (Thread* thread : {&first, &second, &third}) EXPECT_TRUE(thread->Join().ok());
  EXPECT_EQ(tickets, 0);
}

TEST(MutexDeathTest, DestroyedWhileLocked) {
  EXPECT_EXIT(
      {
        Mutex mutex;
        mutex.Lock();
      },
      testing::ExitedWithCode(1),
      "FATAL: Check failed: pthread_mutex_destroy\\(&mutex_\\)==0 16==0");
}

}  // namespace
}  // namespace ardel
