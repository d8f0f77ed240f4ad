#include "media/livekit/core.h"

#include <glib.h>
#include <sys/resource.h>

#include <shared_mutex>

extern "C" {
void livekit_ffi_initialize(void (*onEvent)(const uint8_t*, size_t), bool captureLogs, const char* sdk,
                            const char* sdkVersion);
uint64_t livekit_ffi_request(const uint8_t* data, size_t size, const uint8_t** response, size_t* responseSize);
bool livekit_ffi_drop_handle(uint64_t handle);
void livekit_ffi_dispose();
}

namespace media::core {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// The core may still be calling back while dispose returns, so the way to it is gated.
std::shared_mutex runningMutex;
Core* running = nullptr;

std::weak_ptr<Core> shared;

// The last to hold the core may be a thread that closes a sound device, or a handler of the core's own
// events. Only the idle main thread ends it, so that no other core has begun meanwhile: they would share
// what is global in there.
std::atomic<Core*> released = nullptr;

// When the program ends, the core's own variables of the main thread go before ours, and whoever
// calls it then, perhaps only to drop a handle, ends the process with an abort.
std::atomic<bool> abandoned = false;
struct EndOfMainThread {
  ~EndOfMainThread() { abandoned = true; }
};

void dropHandles(Message& message) {
  if (auto* owned = dynamic_cast<pb::FfiOwnedHandle*>(&message)) {
    const Handle drop(owned);
    return;
  }
  const auto* reflection = message.GetReflection();
  std::vector<const FieldDescriptor*> fields;
  reflection->ListFields(message, &fields);
  for (const auto* field : fields) {
    if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE || field->is_map()) continue;
    if (!field->is_repeated()) {
      dropHandles(*reflection->MutableMessage(&message, field));
      continue;
    }
    for (int i = 0; i < reflection->FieldSize(message, field); ++i)
      dropHandles(*reflection->MutableRepeatedMessage(&message, field, i));
  }
}

// The async_id of whichever result the event holds; 0 if it isn't the result of a request.
uint64_t asyncId(const pb::FfiEvent& event) {
  const auto* reflection = event.GetReflection();
  const auto* field = reflection->GetOneofFieldDescriptor(event, event.GetDescriptor()->oneof_decl(0));
  if (!field) return 0;
  const Message& result = reflection->GetMessage(event, field);
  const auto* id = result.GetDescriptor()->FindFieldByName("async_id");
  return id ? result.GetReflection()->GetUInt64(result, id) : 0;
}

/// The library lets the threads that work on pictures go before everything else where the user may do that. On a busy
/// machine they then stop each other for ever, and the desktop with them.
void keepPicturesFromGoingFirst() {
  rlimit priority{};
  if (getrlimit(RLIMIT_RTPRIO, &priority)) return;
  priority.rlim_cur = 0;
  setrlimit(RLIMIT_RTPRIO, &priority);
}

}  // namespace

Handle::~Handle() {
  if (id_ && !abandoned) livekit_ffi_drop_handle(id_);
}

std::shared_ptr<Core> Core::get() {
  if (auto held = shared.lock()) return held;
  if (running) released.wait(nullptr);  // another thread lets go of it just now
  Core* const still = released.exchange(nullptr);
  std::shared_ptr<Core> held(still ? still : new Core, release);
  shared = held;
  return held;
}

void Core::release(Core* core) {
  released = core;
  released.notify_one();
  g_idle_add_once([](gpointer) { delete released.exchange(nullptr); }, nullptr);
}

bool Core::isRunning() { return running != nullptr; }
void Core::abandon() { abandoned = true; }

Core::Core() {
  keepPicturesFromGoingFirst();
  {
    const std::unique_lock lock(runningMutex);
    running = this;
  }
  thread_local const EndOfMainThread end;
  livekit_ffi_initialize(&Core::onEvent, false, "cpp", "0.1");
  starting_ = std::thread([this] { webRtc_ = newAudioSource(); });
}

Core::~Core() {
  starting_.join();
  webRtc_ = {};
  if (!abandoned) livekit_ffi_dispose();
  const std::unique_lock lock(runningMutex);
  running = nullptr;
  g_idle_remove_by_data(this);
}

pb::FfiResponse Core::request(const pb::FfiRequest& request) {
  if (abandoned) return {};
  const std::string data = request.SerializeAsString();
  const uint8_t* bytes = nullptr;
  size_t size = 0;
  const uint64_t buffer =
      livekit_ffi_request(reinterpret_cast<const uint8_t*>(data.data()), data.size(), &bytes, &size);
  if (!buffer) throw std::runtime_error("livekit: request " + std::to_string(request.message_case()) + " refused");
  pb::FfiResponse response;
  const bool parsed = response.ParseFromArray(bytes, static_cast<int>(size));
  livekit_ffi_drop_handle(buffer);
  if (!parsed) throw std::runtime_error("livekit: response not understood");
  return response;
}

Handle Core::newAudioSource() {
  pb::FfiRequest request;
  auto& made = *request.mutable_new_audio_source();
  made.set_type(pb::AUDIO_SOURCE_NATIVE);
  made.set_sample_rate(kSampleRate);
  made.set_num_channels(1);
  made.set_queue_size_ms(0);  // no buffer in the core: less delay, and no waiting in between
  auto response = this->request(request);
  return Handle(response.mutable_new_audio_source()->mutable_source()->mutable_handle());
}

void Core::start(const pb::FfiRequest& request, uint64_t id, std::function<void(pb::FfiEvent&)> done) {
  {
    const std::lock_guard lock(mutex_);
    results_[id] = std::move(done);
  }
  try {
    this->request(request);
  } catch (...) {
    const std::lock_guard lock(mutex_);
    results_.erase(id);
    throw;
  }
}

void Core::onRoomEvent(uint64_t room, std::function<void(pb::RoomEvent&)> handler) {
  if (handler)
    rooms_[room] = std::move(handler);
  else
    rooms_.erase(room);
}

Stream Core::addStream(pb::FfiOwnedHandle* handle, Stream::Taker taker) {
  Stream stream;
  stream.handle_ = Handle(handle);
  stream.taker_ = std::make_shared<const Stream::Taker>(std::move(taker));
  const std::lock_guard lock(mutex_);
  std::erase_if(streams_, [](const auto& entry) { return entry.second.expired(); });
  streams_[stream.handle_.id()] = stream.taker_;
  return stream;
}

Stream Core::videoStream(uint64_t track, std::function<void(pb::VideoFrameReceived&)> handler) {
  pb::FfiRequest request;
  auto& stream = *request.mutable_new_video_stream();
  stream.set_track_handle(track);
  stream.set_type(pb::VIDEO_STREAM_NATIVE);
  stream.set_format(pb::I420);
  stream.set_queue_size_frames(1);  // a late picture is worth less than the next one
  auto response = this->request(request);
  return addStream(response.mutable_new_video_stream()->mutable_stream()->mutable_handle(),
                   [handler = std::move(handler)](pb::FfiEvent& event) {
                     auto& video = *event.mutable_video_stream_event();
                     if (video.has_frame_received()) handler(*video.mutable_frame_received());
                   });
}

Stream Core::audioStream(uint64_t track, std::function<void(const pb::AudioFrameBufferInfo&)> handler) {
  pb::FfiRequest request;
  auto& stream = *request.mutable_new_audio_stream();
  stream.set_track_handle(track);
  stream.set_type(pb::AUDIO_STREAM_NATIVE);
  stream.set_sample_rate(48000);
  stream.set_num_channels(1);
  auto response = this->request(request);
  return addStream(response.mutable_new_audio_stream()->mutable_stream()->mutable_handle(),
                   [handler = std::move(handler)](pb::FfiEvent& event) {
                     auto& audio = *event.mutable_audio_stream_event();
                     if (!audio.has_frame_received()) return;
                     auto& frame = *audio.mutable_frame_received()->mutable_frame();
                     const Handle buffer(frame.mutable_handle());
                     handler(frame.info());
                   });
}

void Core::onEvent(const uint8_t* data, size_t size) try {
  auto event = std::make_unique<pb::FfiEvent>();
  if (!event->ParseFromArray(data, static_cast<int>(size))) throw std::runtime_error("event not understood");
  const std::shared_lock lock(runningMutex);
  if (running) running->arrive(std::move(event));
} catch (const std::exception& error) {  // must not get into the core
  g_warning("livekit: %s", error.what());
}

void Core::arrive(std::unique_ptr<pb::FfiEvent> event) {
  const uint64_t stream = event->has_video_stream_event()   ? event->video_stream_event().stream_handle()
                          : event->has_audio_stream_event() ? event->audio_stream_event().stream_handle()
                                                            : 0;
  if (stream) {
    std::shared_ptr<const Stream::Taker> taker;
    {
      const std::lock_guard lock(mutex_);
      if (const auto found = streams_.find(stream); found != streams_.end()) taker = found->second.lock();
    }
    if (taker)
      (*taker)(*event);  // takes what the event owns; this comes a thousand times a second
    else
      dropHandles(*event);
    return;
  }
  if (event->has_panic()) return g_critical("livekit: panic: %s", event->panic().message().c_str());

  {
    const std::lock_guard lock(mutex_);
    // Each captured piece of sound is answered too; nobody waits for that, so it must not wake the
    // main loop.
    if (event->has_room_event() || results_.contains(asyncId(*event))) {
      if (queue_.empty())
        g_idle_add_full(
            G_PRIORITY_DEFAULT,
            [](gpointer self) -> gboolean {
              static_cast<Core*>(self)->deliver();
              return G_SOURCE_REMOVE;
            },
            this, nullptr);
      queue_.push_back(std::move(event));
      return;
    }
  }
  dropHandles(*event);
}

void Core::deliver() {
  std::vector<std::unique_ptr<pb::FfiEvent>> events;
  {
    const std::lock_guard lock(mutex_);
    events.swap(queue_);
  }
  for (auto& event : events) {
    if (event->has_room_event()) {
      const auto found = rooms_.find(event->room_event().room_handle());
      if (found != rooms_.end()) {
        const auto handler = found->second;  // it may end itself
        handler(*event->mutable_room_event());
      }
    } else {
      std::function<void(pb::FfiEvent&)> done;
      {
        const std::lock_guard lock(mutex_);
        done = std::move(results_.extract(asyncId(*event)).mapped());
      }
      done(*event);
    }
    dropHandles(*event);
  }
}

}  // namespace media::core
