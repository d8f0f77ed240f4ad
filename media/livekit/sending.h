// What we send to a room: one publication of each source, and data. Belongs to the room of
// room.cpp.
#pragma once

#include <atomic>
#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "media/livekit/core.h"
#include "media/room.h"

namespace media::core {

/// Functions that media/room.h has, too, do what it says there.
class Sending : public std::enable_shared_from_this<Sending> {
 public:
  /// `changed` is called when publications() has.
  explicit Sending(std::function<void()> changed) : changed_(std::move(changed)) {}
  void start(Handle self) { self_ = std::move(self); }
  /// From now on nothing leaves, and `changed` isn't called any more.
  void stop();

  std::vector<Publication> publications() const;
  app::Task<void> publish(Source source, std::shared_ptr<VideoTrack> track, VideoSending how);
  app::Task<void> publish(Source source, std::shared_ptr<AudioTrack> track, bool muted);
  app::Task<void> unpublish(Source source);
  void replace(Source source, std::shared_ptr<VideoTrack> track);
  void setMuted(Source source, bool muted);
  /// Until onReconnected() the others are told nothing of what is muted.
  void onReconnecting() { isAway_ = true; }
  void onReconnected();
  app::Task<SendStats> stats(Source source);
  void send(const std::string& topic, const std::string& data, bool reliable, const std::vector<std::string>& to);

  // What the server tells of our publications, by their sids.
  /// Gives the source if this is news.
  std::optional<Source> onMuted(const std::string& sid, bool muted);
  void onUnpublished(const std::string& sid);
  void onRepublished(const std::string& sid, const std::string& next);

 private:
  struct Sent {
    Handle source, track, publication;
    Publication shown;
    /// Pictures of a muted track would arrive black, and be seen for a moment when it is on again.
    std::shared_ptr<std::atomic<bool>> muted = std::make_shared<std::atomic<bool>>(false);
    std::shared_ptr<std::atomic<int>> dots = std::make_shared<std::atomic<int>>(0);  // pixels of the blur sent instead
    bool told = false;                                        // whether it is muted, as the core knows it
    std::chrono::steady_clock::time_point toldAt{}, setAt{};  // when the core was told, and when we were
    /// Our own changes that the core still has to report, like those that others make.
    std::deque<bool> reports;
    Tap tap;  // destroyed first
  };
  app::Task<void> announce(std::shared_ptr<Sent> sent, pb::TrackPublishOptions options);
  void onPublished(pb::PublishTrackCallback& reply, std::shared_ptr<Sent> sent);
  app::Task<void> withdraw(std::string sid);
  void feed(Sent& sent, std::shared_ptr<VideoTrack> from);
  void tell(Sent& sent, bool muted);
  void tellWhatIsMuted();
  Sent* find(const std::string& sid);
  void changed() const;

  const std::function<void()> changed_;
  const std::shared_ptr<Core> core_ = Core::get();
  Handle self_;  // the participant that we are; only while we are in the room
  std::map<Source, Sent> sent_;
  std::map<Source, std::weak_ptr<Sent>> coming_;  // pictures that the server has not answered for yet
  bool isAway_ = false;
  app::Timer telling_;
};

}  // namespace media::core
