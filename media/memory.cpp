#include "media/memory.h"

#include <malloc.h>

#include <thread>

namespace media {

// Pictures come and go all the time, so there stays room for a few. What is large and finds none,
// as much of an encoder, comes from the system, and goes back when it is freed.
void keepMemoryTogether() {
  mallopt(M_ARENA_MAX, 2);
  mallopt(M_MMAP_THRESHOLD, 1 << 20);
  mallopt(M_TRIM_THRESHOLD, 8 << 20);
}

// It takes up to 30 ms.
void giveMemoryBack() {
  std::thread([] { malloc_trim(0); }).detach();
}

}  // namespace media
