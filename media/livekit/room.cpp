#include "media/room.h"

#include <glib.h>

#include <algorithm>
#include <ranges>
#include <utility>

#include "media/livekit/convert.h"
#include "media/livekit/receiving.h"
#include "media/livekit/sending.h"
#include "media/livekit/system.h"
#include "media/memory.h"
#include "media/speech.h"
#include "media/stun.h"
#include "toolkit/name.h"

using namespace std::chrono_literals;

namespace media {
namespace {

using namespace core;

constexpr auto kReconnecting = 30s;  // in which nothing comes; the core itself would go on for ever
// Just before the core says that it connects anew, it reports that everybody has left. So a departure shows this much
// later, if we are still connected.
constexpr auto kUntilSure = 50ms;
constexpr char kLeft[] = "left while connecting";

std::vector<std::string> stunServers;

/// Tells the core that we follow this room. Until then it holds back the room's events, and after 15 seconds it would
/// close the room.
void getReady(Core& core, const Handle& room) {
  pb::FfiRequest request;
  request.mutable_ready_for_room_event()->set_room_handle(room.id());
  core.request(request);
}

/// Leaves a room that nobody holds any more. With a silent server the core would never be done.
app::Task<void> leave(std::shared_ptr<Core> core, Handle room) try {
  if (!room) co_return;
  giveMemoryBackSoon();
  pb::FfiRequest request;
  request.mutable_disconnect()->set_room_handle(room.id());
  co_await core->answer(request, request.mutable_disconnect(), 2s);
} catch (const RoomError&) {
}

/// A room that was left while the core was connecting anew. If it were closed at once, the core would come back into it
/// all the same, with nobody left to leave it.
struct Goodbye {
  static inline std::vector<const Goodbye*> all;
  Goodbye() { all.push_back(this); }
  ~Goodbye() { std::erase(all, this); }
  Goodbye(const Goodbye&) = delete;

  const app::Completer<bool> isHeard;
};

/// Whether the user has joined with another device meanwhile. Nobody is kept out because no answer comes.
app::Task<bool> isReplaced(app::Task<bool> mayReturn) {
  co_return !(co_await app::within(3s, std::move(mayReturn))).value_or(true);
}

/// If the user has been replaced there is nothing to tell, and the core must not connect.
app::Task<void> endIfReplaced(std::function<app::Task<bool>()> mayReturn, std::weak_ptr<std::optional<Offline>> never,
                              app::Completer<bool> isHeard) {
  if (!co_await isReplaced(mayReturn())) co_return;
  if (const auto offline = never.lock(); offline && !*offline) offline->emplace();
  isHeard.complete(false);
}

/// Tells the server as soon as it can be reached. If that takes too long, it will notice by itself.
app::Task<void> leaveOnceReconnected(std::shared_ptr<Core> core, Handle room,
                                     std::function<app::Task<bool>()> mayReturn) {
  const Goodbye goodbye;
  const auto isHeard = goodbye.isHeard;
  core->onRoomEvent(room.id(), [isHeard](pb::RoomEvent& event) {
    if (event.has_reconnected() || event.has_disconnected()) isHeard.complete(true);
  });
  const Impatience impatience;
  app::Timer limit;
  limit.start(10s, [isHeard] { isHeard.complete(false); });
  const auto never = std::make_shared<std::optional<Offline>>();
  std::optional<BeforeConnecting> returning;
  returning.emplace([=, weak = std::weak_ptr(never)] { return endIfReplaced(mayReturn, weak, isHeard); });
  if (!co_await isHeard.future() && !*never) never->emplace();
  returning.reset();
  core->onRoomEvent(room.id(), nullptr);
  co_await leave(core, std::move(room));
}

/// Without a word to the server, for which we are somebody else by now.
app::Task<void> leaveUnheard(std::shared_ptr<Core> core, Handle room) {
  const Offline offline;
  co_await leave(std::move(core), std::move(room));
}

class CoreRoom final : public Room, public std::enable_shared_from_this<CoreRoom> {
 public:
  CoreRoom(Events events, std::shared_ptr<Speakers> speakers)
      : events_(std::move(events)), receiving_(std::move(speakers), [this] { app::spawn(beginAnew()); }) {}
  ~CoreRoom() override { app::spawn(leaving()); }

  app::Task<void> connect(std::string url, std::string token, std::chrono::milliseconds limit) override;
  app::Task<void> disconnect() override;
  bool isConnected() const override { return phase_ == Phase::connected; }
  const std::vector<ParticipantPtr>& participants() const override { return participants_; }

  void want(const std::string& publication, bool wanted) override { receiving_.want(publication, wanted); }
  app::Task<void> publish(Source source, std::shared_ptr<VideoTrack> track, VideoSending how) override {
    return sending_->publish(source, std::move(track), how);
  }
  app::Task<void> publish(Source source, std::shared_ptr<AudioTrack> track, bool muted) override {
    return sending_->publish(source, std::move(track), muted);
  }
  app::Task<void> unpublish(Source source) override { return sending_->unpublish(source); }
  void replace(Source source, std::shared_ptr<VideoTrack> track) override {
    sending_->replace(source, std::move(track));
  }
  void setMuted(Source source, bool muted) override { sending_->setMuted(source, muted); }
  app::Task<SendStats> sendStats(Source source) override { return sending_->stats(source); }
  void send(const std::string& topic, std::string data, bool reliable, const std::vector<std::string>& to) override {
    sending_->send(topic, data, reliable, to);
  }

 private:
  enum class Phase { idle, connecting, connected, reconnecting, ended };

  void onConnected(pb::ConnectCallback::Result& result);
  void onEvent(pb::RoomEvent& event);
  void onEnd(End reason);
  app::Task<void> beginAnew();
  app::Task<void> leaveIfReplaced();
  Handle end();
  app::Task<void> leaving();

  void addParticipant(const pb::ParticipantInfo& info);
  void addPublication(const std::string& identity, pb::OwnedTrackPublication& publication);
  Participant* find(const std::string& identity);
  Publication* findPublication(const std::string& sid);

  void endWhatIsForbidden();
  void giveUpLater();
  void greet();
  void listen();
  void look();
  void changed(std::chrono::milliseconds pause = 0ms);
  void show();

  const Events events_;
  const std::shared_ptr<Core> core_ = Core::get();
  Phase phase_ = Phase::idle;
  std::optional<app::Completer<void>> connecting_;
  app::Timer limit_;                      // for connecting, then for each reconnecting
  std::optional<Impatience> impatience_;  // while reconnecting, as the next
  std::optional<BeforeConnecting> returning_;
  Handle room_;

  // As the server has it; `participants_` are the records that were handed out last.
  Participant me_{.isLocal = true};
  std::string session_;  // our sid of now; `me_` keeps the first
  std::vector<Participant> others_;
  std::vector<ParticipantPtr> participants_;
  std::vector<std::string> newcomers_;  // of whom canReceive() still has to tell
  std::map<std::shared_ptr<AudioTrack>, Speech> heard_;
  app::Timer showing_, looking_;

  const std::shared_ptr<Sending> sending_ = std::make_shared<Sending>([this] { show(); });
  Receiving receiving_;
};

app::Task<void> CoreRoom::connect(std::string url, std::string token, std::chrono::milliseconds limit) {
  const auto self = shared_from_this();
  if (phase_ != Phase::idle) throw std::logic_error("a room is joined once");
  phase_ = Phase::connecting;
  // Else the core might come back into a room that was left, and take the place of somebody who joins again.
  for (const auto* goodbye : Goodbye::all) goodbye->isHeard.complete(false);
  while (!Goodbye::all.empty() && phase_ == Phase::connecting) co_await app::sleepFor(20ms);
  if (phase_ != Phase::connecting) throw RoomError(kLeft);
  pb::FfiRequest request;
  auto& connect = *request.mutable_connect();
  setServer(url, token);
  connect.set_url(url);
  connect.set_token(token);
  auto& options = *connect.mutable_options();
  options.set_auto_subscribe(false);
  options.set_dynacast(true);
  options.set_join_retries(0);
  for (const auto& address : stunServers) options.mutable_rtc_config()->add_ice_servers()->add_urls(address);
  core_->request(request, &connect, [weak = weak_from_this(), core = core_](pb::FfiEvent& event) {
    auto& reply = *event.mutable_connect();
    const auto room = weak.lock();
    if (room && room->phase_ == Phase::connecting) {
      if (reply.has_result()) return room->onConnected(*reply.mutable_result());
      const auto waiting = std::exchange(room->connecting_, std::nullopt);
      room->end();
      waiting->fail(RoomError(reply.error()));
    } else if (reply.has_result()) {  // left meanwhile
      Handle left(reply.mutable_result()->mutable_room()->mutable_handle());
      getReady(*core, left);  // else the core panics, although the room is being left
      app::spawn(leave(core, std::move(left)));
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
  sending_->start(Handle(result.mutable_local_participant()->mutable_handle()));
  me_ = participantOf(result.local_participant().info());
  me_.isLocal = true;
  session_ = me_.sid;
  for (auto& other : *result.mutable_participants()) {
    const auto& info = other.participant().info();
    addParticipant(info);
    for (auto& publication : *other.mutable_publications()) addPublication(info.identity(), publication);
  }
  core_->onRoomEvent(room_.id(), [weak = weak_from_this()](pb::RoomEvent& event) {
    if (const auto room = weak.lock()) room->onEvent(event);
  });
  getReady(*core_, room_);
  returning_.emplace([this] { return leaveIfReplaced(); });
  show();
  look();
  if (result.room().info().active_recording()) events_.recording(true);
  std::exchange(connecting_, std::nullopt)->complete();
}

// As after a broken connection: there are events, and all that is sent and wanted goes on.
app::Task<void> CoreRoom::beginAnew() {
  const auto self = shared_from_this();
  const bool isPoor = me_.quality == ConnectionQuality::poor || me_.quality == ConnectionQuality::lost;
  if (isPoor || co_await receiving_.isLate() || phase_ != Phase::connected) co_return;
  g_warning("something wanted doesn't come; connecting anew");
  pb::FfiRequest request;
  request.mutable_simulate_scenario()->set_room_handle(room_.id());
  request.mutable_simulate_scenario()->set_scenario(pb::SIMULATE_FULL_RECONNECT);
  core_->request(request);
}

app::Task<void> CoreRoom::leaveIfReplaced() {
  const auto self = shared_from_this();
  if (!co_await isReplaced(events_.mayReturn()) || phase_ == Phase::ended) co_return;
  app::spawn(leaveUnheard(core_, end()));
  events_.ended(End::joinedElsewhere);
}

// Stops sending and receiving at once, and gives the room to whoever has to leave it.
Handle CoreRoom::end() {
  phase_ = Phase::ended;
  limit_.stop();
  impatience_.reset();
  showing_.stop();
  looking_.stop();
  if (const auto waiting = std::exchange(connecting_, std::nullopt)) waiting->fail(RoomError(kLeft));
  sending_->stop();
  receiving_.stop();
  if (room_) core_->onRoomEvent(room_.id(), nullptr);
  returning_.reset();
  return std::move(room_);
}

app::Task<void> CoreRoom::leaving() {
  const bool isReconnecting = phase_ == Phase::reconnecting;
  return isReconnecting ? leaveOnceReconnected(core_, end(), events_.mayReturn) : leave(core_, end());
}

app::Task<void> CoreRoom::disconnect() {
  const auto self = shared_from_this();
  co_await app::within(2s, leaving());
}

void CoreRoom::onEnd(End reason) {
  const auto self = shared_from_this();
  app::spawn(leaving());
  events_.ended(reason);
}

// ---- Events

void CoreRoom::onEvent(pb::RoomEvent& event) {
  const auto self = shared_from_this();  // a handler may let go of the room
  const auto mute = [this](const std::string& identity, const std::string& sid, bool muted) {
    if (identity == me_.identity) {
      const auto source = sending_->onMuted(sid, muted);
      if (source && muted) events_.endedByServer(*source);  // before a gate that is still open can unmute it again
    } else if (auto* publication = findPublication(sid)) {
      publication->muted = muted;
      // Also when it comes on: pictures were still on their way when it went off.
      const auto track = TrackRegistry::video(sid);
      if (track && publication->source != Source::screen) track->push(nullptr);
    }
  };
  switch (event.message_case()) {
    case pb::RoomEvent::kParticipantConnected:
      addParticipant(event.participant_connected().info().info());
      // The core tells of everybody anew, up to three seconds before the server tells of us.
      if (phase_ == Phase::reconnecting) events_.readmitted();
      break;
    case pb::RoomEvent::kParticipantDisconnected: {
      const auto& identity = event.participant_disconnected().participant_identity();
      if (const auto* gone = find(identity); gone && !gone->isLocal)
        for (const auto& publication : gone->publications) receiving_.onWithdrawn(publication.sid);
      std::erase_if(others_, [&](const auto& other) { return other.identity == identity; });
      return changed(kUntilSure);
    }
    case pb::RoomEvent::kTrackPublished: {
      auto& published = *event.mutable_track_published();
      addPublication(published.participant_identity(), *published.mutable_publication());
      break;
    }
    case pb::RoomEvent::kTrackUnpublished: {
      const auto& sid = event.track_unpublished().publication_sid();
      receiving_.onWithdrawn(sid);
      for (auto& other : others_) std::erase_if(other.publications, [&](const auto& sent) { return sent.sid == sid; });
      return changed(kUntilSure);
    }
    case pb::RoomEvent::kTrackSubscribed: {
      auto& track = *event.mutable_track_subscribed()->mutable_track();
      if (auto* publication = findPublication(track.info().sid())) receiving_.onArrived(track, *publication);
      break;
    }
    case pb::RoomEvent::kTrackUnsubscribed: {
      const auto& sid = event.track_unsubscribed().track_sid();
      receiving_.onStopped(sid);
      if (auto* publication = findPublication(sid)) publication->video = nullptr, publication->audio = nullptr;
      return changed(kUntilSure);
    }
    case pb::RoomEvent::kTrackSubscriptionFailed:
      return g_warning("no subscription to %s: %s", event.track_subscription_failed().track_sid().c_str(),
                       event.track_subscription_failed().error().c_str());
    case pb::RoomEvent::kTrackMuted:
      mute(event.track_muted().participant_identity(), event.track_muted().track_sid(), true);
      break;
    case pb::RoomEvent::kTrackUnmuted:
      mute(event.track_unmuted().participant_identity(), event.track_unmuted().track_sid(), false);
      break;
    case pb::RoomEvent::kLocalTrackUnpublished:
      return sending_->onUnpublished(event.local_track_unpublished().publication_sid());
    case pb::RoomEvent::kLocalTrackRepublished:
      return sending_->onRepublished(event.local_track_republished().previous_sid(),
                                     event.local_track_republished().info().sid());
    case pb::RoomEvent::kParticipantMetadataChanged:
      if (auto* who = find(event.participant_metadata_changed().participant_identity()))
        who->metadata = event.participant_metadata_changed().metadata();
      break;
    case pb::RoomEvent::kParticipantNameChanged:
      if (auto* who = find(event.participant_name_changed().participant_identity()))
        who->name = app::plainName(event.participant_name_changed().name());
      break;
    case pb::RoomEvent::kParticipantPermissionChanged:
      if (auto* who = find(event.participant_permission_changed().participant_identity()))
        who->permissions = permissionsOf(event.participant_permission_changed().permission());
      endWhatIsForbidden();
      break;
    case pb::RoomEvent::kParticipantsUpdated:
      for (const auto& info : event.participants_updated().participants())
        if (info.identity() == me_.identity && std::exchange(session_, info.sid()) != info.sid()) events_.readmitted();
      return;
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
      return events_.data({.topic = packet.user().topic(),
                           .sender = packet.participant_identity(),
                           .data = {reinterpret_cast<const char*>(data.data_ptr()), data.data_len()}});
    }
    case pb::RoomEvent::kParticipantActive:
      newcomers_.push_back(event.participant_active().participant_identity());
      return greet();
    case pb::RoomEvent::kReconnecting:
      if (phase_ == Phase::reconnecting) return;
      phase_ = Phase::reconnecting;
      impatience_.emplace();
      receiving_.onReconnecting();
      sending_->onReconnecting();
      giveUpLater();
      show();
      return events_.reconnecting();
    case pb::RoomEvent::kReconnected: {
      phase_ = Phase::connected;
      limit_.stop();
      impatience_.reset();
      // The server rates a connection once, and then tells only of changes. What it said meanwhile is lost.
      if (me_.quality == ConnectionQuality::unknown) me_.quality = ConnectionQuality::good;
      receiving_.onReconnected();
      // All the others count as new for the core, if it had to begin anew.
      std::erase_if(newcomers_, [this](const auto& identity) {
        const auto* who = find(identity);
        return !who || std::ranges::any_of(participants_, [&](const auto& old) { return old->sid == who->sid; });
      });
      sending_->onReconnected();  // may show them
      show();
      events_.reconnected();
      return greet();
    }
    case pb::RoomEvent::kDisconnected:
      phase_ = Phase::ended;  // nothing will reconnect it
      return onEnd(endOf(event.disconnected().reason()));
    default:
      return;
  }
  changed();
}

// The server drops it without a word, and doesn't know it any more when the right is given back.
void CoreRoom::endWhatIsForbidden() {
  for (const auto& sent : sending_->publications()) {
    if (me_.permissions.allows(sent.source)) continue;
    events_.endedByServer(sent.source);
    app::spawn(sending_->unpublish(sent.source));
  }
}

void CoreRoom::giveUpLater() {
  limit_.start(kReconnecting, [this] { onEnd(End::connectionLost); });
}

void CoreRoom::greet() {
  if (phase_ != Phase::connected) return;
  show();  // listeners may look up who it is
  for (const auto& identity : std::exchange(newcomers_, {}))
    if (phase_ == Phase::connected) events_.canReceive(identity);
}

// Whether somebody speaks is decided by what is heard here. The server tells only whose loudness has changed, and the
// core leaves out those who have stopped speaking.
void CoreRoom::listen() {
  auto former = std::exchange(heard_, {});
  const auto listenTo = [&](Participant& who) {
    who.speaking = false;
    for (const auto& sent : who.publications) {
      if (!sent.audio || sent.muted || sent.source == Source::screenAudio) continue;
      heard_.insert(former.extract(sent.audio));
      const auto speech = heard_.try_emplace(sent.audio, *sent.audio, [weak = weak_from_this()] {
        if (const auto room = weak.lock()) room->changed();
      });
      who.speaking |= phase_ == Phase::connected && speech.first->second.isHeard();
    }
  };
  listenTo(me_);
  std::ranges::for_each(others_, listenTo);
}

// Nobody tells us when somebody's pictures stand still because a line is too thin. And where pictures fill the line,
// the connection to the server may be lost while everybody is still heard.
void CoreRoom::look() {
  looking_.start(1s, [this] { look(); });
  bool came = false;
  for (auto& other : others_) {
    for (auto& sent : other.publications) {
      const bool wasWaiting = sent.waiting;
      came |= receiving_.look(sent);
      if (sent.waiting != wasWaiting) changed();
    }
  }
  if (came && phase_ == Phase::reconnecting) giveUpLater();
}

// Several changes are shown together, as when somebody joins with all that they send.
void CoreRoom::changed(std::chrono::milliseconds pause) {
  if (!showing_.running() && phase_ != Phase::ended) showing_.start(pause, [this] { show(); });
}

void CoreRoom::show() {
  showing_.stop();
  me_.publications = sending_->publications();
  listen();

  const auto record = [this](const Participant& now) {
    const auto same = std::ranges::find_if(participants_, [&](const auto& old) { return *old == now; });
    return same == participants_.end() ? std::make_shared<const Participant>(now) : *same;
  };
  std::vector<ParticipantPtr> shown{record(me_)};
  if (phase_ == Phase::reconnecting) {
    // The core reports everybody gone first, and then there again. They stay, but nobody is heard.
    for (const auto& last : participants_ | std::views::drop(1)) {
      Participant other = *last;
      other.speaking = false;
      shown.push_back(record(other));
    }
  } else {
    std::ranges::transform(others_, std::back_inserter(shown), record);
  }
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

void CoreRoom::addParticipant(const pb::ParticipantInfo& info) {
  if (!find(info.identity())) others_.push_back(participantOf(info));
}

void CoreRoom::addPublication(const std::string& identity, pb::OwnedTrackPublication& publication) {
  auto* const sender = find(identity);
  const auto& info = publication.info();
  if (!sender || findPublication(info.sid())) return;
  const auto& sent = sender->publications.emplace_back(publicationOf(info));
  if (!sent.encrypted) receiving_.onOffered(sent.sid, Handle(publication.mutable_handle()));  // else it would be noise
}

}  // namespace

void finish() {
  bool late = false;
  app::Timer limit;
  limit.start(1s, [&] { late = true; });
  while (Core::isRunning() && !late) g_main_context_iteration(nullptr, TRUE);
  Core::abandon();
}

void useStunServers(std::vector<std::string> addresses) { stunServers = std::move(addresses); }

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
