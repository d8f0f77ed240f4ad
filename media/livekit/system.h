// The LiveKit core's ways to the outside. It asks the system for some things that harm the client or that it
// misunderstands: system.cpp answers in the system's place. Nobody else in the process notices.
#pragma once

#include <functional>
#include <string>

#include "toolkit/async/task.h"

namespace media::core {

/// Says where the core is going to connect, so that it gets the right proxy for that.
void setServer(const std::string& url);

/// As long as one lives, connections of the core end on which the server is silent. For while it connects anew: before
/// that it waits for the server to end the old one, which may have done so while nothing came through.
class Impatience {
 public:
  Impatience() { endSilent(); }

 private:
  void endSilent();
  app::Timer next_;
};

/// As long as one lives, the core waits before it connects until the server can be reached, and then until this is done
/// on the main thread, or for three seconds.
class BeforeConnecting {
 public:
  explicit BeforeConnecting(std::function<app::Task<void>()> task);
  ~BeforeConnecting();
  BeforeConnecting(const BeforeConnecting&) = delete;
};

/// As long as one lives, the core has no connection and gets none.
class Offline {
 public:
  Offline();
  ~Offline();
  Offline(const Offline&) = delete;
};

}  // namespace media::core
