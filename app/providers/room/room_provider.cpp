#include "providers/room/room_provider.h"

#include <algorithm>

#include "config/livekit_config.h"
#include "data/repositories/meeting_repository.h"
#include "media/stun.h"
#include "providers/auth/auth_provider.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/local_recording_room_provider.h"
#include "providers/room/meeting_sync.h"
#include "providers/room/room_failure.h"
#include "providers/room/room_leave.h"
#include "services/realtime/websocket_notifier.h"
#include "services/wake_up.h"

using namespace std::chrono_literals;

namespace app {
namespace {

using media::Source;
using Phase = RoomState::Phase;

const ApiException kEnded{.code = "meeting_ended_by_host"};

ApiException explain(media::Room::End end) {
  switch (end) {
    case media::Room::End::roomDeleted:
      return kEnded;
    case media::Room::End::removed:
      return {.code = "removed_from_meeting_by_host"};
    case media::Room::End::joinedElsewhere:
      return {.code = "duplicate_meeting_session"};
    case media::Room::End::sessionExpired:
      return {.message = "Your meeting session expired. Rejoin to continue."};
    case media::Room::End::serverShutdown:
      return {.message = "The meeting server restarted. Rejoining may restore your session."};
    case media::Room::End::connectionLost:
      break;
  }
  return {.message = "You were disconnected from the meeting. Trying to reconnect may help."};
}

bool isAnotherSharing(const media::Room& room) {
  return std::ranges::any_of(room.participants(),
                             [](const auto& who) { return !who->isLocal && who->find(Source::screen); });
}

/// Not if the same account has come in with another device while this one was away.
Task<bool> mayReturn(std::shared_ptr<LiveKitService> service, RoomTicket ticket) {
  const auto token = co_await service->askToReturn(std::move(ticket), 1s);  // a phone may have joined since
  co_return token || ruleFor(token.error()).reason != RoomFailure::alreadyJoined;
}

/// Passes a value to those who listen now, and keeps nothing of it.
template <class T>
void handOn(ValueNotifier<T>& listeners, T news) {
  listeners.set(std::move(news));
  listeners.set(nullptr);
}

}  // namespace

RoomNotifier::RoomNotifier(std::chrono::milliseconds longestAbsence) : StateNotifier({}), absence_(longestAbsence) {
  const auto follow = [this](const PreMeetingPreferences& wishes) {
    update([&](auto& now) {
      now.cameraWanted = wishes.cameraEnabled;
      now.microphoneWanted = wishes.micEnabled;
    });
    sending_.publish();
  };
  follow(preferences_->state());
  subscriptions_.push_back(preferences_->listen(follow));
  subscriptions_.push_back(media_->listen([this](const LocalMediaState&) { sending_.publish(); }));
  subscriptions_.push_back(wakeUpProvider()->listen([this](int) { stayPresent(); }));
}

RoomNotifier::~RoomNotifier() {
  if (const auto room = letGo()) spawn(room->disconnect());
}

// ---- Joining and leaving

void RoomNotifier::prewarm(RoomTicket ticket) {
  if (state().phase != Phase::disconnected && state().phase != Phase::error) return;
  ticket.isGuest = !authNotifierProvider()->state().user();
  service_->prewarm(std::move(ticket));
}

Task<void> RoomNotifier::connect(RoomTicket ticket) {
  if (state().phase == Phase::connecting) co_return;
  if (const auto former = letGo()) spawn(former->disconnect());
  if (ticket.meetingUuid != state().meetingUuid) {
    sending_.endShare();  // it was meant for others
    localRecordingRoomProvider()->clear();
    wasInside_ = false;
  }
  const auto isLatest = joins_.next();
  absence_.end();
  ticket.isGuest = !authNotifierProvider()->state().user();
  ticket_ = std::make_shared<RoomTicket>(ticket);
  update([&](auto& now) {
    now = {.phase = Phase::connecting,
           .meetingUuid = ticket.meetingUuid,
           .cameraWanted = now.cameraWanted,
           .microphoneWanted = now.microphoneWanted,
           .screenWanted = now.screenWanted};
  });
  coHostProvider()->clear();
  meetingEndReasonProvider()->set({});
  capturing_ = media_->capture();  // the devices open while the server is asked

  const bool wasPrewarmed = service_->wasPrewarmed(ticket);
  const auto token = co_await service_->fetchToken(ticket);
  if (!isLatest()) co_return;
  if (!token) {
    // If the meeting was running a moment ago, both reasons may mean that it is over. But links expire, too.
    const RoomFailure reason = ruleFor(token.error()).reason;
    const bool saysNotRunning = reason == RoomFailure::notStarted || reason == RoomFailure::linkExpired;
    const bool isOver = (wasPrewarmed || wasInside_) && saysNotRunning &&
                        (co_await hasEnded()).value_or(reason == RoomFailure::notStarted);
    if (!isLatest()) co_return;
    co_return fail(isOver ? kEnded : token.error());
  }
  if (wasPrewarmed) spawn(leaveIfEnded());
  co_await enter(*token);
}

Task<void> RoomNotifier::enter(LiveKitTokenResponse token) {
  const auto isLatest = joins_.current();
  packets_ = std::make_unique<Backlog>();
  media::useStunServers(LiveKitConfig::defaults().stunServers);
  const auto room = room_ = media::Room::create(events(), media_->speakers);
  sending_.sendTo(room);
  bool connected = true;
  try {
    co_await room->connect(token.wsUrl, token.accessToken);
  } catch (const media::RoomError& error) {
    connected = false;
    if (isLatest()) g_warning("joining failed: %s", error.what());
  }
  if (!isLatest()) co_return;
  if (!connected) co_return fail({.message = "Couldn't connect to the meeting.", .code = "meeting_connect_failed"});
  wasInside_ = true;
  update([&](auto& now) {
    now.phase = Phase::connected;
    now.room = room;
    now.token = token;
  });
  report_ = std::make_unique<CameraSendReport>(room);
  if (isAnotherSharing(*room)) sending_.endShare();  // somebody took over meanwhile
  refresh();
  everyFiveSeconds();
}

/// After a long absence the media server lets people back in as they first came, even if they were removed meanwhile.
/// If their name or rights are others by now, such as a co-host's, they join anew, so that everybody sees it.
Task<void> RoomNotifier::comeUpToDate() {
  const auto room = room_;
  if (!room || !room->isConnected() || !std::exchange(isReadmitted_, false)) co_return;
  const auto token = co_await service_->askToReturn(*ticket_, 5s);
  if (room != room_) co_return;
  isReadmitted_ = !room->isConnected() || (!token && !isFinal(token.error()));  // then again in a moment
  if (isReadmitted_) co_return;
  if (!token) co_return sendsAway(token.error()) ? fail(token.error()) : spawn(leaveIfEnded());
  if (isUpToDate(*state().self(), token->accessToken)) co_return;
  auto capturing = std::move(capturing_);  // the devices stay open
  spawn(letGo()->disconnect());
  capturing_ = std::move(capturing);
  update([](auto& now) { now.phase = Phase::reconnecting; });
  co_await enter(*token);
}

Task<Result<bool>> RoomNotifier::hasEnded() {
  const auto meeting = co_await meetingRepositoryProvider()->validateJoinToken(ticket_->meetingUuid);
  if (!meeting) co_return std::unexpected(meeting.error());
  co_return meeting->meetingStatus != MeetingStatus::started;
}

/// With a token from before the meeting's end, somebody can still get in, and would be alone there.
Task<void> RoomNotifier::leaveIfEnded() {
  const auto isLatest = joins_.current();
  const auto ended = co_await hasEnded();
  if (!isLatest()) co_return;
  if (ended && *ended) fail(kEnded);
  if (!ended && !isFinal(ended.error())) isReadmitted_ = true;  // asked again in a moment
}

Task<void> RoomNotifier::retryJoinWithTakeover() {
  if (!ticket_) co_return;
  auto ticket = *ticket_;
  ticket.takeover = true;
  co_await connect(std::move(ticket));
}

Task<void> RoomNotifier::retryJoinWithPasscode(std::string passcode) {
  if (!ticket_) co_return;
  ticket_->passcode = std::move(passcode);
  co_await reconnectToLastMeeting();
}

Task<void> RoomNotifier::reconnectToLastMeeting() {
  if (!ticket_ || state().isLive()) co_return;
  auto ticket = *ticket_;
  ticket.takeover = false;
  co_await connect(std::move(ticket));
}

Task<void> RoomNotifier::disconnect() {
  const auto room = letGo();
  sending_.endShare();
  wasInside_ = false;
  service_->clearPrewarm();
  update([](auto& now) { now = {.cameraWanted = now.cameraWanted, .microphoneWanted = now.microphoneWanted}; });
  if (room) co_await room->disconnect();
}

Task<Result<>> RoomNotifier::updateDisplayName(std::string name) {
  name = sendableName(name);
  if (name.empty()) co_return std::unexpected(ApiException{.message = "Display name cannot be empty"});
  if (!state().self()) co_return std::unexpected(ApiException{.message = "Not connected"});
  const auto ticket = ticket_;
  const auto renamed =
      co_await meetingRepositoryProvider()->renameParticipant(state().pass(), state().self()->identity, name);
  if (renamed && ticket == ticket_) keepName(std::move(name));
  co_return renamed;
}

/// For the next time that the user joins, or that the realtime channel opens.
void RoomNotifier::keepName(std::string name) {
  ticket_->participantName = name;
  webSocketNotifierProvider()->rename(name);
  update([&](auto& now) {
    if (now.token) now.token->participantName = std::move(name);
  });
}

/// From now on nothing is sent or received, and answers that are still on their way are ignored.
std::shared_ptr<media::Room> RoomNotifier::letGo() {
  joins_.drop();
  pulse_.stop();
  isReadmitted_ = false;
  sending_.sendTo(nullptr);
  packets_.reset();
  report_.reset();
  capturing_ = {};
  return std::move(room_);
}

/// A shared screen is kept if the client may come back: somebody who presents looks at another window, and wouldn't
/// notice that the others don't see it any more.
void RoomNotifier::fail(ApiException failure) {
  if (const auto room = letGo()) spawn(room->disconnect());
  if (!state().screenWanted || !ruleFor(failure).allowsComingBack()) sending_.endShare();
  update([&](auto& now) {
    now = {.phase = Phase::error,
           .meetingUuid = now.meetingUuid,
           .cameraWanted = now.cameraWanted,
           .microphoneWanted = now.microphoneWanted,
           .screenWanted = now.screenWanted,
           .failure = std::move(failure)};
  });
}

// ---- What happens in the room

media::Room::Events RoomNotifier::events() {
  return {
      .changed = [this] { refresh(); },
      .reconnecting =
          [this] {
            service_->forgetReturn();
            if (stayPresent()) update([](auto& now) { now.phase = Phase::reconnecting; });
          },
      .reconnected =
          [this] {
            if (!stayPresent()) return;
            if (isAnotherSharing(*room_)) sending_.endShare();
            update([](auto& now) { now.phase = Phase::connected; });
            refresh();
            spawn(comeUpToDate());
          },
      .mayReturn = [service = service_, ticket = ticket_] { return mayReturn(service, *ticket); },
      .readmitted =
          [this] {
            isReadmitted_ = true;
            spawn(comeUpToDate());
          },
      .ended = [this](media::Room::End end) { fail(explain(end)); },
      .data =
          [this](const media::DataPacket& packet) {
            if (!packets_ || !data_.contains(packet.topic)) return;
            packets_->add([this, packet = std::make_shared<const media::DataPacket>(packet)] {
              const auto self = shared_from_this();  // whoever takes it may leave
              handOn(data_[packet->topic], packet);
            });
          },
      .canReceive =
          [this](const std::string& identity) {
            const auto self = shared_from_this();
            if (const auto who = state().find(identity)) handOn(newcomer_, who);
          },
      .recording = [this](bool active) { update([&](auto& now) { now.recording = active; }); },
      .endedByServer = [this](Source source) { sending_.turnOff(source); },
  };
}

void RoomNotifier::refresh() {
  if (!room_ || state().room != room_) return;  // not joined yet
  const auto former = state().participants;
  update([this](auto& now) {
    now.participants = room_->participants();
    std::erase_if(now.participants, [](const auto& other) {
      return !other->isLocal && (other->identity == "system-announcer" || isWaiting(*other));
    });
    now.screenSharers = screenSharersAmong(now.participants, now.screenSharers);
  });
  if (!room_) return;  // somebody who was told has left the meeting
  // Renamed, perhaps by a host. Somebody who has been away has the name of the first token for a moment.
  const std::string& name = state().self()->name;
  if (state().phase == Phase::connected && !former.empty() && former.front()->name != name) keepName(name);
  subscribe();
  sending_.publish();
}

void RoomNotifier::updateVideoSubscriptions(std::set<std::string> participantSids) {
  visible_ = std::move(participantSids);
  subscribe();
}

void RoomNotifier::updateRecordedVideo(std::set<std::string> identities) {
  if (identities == recorded_) return;
  recorded_ = std::move(identities);
  subscribe();
}

void RoomNotifier::subscribe() {
  if (!room_) return;
  for (const auto& participant : room_->participants())
    if (!participant->isLocal)
      for (const auto& offered : participant->publications)
        room_->want(offered.sid, !offered.isVideo || offered.source == Source::screen ||
                                     visible_.contains(participant->sid) || recorded_.contains(participant->identity));
}

// ---- Data

void RoomNotifier::sendData(const std::string& topic, std::string data, bool reliable,
                            const std::vector<std::string>& to) {
  if (room_) room_->send(topic, std::move(data), reliable, to);
}

Subscription RoomNotifier::onData(const std::string& topic, std::function<void(const media::DataPacket&)> take) {
  return data_[topic].listen([take = std::move(take)](const auto& packet) {
    if (packet) take(*packet);
  });
}

Subscription RoomNotifier::onNewcomer(std::function<void(const media::Participant&)> greet) {
  return newcomer_.listen([greet = std::move(greet)](const auto& who) {
    if (who) greet(*who);
  });
}

// ---- While the meeting lasts

/// The media client is back within two seconds of standby, so somebody who opens the lid hours later would be on air.
/// False if the room was given up because of that.
bool RoomNotifier::stayPresent() {
  const bool isInside = state().isLive() || state().phase == Phase::connecting;
  if (!isInside) return false;
  if (isLongAbsent()) return fail(explain(media::Room::End::connectionLost)), false;
  absence_.end();
  return true;
}

void RoomNotifier::everyFiveSeconds() {
  pulse_.start(5s, [this] {
    if (!stayPresent()) return;
    everyFiveSeconds();
    sending_.check();
    spawn(comeUpToDate());
  });
}

}  // namespace app
