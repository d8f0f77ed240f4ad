// What the others in a room send, and which of it we receive. Belongs to the room of room.cpp.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>

#include "media/livekit/core.h"
#include "media/room.h"

namespace media::core {

/// Everything is named by the sid of its publication.
class Receiving : public app::Lifetime {
 public:
  /// `stuck` is called when something wanted doesn't come, however often it is asked for; every few seconds, until the
  /// connection has begun anew. If that doesn't help, it isn't called for the same publication again.
  Receiving(std::shared_ptr<Speakers> speakers, std::function<void()> stuck)
      : speakers_(std::move(speakers)), stuck_(std::move(stuck)) {}
  /// From now on nothing is received.
  void stop();

  /// Wishes may come before the publication, and outlive it.
  void want(const std::string& sid, bool wanted);

  // What the server tells.
  void onOffered(const std::string& sid, Handle publication);
  void onWithdrawn(const std::string& sid) { offered_.erase(sid); }
  /// Begins to play it, if it is sound. Puts the track into `publication`.
  void onArrived(pb::OwnedTrack& track, Publication& publication);
  void onStopped(const std::string& sid);
  void onReconnecting() { retrying_.stop(); }
  /// The connection is there again. Asks for all that is wanted and hasn't come.
  void onReconnected();
  /// To be called once a second. Tells whether anything of it has arrived since the last call, and updates
  /// `sent.waiting`.
  bool look(Publication& sent);
  /// Whether the line is so full that everything the server says comes late.
  app::Task<bool> isLate();

 private:
  struct Offered {
    Handle publication, track;
    bool asked = false;  // whether the server was last told that we want it
    std::chrono::steady_clock::time_point missingSince = std::chrono::steady_clock::now(), restsUntil;
    std::shared_ptr<std::atomic<bool>> came = std::make_shared<std::atomic<bool>>();  // anything new
    int turnedFor = 0;  // for how many seconds `Publication::waiting` hasn't fitted
    Stream stream;
    Tap playing;
  };
  void settle();
  void subscribe(Offered& offered, bool wanted);
  void askAgain();
  bool isMissing(const std::string& sid, const Offered& offered) const;
  bool isStuck(const std::string& sid, const Offered& offered) const;
  void wantSize(const std::string& sid, int width, int height);

  const std::shared_ptr<Speakers> speakers_;
  const std::function<void()> stuck_;
  const std::shared_ptr<Core> core_ = Core::get();
  std::map<std::string, Offered> offered_;
  std::set<std::string> wanted_, hopeless_;
  std::map<std::string, std::pair<int, int>> sizes_;  // which the server still has to be told
  app::Timer settling_, retrying_, resizing_;
};

}  // namespace media::core
