/*
 * Sets the calling thread's name through pthreads; one that is too long changes nothing.
 */
#include "platform/system/thread_name.h"

#include <pthread.h>

namespace platform {

void NameThread(const char* name) { pthread_setname_np(pthread_self(), name); }

}  // namespace platform
