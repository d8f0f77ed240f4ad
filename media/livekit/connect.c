// After a change of network nothing gets through any more on the connections that there are, but the system gives them
// up only after a quarter of an hour. The LiveKit core waits for the end of its old connection to the server before it
// makes a new one, and also when a room is left: no reconnection ever began, and rooms that were left kept all that
// they had. So its connections end when ten seconds go by without an answer. Those of all others stay as they are.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

void livekit_ffi_dispose(void);

int connect(int descriptor, const struct sockaddr* address, socklen_t size) {
  Dl_info core, caller;
  if (dladdr((void*)livekit_ffi_dispose, &core) && dladdr(__builtin_return_address(0), &caller) &&
      caller.dli_fbase == core.dli_fbase) {
    const unsigned milliseconds = 10000;
    setsockopt(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &milliseconds, sizeof milliseconds);
  }
  const __typeof__(&connect) next = dlsym(RTLD_NEXT, "connect");
  return next(descriptor, address, size);
}
