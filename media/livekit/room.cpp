#include "media/room.h"

#include <glib.h>
#include <libyuv.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <set>
#include <utility>

#include "media/livekit/core.h"
#include "media/playout/speakers.h"

using namespace std::chrono_literals;

namespace media {
namespace {

namespace pb = core::pb;
using core::Core;
using core::Handle;

constexpr auto kReconnecting = 30s;  // the core itself would go on for ever
constexpr char kNoAnswer[] = "the media server did not answer in time";

Source sourceOf(pb::TrackSource source) {
  switch (source) {
    case pb::SOURCE_CAMERA:
      return Source::camera;
    case pb::SOURCE_MICROPHONE:
      return Source::microphone;
    case pb::SOURCE_SCREENSHARE:
      return Source::screen;
    case pb::SOURCE_SCREENSHARE_AUDIO:
      return Source::screenAudio;
    default:
      return Source::unknown;
  }
}

pb::TrackSource coreSource(Source source) {
  switch (source) {
    case Source::camera:
      return pb::SOURCE_CAMERA;
    case Source::microphone:
      return pb::SOURCE_MICROPHONE;
    case Source::screen:
      return pb::SOURCE_SCREENSHARE;
    case Source::screenAudio:
      return pb::SOURCE_SCREENSHARE_AUDIO;
    case Source::unknown:
      break;
  }
  return pb::SOURCE_UNKNOWN;
}

ConnectionQuality qualityOf(pb::ConnectionQuality quality) {
  switch (quality) {
    case pb::QUALITY_POOR:
      return ConnectionQuality::poor;
    case pb::QUALITY_GOOD:
      return ConnectionQuality::good;
    case pb::QUALITY_EXCELLENT:
      return ConnectionQuality::excellent;
    case pb::QUALITY_LOST:
      return ConnectionQuality::lost;
  }
  return ConnectionQuality::unknown;
}

Room::End endOf(pb::DisconnectReason reason) {
  switch (reason) {
    case pb::ROOM_DELETED:
    case pb::ROOM_CLOSED:
      return Room::End::roomDeleted;
    case pb::PARTICIPANT_REMOVED:
      return Room::End::removed;
    case pb::DUPLICATE_IDENTITY:
      return Room::End::joinedElsewhere;
    case pb::STATE_MISMATCH:
    case pb::JOIN_FAILURE:
      return Room::End::sessionExpired;
    case pb::SERVER_SHUTDOWN:
      return Room::End::serverShutdown;
    default:
      return Room::End::connectionLost;
  }
}

Permissions permissionsOf(const pb::ParticipantPermission& given) {
  Permissions made{.publish = given.can_publish()};
  for (const int source : given.can_publish_sources())
    made.sources.push_back(sourceOf(static_cast<pb::TrackSource>(source)));
  return made;
}

Participant participantOf(const pb::ParticipantInfo& info) {
  Participant made{.sid = info.sid(),
                   .identity = info.identity(),
                   .name = info.name(),
                   .metadata = info.metadata(),
                   .isPhone = info.kind() == pb::PARTICIPANT_KIND_SIP};
  if (info.has_permission()) made.permissions = permissionsOf(info.permission());
  return made;
}

// ---- Pictures and sound, to the core and from it

void capture(Core& core, uint64_t source, const Frame& frame) {
  pb::FfiRequest request;
  auto& captured = *request.mutable_capture_video_frame();
  captured.set_source_handle(source);
  captured.set_timestamp_us(frame.timeUs);
  captured.set_rotation(pb::VIDEO_ROTATION_0);
  auto& buffer = *captured.mutable_buffer();
  buffer.set_type(pb::I420);
  buffer.set_width(frame.width);
  buffer.set_height(frame.height);
  buffer.set_data_ptr(reinterpret_cast<uint64_t>(frame.plane[0]));
  for (int i = 0; i < 3; ++i) {
    auto& plane = *buffer.add_components();
    plane.set_data_ptr(reinterpret_cast<uint64_t>(frame.plane[i]));
    plane.set_stride(frame.stride[i]);
    // Any other size makes the core panic, which ends the process.
    plane.set_size(frame.stride[i] * (i ? (frame.height + 1) / 2 : frame.height));
  }
  core.request(request);  // copies it
}

void capture(Core& core, uint64_t source, const Piece& piece) {
  pb::FfiRequest request;
  auto& captured = *request.mutable_capture_audio_frame();
  captured.set_source_handle(source);
  auto& buffer = *captured.mutable_buffer();
  buffer.set_data_ptr(reinterpret_cast<uint64_t>(piece.data()));
  buffer.set_sample_rate(kSampleRate);
  buffer.set_num_channels(1);
  buffer.set_samples_per_channel(piece.size());
  core.request(request);
}

/// A picture in the core's memory.
struct ReceivedFrame : Frame {
  Handle buffer;

  explicit ReceivedFrame(pb::OwnedVideoBuffer& received) : buffer(received.mutable_handle()) {
    const auto& info = received.info();
    width = static_cast<int>(info.width());
    height = static_cast<int>(info.height());
    timeUs = g_get_monotonic_time();
    for (int i = 0; i < 3; ++i) {
      plane[i] = reinterpret_cast<const uint8_t*>(info.components(i).data_ptr());
      stride[i] = static_cast<int>(info.components(i).stride());
    }
  }
};

/// Telephones send their pictures lying on the side, with a note how to turn them.
FramePtr upright(FramePtr frame, pb::VideoRotation rotation) {
  if (rotation == pb::VIDEO_ROTATION_0) return frame;
  const bool lying = rotation != pb::VIDEO_ROTATION_180;
  const auto turned = std::make_shared<FrameBuffer>(
      lying ? frame->height : frame->width, lying ? frame->width : frame->height, frame->timeUs);
  libyuv::I420Rotate(frame->plane[0], frame->stride[0], frame->plane[1], frame->stride[1],
                     frame->plane[2], frame->stride[2], turned->data(0), turned->stride[0],
                     turned->data(1), turned->stride[1], turned->data(2), turned->stride[2],
                     frame->width, frame->height,
                     static_cast<libyuv::RotationMode>(90 * static_cast<int>(rotation)));
  return turned;
}

/// For results that own nothing in the core. To be awaited at once.
template <class Message>
app::Task<pb::FfiEvent> answer(std::shared_ptr<Core> core, pb::FfiRequest& request,
                               Message* message, std::chrono::milliseconds limit = 10s) {
  const app::Completer<pb::FfiEvent> done;
  core->request(request, message, [done](pb::FfiEvent& event) { done.complete(std::move(event)); });
  app::Timer timer;
  timer.start(limit, [done] { done.fail(RoomError(kNoAnswer)); });
  co_return co_await done.future();
}

/// Leaves a room that nobody holds any more. With a silent server the core would never be done.
app::Task<void> leave(std::shared_ptr<Core> core, Handle room) try {
  pb::FfiRequest request;
  request.mutable_disconnect()->set_room_handle(room.id());
  co_await answer(core, request, request.mutable_disconnect(), 2s);
} catch (const RoomError&) {
}

// ---- The room

class CoreRoom final : public Room, public std::enable_shared_from_this<CoreRoom> {
 public:
  CoreRoom(Events events, std::shared_ptr<Speakers> speakers)
      : events_(std::move(events)), speakers_(std::move(speakers)) {}
  ~CoreRoom() override { leaveInBackground(); }

  app::Task<void> connect(std::string url, std::string token,
                          std::chrono::milliseconds limit) override;
  app::Task<void> disconnect() override;
  bool isConnected() const override { return phase_ == Phase::connected; }
  const std::vector<ParticipantPtr>& participants() const override { return participants_; }
  void want(const std::string& publication, bool wanted) override;
  app::Task<void> publish(Source source, std::shared_ptr<VideoTrack> track,
                          VideoSending how) override;
  app::Task<void> publish(Source source, std::shared_ptr<AudioTrack> track, bool muted) override;
  app::Task<void> unpublish(Source source) override;
  void replace(Source source, std::shared_ptr<VideoTrack> track) override;
  void setMuted(Source source, bool muted) override;
  app::Task<SendStats> sendStats(Source source) override;
  void send(const std::string& topic, std::string data, bool reliable,
            const std::vector<std::string>& to) override;

 private:
  enum class Phase { idle, connecting, connected, reconnecting, ended };

  /// Something of ours that is being sent.
  struct Sent {
    Handle source, track, publication;
    Publication shown;
    /// Pictures of a muted track would arrive black, and be seen for a moment when it is on again.
    std::shared_ptr<std::atomic<bool>> muted = std::make_shared<std::atomic<bool>>(false);
    Tap tap;  // goes first
  };
  /// Something that somebody else sends.
  struct Offered {
    Handle publication, track;
    core::Stream stream;
    Tap playing;
  };

  void onConnected(pb::ConnectCallback::Result& result);
  void onEvent(pb::RoomEvent& event);
  void onEnd(End reason);
  Handle end();
  void leaveInBackground();

  void addParticipant(const pb::ParticipantInfo& info);
  void addPublication(const std::string& identity, pb::OwnedTrackPublication& publication);
  void removePublication(const std::string& sid);
  void receive(pb::OwnedTrack& track);
  void subscribe(const Offered& offered, bool wanted);
  void subscribeAgain();
  void wantSize(const std::string& sid, int width, int height);
  Participant* find(const std::string& identity);
  Publication* findPublication(const std::string& sid);
  Sent* findSent(const std::string& sid);

  void changed();
  void show();

  app::Task<void> announce(std::shared_ptr<Sent> sent, pb::TrackPublishOptions options);
  void onPublished(pb::PublishTrackCallback& reply, std::shared_ptr<Sent> sent);
  app::Task<void> withdraw(std::string sid);
  void feed(Sent& sent, std::shared_ptr<VideoTrack> from);
  void mute(Sent& sent, bool muted);

  const Events events_;
  const std::shared_ptr<Speakers> speakers_;
  const std::shared_ptr<Core> core_ = Core::get();
  Phase phase_ = Phase::idle;
  std::optional<app::Completer<void>> connecting_;
  app::Timer limit_;  // for connecting, then for each reconnecting
  Handle room_, self_;

  // As the server has it; `participants_` are the records that were handed out last.
  Participant me_{.isLocal = true};
  std::vector<Participant> others_;
  std::map<Source, Sent> sent_;
  std::map<std::string, Offered> offered_;  // by the publication's sid
  std::set<std::string> wanted_;
  std::map<std::string, std::pair<int, int>> sizes_;  // that are still to be told
  std::vector<ParticipantPtr> participants_;
  app::Timer showing_, retrying_, resizing_;
};

app::Task<void> CoreRoom::connect(std::string url, std::string token,
                                  std::chrono::milliseconds limit) {
  const auto self = shared_from_this();
  if (phase_ != Phase::idle) throw std::logic_error("a room is joined once");
  phase_ = Phase::connecting;
  pb::FfiRequest request;
  auto& connect = *request.mutable_connect();
  connect.set_url(url);
  connect.set_token(token);
  auto& options = *connect.mutable_options();
  options.set_auto_subscribe(false);
  options.set_dynacast(true);
  options.set_join_retries(0);
  core_->request(request, &connect, [weak = weak_from_this(), core = core_](pb::FfiEvent& event) {
    auto& reply = *event.mutable_connect();
    const auto room = weak.lock();
    if (room && room->phase_ == Phase::connecting) {
      if (reply.has_result()) return room->onConnected(*reply.mutable_result());
      const auto waiting = std::exchange(room->connecting_, std::nullopt);
      room->end();
      waiting->fail(RoomError(reply.error()));
    } else if (reply.has_result()) {  // left meanwhile
      app::spawn(leave(core, Handle(reply.mutable_result()->mutable_room()->mutable_handle())));
    }
  });
  connecting_.emplace();
  limit_.start(limit, [this] {
    const auto waiting = std::exchange(connecting_, std::nullopt);
    end();
    waiting->fail(RoomError(kNoAnswer));
  });
  auto connected = connecting_->future();
  co_await connected;
}

void CoreRoom::onConnected(pb::ConnectCallback::Result& result) {
  limit_.stop();
  phase_ = Phase::connected;
  room_ = Handle(result.mutable_room()->mutable_handle());
  self_ = Handle(result.mutable_local_participant()->mutable_handle());
  me_ = participantOf(result.local_participant().info());
  me_.isLocal = true;
  for (auto& other : *result.mutable_participants()) {
    const auto& info = other.participant().info();
    addParticipant(info);
    for (auto& publication : *other.mutable_publications())
      addPublication(info.identity(), publication);
  }
  core_->onRoomEvent(room_.id(), [weak = weak_from_this()](pb::RoomEvent& event) {
    if (const auto room = weak.lock()) room->onEvent(event);
  });
  // Events are held back until now; without this the core closes the room after 15 s.
  pb::FfiRequest ready;
  ready.mutable_ready_for_room_event()->set_room_handle(room_.id());
  core_->request(ready);
  show();
  if (result.room().info().active_recording()) events_.recording(true);
  std::exchange(connecting_, std::nullopt)->complete();
}

// Stops sending and receiving at once, and gives the room to whoever has to leave it.
Handle CoreRoom::end() {
  phase_ = Phase::ended;
  limit_.stop();
  showing_.stop();
  retrying_.stop();
  resizing_.stop();
  if (const auto waiting = std::exchange(connecting_, std::nullopt))
    waiting->fail(RoomError("left while connecting"));
  sent_.clear();
  offered_.clear();
  if (room_) core_->onRoomEvent(room_.id(), nullptr);
  return std::move(room_);
}

app::Task<void> CoreRoom::disconnect() {
  const auto self = shared_from_this();
  if (auto room = end()) co_await leave(core_, std::move(room));
}

void CoreRoom::leaveInBackground() {
  if (auto room = end()) app::spawn(leave(core_, std::move(room)));
}

void CoreRoom::onEnd(End reason) {
  const auto self = shared_from_this();
  leaveInBackground();
  events_.ended(reason);
}

// ---- Events

void CoreRoom::onEvent(pb::RoomEvent& event) {
  const auto self = shared_from_this();  // a handler may let go of the room
  const auto mute = [this](const std::string& identity, const std::string& sid, bool muted) {
    if (identity == me_.identity) {
      auto* sent = findSent(sid);
      if (!sent || sent->shown.muted == muted) return;
      sent->shown.muted = *sent->muted = muted;
      show();
      if (muted) events_.mutedByServer(sent->shown.source);
    } else if (auto* publication = findPublication(sid)) {
      publication->muted = muted;
    }
  };
  switch (event.message_case()) {
    case pb::RoomEvent::kParticipantConnected:
      addParticipant(event.participant_connected().info().info());
      break;
    case pb::RoomEvent::kParticipantDisconnected: {
      const auto& identity = event.participant_disconnected().participant_identity();
      if (const auto* gone = find(identity); gone && !gone->isLocal)
        for (const auto& publication : gone->publications) offered_.erase(publication.sid);
      std::erase_if(others_, [&](const auto& other) { return other.identity == identity; });
      break;
    }
    case pb::RoomEvent::kTrackPublished: {
      auto& published = *event.mutable_track_published();
      addPublication(published.participant_identity(), *published.mutable_publication());
      break;
    }
    case pb::RoomEvent::kTrackUnpublished:
      removePublication(event.track_unpublished().publication_sid());
      break;
    case pb::RoomEvent::kTrackSubscribed:
      receive(*event.mutable_track_subscribed()->mutable_track());
      break;
    case pb::RoomEvent::kTrackUnsubscribed: {
      const auto& sid = event.track_unsubscribed().track_sid();
      if (const auto found = offered_.find(sid); found != offered_.end()) {
        found->second.stream = {};
        found->second.playing = {};
        found->second.track = {};
      }
      if (auto* publication = findPublication(sid))
        publication->video = nullptr, publication->audio = nullptr;
      break;
    }
    case pb::RoomEvent::kTrackSubscriptionFailed:
      g_warning("no subscription to %s: %s", event.track_subscription_failed().track_sid().c_str(),
                event.track_subscription_failed().error().c_str());
      return retrying_.start(5s, [this] { subscribeAgain(); });
    case pb::RoomEvent::kTrackMuted:
      mute(event.track_muted().participant_identity(), event.track_muted().track_sid(), true);
      break;
    case pb::RoomEvent::kTrackUnmuted:
      mute(event.track_unmuted().participant_identity(), event.track_unmuted().track_sid(), false);
      break;
    case pb::RoomEvent::kLocalTrackUnpublished:
      std::erase_if(sent_, [&](const auto& entry) {
        return entry.second.shown.sid == event.local_track_unpublished().publication_sid();
      });
      break;
    case pb::RoomEvent::kLocalTrackRepublished: {
      const auto& republished = event.local_track_republished();
      if (auto* sent = findSent(republished.previous_sid()))
        sent->shown.sid = republished.info().sid();
      break;
    }
    case pb::RoomEvent::kActiveSpeakersChanged: {
      const auto& speakers = event.active_speakers_changed().participant_identities();
      const auto update = [&](Participant& participant) {
        participant.speaking = std::ranges::count(speakers, participant.identity) > 0;
      };
      update(me_);
      std::ranges::for_each(others_, update);
      break;
    }
    case pb::RoomEvent::kParticipantMetadataChanged:
      if (auto* who = find(event.participant_metadata_changed().participant_identity()))
        who->metadata = event.participant_metadata_changed().metadata();
      break;
    case pb::RoomEvent::kParticipantNameChanged:
      if (auto* who = find(event.participant_name_changed().participant_identity()))
        who->name = event.participant_name_changed().name();
      break;
    case pb::RoomEvent::kParticipantPermissionChanged:
      if (auto* who = find(event.participant_permission_changed().participant_identity()))
        who->permissions = permissionsOf(event.participant_permission_changed().permission());
      break;
    case pb::RoomEvent::kConnectionQualityChanged:
      if (auto* who = find(event.connection_quality_changed().participant_identity()))
        who->quality = qualityOf(event.connection_quality_changed().quality());
      break;
    case pb::RoomEvent::kRoomUpdated:
      return events_.recording(event.room_updated().active_recording());
    case pb::RoomEvent::kDataPacketReceived: {
      const auto& packet = event.data_packet_received();
      if (!packet.has_user()) return;
      const auto& data = packet.user().data().data();
      return events_.data(
          {.topic = packet.user().topic(),
           .sender = packet.participant_identity(),
           .data = {reinterpret_cast<const char*>(data.data_ptr()), data.data_len()}});
    }
    case pb::RoomEvent::kReconnecting:
      if (phase_ == Phase::reconnecting) return;
      phase_ = Phase::reconnecting;
      limit_.start(kReconnecting, [this] { onEnd(End::connectionLost); });
      return events_.reconnecting();
    case pb::RoomEvent::kReconnected:
      phase_ = Phase::connected;
      limit_.stop();
      show();
      return events_.reconnected();
    case pb::RoomEvent::kDisconnected:
      return onEnd(endOf(event.disconnected().reason()));
    default:
      return;
  }
  changed();
}

// Much comes at a time, as when somebody joins with all that they send.
void CoreRoom::changed() {
  if (!showing_.running() && phase_ != Phase::ended) showing_.start(0ms, [this] { show(); });
}

void CoreRoom::show() {
  showing_.stop();
  me_.publications.clear();
  for (const auto& [source, sent] : sent_) me_.publications.push_back(sent.shown);

  const auto record = [this](const Participant& now) {
    const auto same =
        std::ranges::find_if(participants_, [&](const auto& old) { return *old == now; });
    return same == participants_.end() ? std::make_shared<const Participant>(now) : *same;
  };
  std::vector<ParticipantPtr> shown{record(me_)};
  if (phase_ == Phase::reconnecting)  // the core reports everybody gone first, and then there again
    shown.insert(shown.end(), participants_.begin() + 1, participants_.end());
  else
    std::ranges::transform(others_, std::back_inserter(shown), record);
  if (shown == participants_) return;
  participants_ = std::move(shown);
  events_.changed();
}

Participant* CoreRoom::find(const std::string& identity) {
  if (identity == me_.identity) return &me_;
  const auto found = std::ranges::find(others_, identity, &Participant::identity);
  return found == others_.end() ? nullptr : &*found;
}

Publication* CoreRoom::findPublication(const std::string& sid) {
  for (auto& other : others_) {
    const auto found = std::ranges::find(other.publications, sid, &Publication::sid);
    if (found != other.publications.end()) return &*found;
  }
  return nullptr;
}

CoreRoom::Sent* CoreRoom::findSent(const std::string& sid) {
  const auto found =
      std::ranges::find_if(sent_, [&](const auto& entry) { return entry.second.shown.sid == sid; });
  return found == sent_.end() ? nullptr : &found->second;
}

// ---- Receiving

void CoreRoom::addParticipant(const pb::ParticipantInfo& info) {
  if (find(info.identity())) return;
  others_.push_back(participantOf(info));
}

void CoreRoom::addPublication(const std::string& identity, pb::OwnedTrackPublication& publication) {
  auto* const sender = find(identity);
  const auto& info = publication.info();
  if (!sender || findPublication(info.sid())) return;
  sender->publications.push_back({.sid = info.sid(),
                                  .source = sourceOf(info.source()),
                                  .isVideo = info.kind() == pb::KIND_VIDEO,
                                  .muted = info.muted()});
  auto& offered = offered_[info.sid()];
  offered.publication = Handle(publication.mutable_handle());
  if (wanted_.contains(info.sid())) subscribe(offered, true);
}

void CoreRoom::removePublication(const std::string& sid) {
  offered_.erase(sid);
  for (auto& other : others_)
    std::erase_if(other.publications,
                  [&](const auto& publication) { return publication.sid == sid; });
}

void CoreRoom::want(const std::string& publication, bool wanted) {
  if (wanted ? !wanted_.insert(publication).second : !wanted_.erase(publication)) return;
  if (const auto found = offered_.find(publication); found != offered_.end())
    subscribe(found->second, wanted);
}

void CoreRoom::subscribe(const Offered& offered, bool wanted) {
  pb::FfiRequest request;
  request.mutable_set_subscribed()->set_publication_handle(offered.publication.id());
  request.mutable_set_subscribed()->set_subscribe(wanted);
  core_->request(request);
}

void CoreRoom::subscribeAgain() {
  for (const auto& [sid, offered] : offered_)
    if (wanted_.contains(sid) && !offered.track) subscribe(offered, true);
}

// While a window is being resized, sizes change all the time.
void CoreRoom::wantSize(const std::string& sid, int width, int height) {
  sizes_[sid] = {width, height};
  if (resizing_.running()) return;
  resizing_.start(200ms, [this] {
    for (const auto& [wanted, size] : std::exchange(sizes_, {})) {
      const auto found = offered_.find(wanted);
      if (found == offered_.end()) continue;
      pb::FfiRequest request;
      auto& change = *request.mutable_update_remote_track_publication_dimension();
      change.set_track_publication_handle(found->second.publication.id());
      change.set_width(size.first);
      change.set_height(size.second);
      core_->request(request);
    }
  });
}

void CoreRoom::receive(pb::OwnedTrack& track) {
  const std::string& sid = track.info().sid();
  const auto found = offered_.find(sid);
  auto* const publication = findPublication(sid);
  if (found == offered_.end() || !publication) return;
  auto& offered = found->second;
  offered.track = Handle(track.mutable_handle());
  // After a reconnection the same track goes on, so that whoever taps it notices nothing.
  if (publication->isVideo) {
    publication->video = TrackRegistry::video(sid);
    if (!publication->video) publication->video = VideoTrack::create(sid);
    publication->video->onShown([weak = weak_from_this(), sid](int width, int height) {
      if (const auto room = weak.lock()) room->wantSize(sid, width, height);
    });
    offered.stream = core_->videoStream(
        offered.track.id(), [to = publication->video](pb::VideoFrameReceived& received) {
          to->push(upright(std::make_shared<ReceivedFrame>(*received.mutable_buffer()),
                           received.rotation()));
        });
  } else {
    publication->audio = TrackRegistry::audio(sid);
    if (!publication->audio) publication->audio = AudioTrack::create(sid);
    if (speakers_) offered.playing = speakers_->play(*publication->audio);
    offered.stream = core_->audioStream(
        offered.track.id(), [to = publication->audio](const pb::AudioFrameBufferInfo& received) {
          Piece piece;
          if (received.samples_per_channel() != piece.size()) return;
          std::copy_n(reinterpret_cast<const int16_t*>(received.data_ptr()), piece.size(),
                      piece.begin());
          to->push(piece);
        });
  }
}

// ---- Sending

app::Task<void> CoreRoom::publish(Source source, std::shared_ptr<VideoTrack> track,
                                  VideoSending how) {
  pb::FfiRequest request;
  auto& made = *request.mutable_new_video_source();
  made.set_type(pb::VIDEO_SOURCE_NATIVE);
  made.mutable_resolution()->set_width(how.width);
  made.mutable_resolution()->set_height(how.height);
  made.set_is_screencast(source == Source::screen);
  auto response = core_->request(request);
  const auto sent = std::make_shared<Sent>();
  sent->shown = {.source = source, .isVideo = true};
  sent->source = Handle(response.mutable_new_video_source()->mutable_source()->mutable_handle());
  auto& created = *request.mutable_create_video_track();
  created.set_name(source == Source::screen ? "screen" : "camera");
  created.set_source_handle(sent->source.id());
  response = core_->request(request);
  sent->track = Handle(response.mutable_create_video_track()->mutable_track()->mutable_handle());
  feed(*sent, std::move(track));

  pb::TrackPublishOptions options;
  options.set_simulcast(how.simulcast);
  options.set_video_codec(static_cast<pb::VideoCodec>(how.codec));
  options.mutable_video_encoding()->set_max_framerate(how.fps);
  options.mutable_video_encoding()->set_max_bitrate(how.maxBitrate);
  if (source == Source::screen)  // what is written there must stay readable
    options.set_degradation_preference(pb::DEGRADATION_PREFERENCE_MAINTAIN_RESOLUTION);
  co_await announce(sent, std::move(options));
}

app::Task<void> CoreRoom::publish(Source source, std::shared_ptr<AudioTrack> track, bool muted) {
  pb::FfiRequest request;
  auto& made = *request.mutable_new_audio_source();
  made.set_type(pb::AUDIO_SOURCE_NATIVE);
  made.set_sample_rate(kSampleRate);
  made.set_num_channels(1);
  made.set_queue_size_ms(0);  // no buffer in the core: less delay, and no waiting in between
  auto response = core_->request(request);
  const auto sent = std::make_shared<Sent>();
  sent->shown = {.source = source, .audio = track};
  sent->source = Handle(response.mutable_new_audio_source()->mutable_source()->mutable_handle());
  auto& created = *request.mutable_create_audio_track();
  created.set_name("microphone");
  created.set_source_handle(sent->source.id());
  response = core_->request(request);
  sent->track = Handle(response.mutable_create_audio_track()->mutable_track()->mutable_handle());
  sent->tap = track->tap(
      [core = core_, id = sent->source.id()](const Piece& piece) { capture(*core, id, piece); });
  if (muted) mute(*sent, true);

  pb::TrackPublishOptions options;
  options.set_dtx(true);
  options.set_red(true);
  co_await announce(sent, std::move(options));
}

app::Task<void> CoreRoom::announce(std::shared_ptr<Sent> sent, pb::TrackPublishOptions options) {
  const auto self = shared_from_this();
  const Source source = sent->shown.source;
  co_await unpublish(source);
  if (phase_ != Phase::connected && phase_ != Phase::reconnecting) throw RoomError("not connected");
  options.set_source(coreSource(source));
  pb::FfiRequest request;
  auto& publish = *request.mutable_publish_track();
  publish.set_local_participant_handle(self_.id());
  publish.set_track_handle(sent->track.id());
  *publish.mutable_options() = std::move(options);
  const app::Completer<void> published;
  core_->request(
      request, &publish,
      [published, room = weak_from_this(), wanted = std::weak_ptr(sent)](pb::FfiEvent& event) {
        if (const auto self = room.lock())
          self->onPublished(*event.mutable_publish_track(), wanted.lock());
        if (event.publish_track().has_error())
          published.fail(RoomError(event.publish_track().error()));
        published.complete();
      });
  app::Timer limit;
  limit.start(10s, [published] { published.fail(RoomError(kNoAnswer)); });
  co_await published.future();
}

void CoreRoom::onPublished(pb::PublishTrackCallback& reply, std::shared_ptr<Sent> sent) {
  if (reply.has_error() || phase_ == Phase::ended) return;
  auto& publication = *reply.mutable_publication();
  if (!sent) return app::spawn(withdraw(publication.info().sid()));  // nobody waits for it any more
  sent->publication = Handle(publication.mutable_handle());
  sent->shown.sid = publication.info().sid();
  sent_[sent->shown.source] = std::move(*sent);
  show();
}

app::Task<void> CoreRoom::unpublish(Source source) {
  const auto self = shared_from_this();
  const auto sent = sent_.extract(source);  // from now on it gets nothing
  if (!sent) co_return;
  changed();
  co_await withdraw(sent.mapped().shown.sid);
}

app::Task<void> CoreRoom::withdraw(std::string sid) {
  const auto self = shared_from_this();
  pb::FfiRequest request;
  auto& unpublish = *request.mutable_unpublish_track();
  unpublish.set_local_participant_handle(self_.id());
  unpublish.set_track_sid(sid);
  unpublish.set_stop_on_unpublish(true);
  const auto reply = co_await answer(core_, request, &unpublish);
  if (reply.unpublish_track().has_error())
    g_warning("unpublishing: %s", reply.unpublish_track().error().c_str());
}

void CoreRoom::feed(Sent& sent, std::shared_ptr<VideoTrack> from) {
  const auto send = [core = core_, to = sent.source.id(),
                     muted = sent.muted](const FramePtr& frame) {
    if (!*muted) capture(*core, to, *frame);
  };
  sent.tap = from->tap(send);
  sent.shown.video = std::move(from);
}

void CoreRoom::replace(Source source, std::shared_ptr<VideoTrack> track) {
  if (const auto found = sent_.find(source); found != sent_.end()) {
    feed(found->second, std::move(track));
    changed();
  }
}

void CoreRoom::setMuted(Source source, bool muted) {
  if (const auto found = sent_.find(source); found != sent_.end()) {
    mute(found->second, muted);
    changed();
  }
}

void CoreRoom::mute(Sent& sent, bool muted) {
  sent.shown.muted = muted;
  if (muted) *sent.muted = true;  // before the core makes them black
  pb::FfiRequest request;
  request.mutable_local_track_mute()->set_track_handle(sent.track.id());
  request.mutable_local_track_mute()->set_mute(muted);
  core_->request(request);
  *sent.muted = muted;
}

app::Task<SendStats> CoreRoom::sendStats(Source source) {
  const auto found = sent_.find(source);
  if (found == sent_.end()) throw RoomError("not published");
  pb::FfiRequest request;
  request.mutable_get_stats()->set_track_handle(found->second.track.id());
  const auto reply = co_await answer(core_, request, request.mutable_get_stats());
  SendStats stats;
  for (const auto& entry : reply.get_stats().stats()) {
    if (entry.has_codec()) stats.codec = entry.codec().codec().mime_type();
    if (!entry.has_outbound_rtp()) continue;
    constexpr const char* kReasons[] = {"none", "cpu", "bandwidth", "other"};
    const auto& sent = entry.outbound_rtp().outbound();
    stats.bytes += entry.outbound_rtp().sent().bytes_sent();
    stats.layers.push_back({.rid = sent.rid(),
                            .width = static_cast<int>(sent.frame_width()),
                            .height = static_cast<int>(sent.frame_height()),
                            .fps = sent.frames_per_second(),
                            .limitedBy = kReasons[sent.quality_limitation_reason()]});
  }
  co_return stats;
}

void CoreRoom::send(const std::string& topic, std::string data, bool reliable,
                    const std::vector<std::string>& to) {
  if (!self_) return;
  pb::FfiRequest request;
  auto& packet = *request.mutable_publish_data();
  packet.set_local_participant_handle(self_.id());
  packet.set_data_ptr(reinterpret_cast<uint64_t>(data.data()));  // copied during the request
  packet.set_data_len(data.size());
  packet.set_reliable(reliable);
  packet.set_topic(topic);
  for (const auto& identity : to) packet.add_destination_identities(identity);
  core_->request(request);
}

}  // namespace

void finish() {
  bool late = false;
  app::Timer limit;
  limit.start(1s, [&] { late = true; });
  while (Core::isRunning() && !late) g_main_context_iteration(nullptr, TRUE);
  Core::abandon();
}

bool Permissions::allows(Source source) const {
  return publish && (sources.empty() || std::ranges::count(sources, source));
}

const Publication* Participant::find(Source source) const {
  const auto found = std::ranges::find(publications, source, &Publication::source);
  return found == publications.end() ? nullptr : &*found;
}

std::shared_ptr<Room> Room::create(Events events, std::shared_ptr<Speakers> speakers) {
  return std::make_shared<CoreRoom>(std::move(events), std::move(speakers));
}

}  // namespace media
