#include "base/status.h"

#include <gtest/gtest.h>

#include <sstream>
#include <thread>
#include <vector>

namespace {

std::string Printed(const Res& status) {
  std::ostringstream out;
  out << status;
  return out.str();
}

TEST(Res, Prints) {
  EXPECT_EQ(Printed(Res()), "*** Success status 0 ***\n");
  EXPECT_EQ(Printed(Res(7)), "*** Success status 7 ***\n");
  EXPECT_EQ(Printed(Res(-5)), "*** Error status -5: <no msg> ***\n");
  EXPECT_EQ(Printed(Res(3, "fine")), "*** Success status 3: fine ***\n");
  EXPECT_EQ(Printed(Res(-5, static_cast<const char*>(nullptr))),
            "*** Error status -5: <no msg> ***\n");
  EXPECT_EQ(Printed(Res(-5, std::string("lost"))), "*** Error status -5: lost ***\n");
}

TEST(Res, CopiesShareTheMessage) {
  Res second;
  const char* text;
  {
    const Res first(-1, "broken");
    text = first.message();
    second = first;
    EXPECT_EQ(second.message(), text);
  }
  EXPECT_STREQ(second.message(), "broken");

  const Res& itself = second;
  second = itself;
  EXPECT_EQ(second.message(), text);

  second = Res();
  EXPECT_TRUE(second.ok());
  EXPECT_STREQ(second.message(), "");
}

TEST(Res, ThreadsShareAMessage) {
  auto original = std::make_unique<Res>(-1, "broken");
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([copy = *original] {
      for (int j = 0; j < 1000; ++j) EXPECT_STREQ(Res(copy).message(), "broken");
    });
  }
  original.reset();
  for (std::thread& thread : threads) thread.join();
}

}  // namespace
