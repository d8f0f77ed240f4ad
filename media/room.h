// A room of the media server: who is in it, what they send, and what we send.
//
//   room_ = media::Room::create({.changed = [this] { show(room_->participants()); }, ...});
//   co_await room_->connect(url, token);
//   co_await room_->publish(media::Source::camera, camera_->track(), {.width = 1280, ...});
//
// Main thread only. Participants are records that never change: when something about somebody is new, there is a new
// record. So comparing pointers shows what to draw again.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace media {

class Speakers;

enum class Source { unknown, camera, microphone, screen, screenAudio };
enum class ConnectionQuality { unknown, lost, poor, good, excellent };

/// Something that a participant sends.
struct Publication {
  std::string sid;
  Source source = Source::unknown;
  bool isVideo = false;
  bool muted = false;
  bool encrypted = false;  // end-to-end: others may understand it, but it never arrives here
  bool waiting = false;    // a camera that is on and wanted, but whose pictures stand still
  // What is being received, or, of our own, sent. Both are null until a track has arrived.
  std::shared_ptr<VideoTrack> video;
  std::shared_ptr<AudioTrack> audio;

  bool arrived() const { return video || audio; }
  bool operator==(const Publication&) const = default;
};

struct Permissions {
  bool publish = true;
  std::vector<Source> sources;  // the only ones that may be published; empty: any

  bool allows(Source source) const;
  bool operator==(const Permissions&) const = default;
};

struct Participant {
  std::string sid, identity, name, metadata;
  bool isLocal = false;
  bool isPhone = false;  // joined by telephone
  bool speaking = false;
  ConnectionQuality quality = ConnectionQuality::unknown;
  Permissions permissions;
  std::vector<Publication> publications;

  /// The first publication of that source, or null.
  const Publication* find(Source source) const;
  bool operator==(const Participant&) const = default;
};
using ParticipantPtr = std::shared_ptr<const Participant>;

/// LiveKit promises to pass on packets up to this size. Those that others send may have 65,000 bytes all the same.
constexpr size_t kLargestPacket = 15'000;

struct DataPacket {
  std::string topic;
  std::string sender;  // identity; empty if the server sent it
  std::string data;
};

enum class VideoCodec { vp8, h264, av1, vp9, h265 };

struct VideoSending {
  int width = 1280, height = 720, fps = 30;  // the size may change later
  int maxBitrate = 1'700'000;
  bool simulcast = true;  // smaller sizes as well, for those who need no more
  VideoCodec codec = VideoCodec::vp8;
};

/// What was sent to the others, as the senders count it.
struct SendStats {
  struct Layer {  // one size of a picture
    std::string rid;
    int width = 0, height = 0;
    double fps = 0;
    std::string limitedBy;  // "none", "cpu", "bandwidth" or "other"
  };
  std::vector<Layer> layers;
  uint64_t bytes = 0;
  std::string codec;  // as "video/VP8"
};

/// The media server refused, could not be reached or did not answer in time.
struct RoomError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Call this before main() ends. If a room was left just now, it waits up to a second until the server knows. Rooms and
/// sound don't work afterwards.
void finish();

/// Joined once and left once. Destroying it leaves, too, in the background.
class Room {
 public:
  enum class End {
    connectionLost,  // also when it could not be restored in time
    roomDeleted,
    removed,
    joinedElsewhere,
    sessionExpired,
    serverShutdown,
  };

  /// These are in place before the room connects, so that nothing is missed.
  struct Events {
    std::function<void()> changed = [] {};  // participants() has changed; one call for several changes
    std::function<void()> reconnecting = [] {}, reconnected = [] {};
    /// Whether we may still come back. If not, the room ends as joinedElsewhere: the server would let us in all the
    /// same, and throw out the device that has taken our place. Also asked after the room was left.
    std::function<app::Task<bool>()> mayReturn = []() -> app::Task<bool> { co_return true; };
    /// The server has probably forgotten us, and let us in again by the same token: with the name, metadata and
    /// permissions of the first time.
    std::function<void()> readmitted = [] {};
    std::function<void(End)> ended = [](End) {};  // by itself; not after disconnect()
    std::function<void(const DataPacket&)> data = [](const DataPacket&) {};
    /// Somebody new can receive data now; gives their identity. People who were there before us could already.
    std::function<void(const std::string&)> canReceive = [](const std::string&) {};
    std::function<void(bool)> recording = [](bool) {};
    /// The server muted or ended something of ours; its gate must close.
    std::function<void(Source)> endedByServer = [](Source) {};
  };
  /// The others are heard through `speakers`, if any are given.
  static std::shared_ptr<Room> create(Events events, std::shared_ptr<Speakers> speakers = nullptr);
  virtual ~Room() = default;

  /// Throws RoomError.
  virtual app::Task<void> connect(std::string url, std::string token,
                                  std::chrono::milliseconds limit = std::chrono::seconds(9)) = 0;
  /// May be called at any time. A connect() that is still under way fails then. Takes 2 s at most.
  virtual app::Task<void> disconnect() = 0;
  virtual bool isConnected() const = 0;  // not while reconnecting

  /// We first, then the others as they came. While reconnecting, the others stay as they were.
  virtual const std::vector<ParticipantPtr>& participants() const = 0;

  /// Whether to receive a publication, given by its sid. Until this is called, it isn't received; after a reconnection,
  /// the last call still counts. Pictures come in a size that suits the views that show them.
  virtual void want(const std::string& publication, bool wanted) = 0;

  // What we send: one publication of each source. They throw RoomError.
  virtual app::Task<void> publish(Source source, std::shared_ptr<VideoTrack> track, VideoSending how) = 0;
  virtual app::Task<void> publish(Source source, std::shared_ptr<AudioTrack> track, bool muted = false) = 0;
  virtual app::Task<void> unpublish(Source source) = 0;
  /// Takes its pictures from another track from now on. The others notice nothing but the new pictures.
  virtual void replace(Source source, std::shared_ptr<VideoTrack> track) = 0;
  /// Only tells the others. What really keeps sound and pictures back is the gate of the device.
  virtual void setMuted(Source source, bool muted) = 0;
  virtual app::Task<SendStats> sendStats(Source source) = 0;

  /// To everybody, or to those with the given identities. At most kLargestPacket bytes.
  virtual void send(const std::string& topic, std::string data, bool reliable,
                    const std::vector<std::string>& to = {}) = 0;
};

}  // namespace media
