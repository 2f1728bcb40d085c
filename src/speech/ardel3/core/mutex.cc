#include "speech/ardel3/core/mutex.h"

#include "speech/portable/compat/logging.h"

namespace ardel {

Mutex::Mutex() { CHECK_EQ(pthread_mutex_init(&mutex_, NULL), 0); }
Mutex::~Mutex() { CHECK_EQ(pthread_mutex_destroy(&mutex_), 0); }
void Mutex::Lock() { CHECK_EQ(pthread_mutex_lock(&mutex_), 0); }
void Mutex::Unlock() { CHECK_EQ(pthread_mutex_unlock(&mutex_), 0); }

Condition::Condition() { CHECK_EQ(pthread_cond_init(&cond_, NULL), 0); }
Condition::~Condition() { CHECK_EQ(pthread_cond_destroy(&cond_), 0); }
void Condition::Wait(Mutex* mutex) { CHECK_EQ(pthread_cond_wait(&cond_, &mutex->mutex_), 0); }
void Condition::Signal() { CHECK_EQ(pthread_cond_signal(&cond_), 0); }
void Condition::Broadcast() { CHECK_EQ(pthread_cond_broadcast(&cond_), 0); }

}  // namespace ardel
