#include "speech/lstm/sharded_step_computation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <vector>

namespace portable_lstm {
namespace {

TEST(Shard, PartsCoverAllItemsOnce) {
  for (const size_t items : {0, 1, 2, 10, 64}) {
    for (const size_t count : {1, 3, 4, 7}) {
      size_t end = 0;
      for (size_t i = 0; i < count; ++i) {
        const Range part = Shard{i, count}.Of(items);
        EXPECT_EQ(part.begin, end);
        EXPECT_EQ(part.end - part.begin, items / count + (i < items % count ? 1 : 0));
        end = part.end;
      }
      EXPECT_EQ(end, items);
    }
  }
}

// No shard returns before all have begun.
class MeetingLayer : public CpuLayerInterface {
 public:
  void PerformStep(int step, const std::vector<int>& slots, const float* input,
                   Shard shard) override {
    std::unique_lock<std::mutex> lock(mutex_);
    EXPECT_EQ(step, 5);
    EXPECT_EQ(slots, std::vector<int>({0, 2}));
    EXPECT_EQ(*input, 1.5f);
    shards.push_back(shard.index);
    all_here_.notify_all();
    all_here_.wait(lock, [&] { return shards.size() == shard.count; });
    ++returned;
  }
  int GetStepCount() const override { return 6; }
  const float* GetOutputBuffer() const override { return nullptr; }

  std::vector<size_t> shards;
  size_t returned = 0;

 private:
  std::mutex mutex_;
  std::condition_variable all_here_;
};

TEST(ShardedStepComputation, ShardsRunAtTheSameTime) {
  const float input = 1.5f;
  for (const size_t threads : {1, 4}) {
    ShardedStepComputation computation(static_cast<int>(threads));
    for (int i = 0; i < 100; ++i) {
      MeetingLayer layer;
      computation.ComputeStep(5, &layer, {0, 2}, &input);
      EXPECT_EQ(layer.returned, threads);
      std::sort(layer.shards.begin(), layer.shards.end());
      for (size_t j = 0; j < threads; ++j) EXPECT_EQ(layer.shards[j], j);
    }
  }
}

}  // namespace
}  // namespace portable_lstm
