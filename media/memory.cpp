#include "media/memory.h"

#include <glib.h>
#include <malloc.h>

#include <thread>

namespace media {

// Pictures come and go all the time, so room for a few of them is kept. Large blocks that don't fit there, such as
// those of an encoder, come from the system, and go back to it when they are freed.
void keepMemoryTogether() {
  mallopt(M_ARENA_MAX, 2);
  mallopt(M_MMAP_THRESHOLD, 1 << 20);
  mallopt(M_TRIM_THRESHOLD, 8 << 20);
}

void giveMemoryBackSoon() {
  static guint planned = 0;
  if (planned) g_source_remove(planned);
  const auto give = +[](gpointer) -> gboolean {
    planned = 0;
    std::thread([] { malloc_trim(0); }).detach();  // it takes up to 30 ms
    return G_SOURCE_REMOVE;
  };
  planned = g_timeout_add_seconds(4, give, nullptr);
}

}  // namespace media
