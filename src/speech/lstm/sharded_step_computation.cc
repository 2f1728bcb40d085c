#include "speech/lstm/sharded_step_computation.h"

#include <functional>
#include <utility>

#include "speech/portable/compat/logging.h"

namespace portable_lstm {
namespace {

class ShardedLayerStep : public ardel::Runnable {
 public:
  explicit ShardedLayerStep(std::function<void()> perform_step)
      : perform_step_(std::move(perform_step)) {}

  Res Run() override {
    perform_step_();
    return Res();
  }

 private:
  const std::function<void()> perform_step_;
};

void CheckSuccess(const Res& status) { CHECK(status.ok()) << status; }

}  // namespace

ShardedStepComputation::ShardedStepComputation(int num_threads) : num_threads_(num_threads) {
  CHECK_LT(0, num_threads);
  if (num_threads == 1) return;
  pool_ = std::make_unique<ardel::ThreadPool>(num_threads);
  CheckSuccess(pool_->Start());
}

void ShardedStepComputation::ComputeStep(int step, CpuLayerInterface* layer,
                                         const std::vector<int>& slots, const float* input) {
  if (pool_ == nullptr) return layer->PerformStep(step, slots, input, Shard());

  std::vector<ardel::Future> futures(num_threads_);
  for (size_t i = 0; i < num_threads_; ++i) {
    const auto perform_step = [=, &slots] {
      layer->PerformStep(step, slots, input, Shard{i, num_threads_});
    };
    CheckSuccess(
        pool_->ScheduleWithFuture(std::make_unique<ShardedLayerStep>(perform_step), &futures[i]));
  }
  for (ardel::Future& future : futures) CheckSuccess(future.Wait());
}

}  // namespace portable_lstm
