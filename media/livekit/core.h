// LiveKit's native core, to which one talks in messages: requests go in, results and events come
// out. Only the files of media/ that include this know of it.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <unordered_map>
#include <utility>
#include <vector>

#include "livekit/core.pb.h"
#include "media/room.h"

namespace media::core {

namespace pb = livekit::proto;

constexpr char kNoAnswer[] = "the media server did not answer in time";

/// Owns one object inside the core.
class Handle {
 public:
  Handle() = default;
  /// Takes it out of a message, which from then on no longer owns it.
  explicit Handle(pb::FfiOwnedHandle* owned) : id_(owned->id()) { owned->set_id(0); }
  Handle(Handle&& other) noexcept : id_(std::exchange(other.id_, 0)) {}
  Handle& operator=(Handle&& other) noexcept {
    std::swap(id_, other.id_);
    return *this;
  }
  ~Handle();

  uint64_t id() const { return id_; }
  explicit operator bool() const { return id_ != 0; }

 private:
  uint64_t id_ = 0;
};

class Stream {
 private:
  friend class Core;
  using Taker = std::function<void(pb::FfiEvent&)>;
  Handle handle_;
  std::shared_ptr<const Taker> taker_;
};

/// The core runs as long as somebody holds it; its end closes what is left of its rooms.
class Core : public std::enable_shared_from_this<Core> {
 public:
  /// Main thread.
  static std::shared_ptr<Core> get();
  static bool isRunning();
  /// From now on nobody reaches it: see finish().
  static void abandon();
  Core(const Core&) = delete;

  /// Any thread. Throws std::runtime_error when the core refuses (RUST_LOG=warn tells why).
  pb::FfiResponse request(const pb::FfiRequest& request);

  // Results and events are handed over on the main thread, in the order in which the core sent
  // them. Handles that a handler leaves in its message are dropped afterwards.

  /// For requests that finish later; `message` is the part of `request` with the request_async_id.
  template <class Message>
  void request(pb::FfiRequest& request, Message* message, std::function<void(pb::FfiEvent&)> done) {
    message->set_request_async_id(nextAsyncId_++);
    start(request, message->request_async_id(), std::move(done));
  }
  /// The same for a coroutine, if the result owns nothing in the core. To be awaited at once.
  /// Throws RoomError when it takes too long.
  template <class Message>
  app::Task<pb::FfiEvent> answer(pb::FfiRequest& request, Message* message,
                                 std::chrono::milliseconds limit = std::chrono::seconds(10)) {
    const auto self = shared_from_this();
    const app::Completer<pb::FfiEvent> done;
    this->request(request, message, [done](pb::FfiEvent& event) { done.complete(std::move(event)); });
    app::Timer timer;
    timer.start(limit, [done] { done.fail(RoomError(kNoAnswer)); });
    co_return co_await done.future();
  }
  /// An empty handler ends it.
  void onRoomEvent(uint64_t room, std::function<void(pb::RoomEvent&)> handler);

  /// Takes sound piece by piece.
  Handle newAudioSource();

  // These call `handler` with what arrives of a track, on threads of the core, for as long as the result is kept. The
  // very last call may still be running then.
  Stream videoStream(uint64_t track, std::function<void(pb::VideoFrameReceived&)> handler);
  Stream audioStream(uint64_t track, std::function<void(const pb::AudioFrameBufferInfo&)> handler);

 private:
  Core();
  ~Core();
  static void release(Core* core);
  static void onEvent(const uint8_t* data, size_t size);
  void arrive(std::unique_ptr<pb::FfiEvent> event);  // on a thread of the core
  void deliver();                                    // on the main thread
  void start(const pb::FfiRequest& request, uint64_t id, std::function<void(pb::FfiEvent&)> done);
  Stream addStream(pb::FfiOwnedHandle* handle, Stream::Taker taker);

  /// WebRTC starts with the first thing that needs it and ends with the last. That takes 40 ms,
  /// which are better spent now than when somebody joins.
  std::thread starting_;
  Handle webRtc_;

  // The core numbers the requests that come without an id from 1; ours must never meet those.
  std::atomic<uint64_t> nextAsyncId_ = uint64_t{1} << 48;
  std::unordered_map<uint64_t, std::function<void(pb::RoomEvent&)>> rooms_;  // main thread
  std::mutex mutex_;                                                         // guards what follows
  std::unordered_map<uint64_t, std::function<void(pb::FfiEvent&)>> results_;
  std::unordered_map<uint64_t, std::weak_ptr<const Stream::Taker>> streams_;
  std::vector<std::unique_ptr<pb::FfiEvent>> queue_;
};

}  // namespace media::core
