// Runnable: work that can be asked to stop. Thread: work on a thread of its own.

#ifndef SPEECH_ARDEL3_CORE_THREAD_H_
#define SPEECH_ARDEL3_CORE_THREAD_H_

#include <pthread.h>

#include <atomic>
#include <exception>
#include <functional>

#include "base/status.h"
#include "speech/ardel3/core/object.h"
#include "speech/ardel3/core/status_codes.h"

namespace ardel {

// The engine doesn't throw, but what it calls may, if only for want of memory. Where somebody waits
// for the result, or nobody stands above, the work goes through here: what it throws becomes its
// status.
template <typename Work>
Res RunSafely(const Work& work) {
  try {
    return work();
  } catch (const std::exception& exception) {
    return Res(GENERIC_STREAM_FAILURE, exception.what());
  } catch (...) {
    return Res(GENERIC_STREAM_FAILURE, "unknown exception");
  }
}

// The same for work that tells whether it succeeded. What it throws is logged, and a failure.
bool SucceedsSafely(const std::function<bool()>& work);

class Runnable : public Object {
 public:
  virtual Res Run() = 0;

  // Asks the work to stop. Long work looks at IsInterrupted() now and then.
  void Interrupt() { interrupted_ = true; }
  bool IsInterrupted() const { return interrupted_; }

 private:
  std::atomic<bool> interrupted_{false};
};

// Derive from it and override Run(), which the new thread executes. The owner joins a
// started thread before destroying the object.
class Thread : public Runnable {
 public:
  Res Run() override { return Res(); }

  Res Start();

  // Waits until Run() has returned, and returns its result. A thread that was not started,
  // or was joined before, is not waited for: the result is that of the last run, or success.
  Res Join();

 private:
  static void* RunThread(void* thread);

  pthread_t thread_;
  bool joinable_ = false;
  Res result_;
};

}  // namespace ardel

#endif  // SPEECH_ARDEL3_CORE_THREAD_H_
