// The LiveKit core's ways to the outside. It asks the system for some things that harm the client or that it
// misunderstands: system.cpp answers in the system's place. Nobody else in the process notices.
#pragma once

#include <functional>
#include <future>
#include <string>

#include "toolkit/async/task.h"

namespace media::core {

/// Says where the core is going to join a room, and by what token. There is one room at a time: what was to be done
/// before the core connects to another one isn't done any more.
void setServer(const std::string& url, std::string token);

/// As long as one lives, connections of the core end on which the server is silent. For while it connects anew: before
/// that it waits for the server to end the old one, which may have done so while nothing came through.
class Impatience {
 public:
  Impatience() { endSilent(); }

 private:
  void endSilent();
  app::Timer next_;
};

/// As long as one lives, the core waits before it connects anew: until the server would let us in, and then until this
/// task is done.
class BeforeConnecting : public app::Lifetime {
 public:
  explicit BeforeConnecting(std::function<app::Task<void>()> task);
  ~BeforeConnecting();

  app::Task<void> prepare(std::promise<void> done);

 private:
  const std::function<app::Task<void>()> task_;
};

/// As long as one lives, the core has no connection and gets none.
class Offline {
 public:
  Offline();
  ~Offline();
  Offline(const Offline&) = delete;
};

}  // namespace media::core
