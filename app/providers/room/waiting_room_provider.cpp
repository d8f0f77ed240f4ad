/*
 * Serves both sides of the waiting room. For somebody outside, requestJoin() knocks and then asks
 * again and again, while receive() may bring the decision sooner over the channel; either way it
 * lands in the phase, which ends the loop. For a host, the second notifier keeps the list of those
 * who wait, from frames or from load(), and listens for them only as long as the user has that
 * right. Both sources go through show(), which hides the people about whom a decision is under
 * way.
 */
#include "providers/room/waiting_room_provider.h"

#include "core/constants/ws_destinations.h"
#include "core/utils/json.h"
#include "core/utils/text.h"
#include "data/repositories/meeting_repository.h"
#include "providers/auth/auth_provider.h"
#include "providers/room/room_leave.h"
#include "toolkit/name.h"

namespace app {

std::string nameOf(const WaitingParticipant& who) {
  const std::string name = plainName(who.participantName);
  return who.isPhone() ? leftToRight(name) : name;
}

/// These frames are no events like those of the meeting itself.
static std::string kindOf(const Value& body) {
  const auto* kind = body.get<std::string>("eventType");
  // An empty kind matches none of those the receivers look for, so such a frame is ignored.
  return kind ? *kind : "";
}

// ---- Who waits

WaitingRoomNotifier::WaitingRoomNotifier(std::chrono::milliseconds interval, std::chrono::milliseconds longestAbsence)
    : StateNotifier({}), interval_(interval), absence_(longestAbsence), meetings_(meetingRepositoryProvider()) {}

WaitingRoomNotifier::~WaitingRoomNotifier() {
  if (waits() || state().phase == Phase::denied) spawn(giveUpAdmission(meetingId_));
  // requestJoin() sets guestId_ and opens the channel, so without it there is nothing to close.
  // After admission the channel stays open.
  if (guestId_ && state().phase != Phase::admitted) channel_->disconnect();
}

Task<void> WaitingRoomNotifier::requestJoin(std::string meetingId, std::string name) {
  meetingId_ = std::move(meetingId);
  const UserModel* user = authNotifierProvider()->state().user();
  guestId_ = guestParticipantId();
  if (user) name = user->fullName();
  if (name.empty()) name = "Guest";
  set({.phase = Phase::waiting});

  // User 42 gets "u:42", a guest "g:" and the guest id. The same key goes into the connection and
  // into the name of the queue below.
  const std::string key = user ? "u:" + std::to_string(user->id) : "g:" + *guestId_;
  channel_->connect({.guestName = name, .meetingId = meetingId_, .participantId = key});
  // Subscribed before the first knock, so that a quick decision isn't missed.
  answers_ =
      channel_->subscribe(WsDestinations::participantQueue(key), [this](const StompFrame& frame) { receive(frame); });
  bool hasKnocked = false, mayBeForgotten = false;
  const auto knock = [&] { return meetings_->requestWaitingRoomEntry(meetingId_, name, guestId_); };
  std::optional<Time> session;
  while (waits()) {
    // Without an answer everything stays as it is. But no host has heard a knock that got lost, so it is repeated.
    if (!hasKnocked) hasKnocked = (co_await knock()).has_value();
    const auto answer = co_await meetings_->getJoinReadiness(meetingId_, guestId_);
    // receive() may have changed the phase during the wait for this answer. Without the second
    // look, an older "waiting" could replace an admission.
    if (answer && waits()) follow(*answer);
    // Each session of a meeting has a list of its own, and one may have ended while nothing was heard.
    const bool isRunning = answer && !state().notStarted;
    // The first start time is compared with itself and changes nothing. If 10:00 was noted and
    // 11:00 comes, another session runs, and the flag is set. Without a start time the noted one
    // stays.
    if (isRunning && waits())
      if (const auto now = co_await startOfSession())
        mayBeForgotten |= std::exchange(session, now).value_or(*now) != *now;
    // Reads the flag and sets it anew in one step: a round without an answer, or before the start,
    // leaves it true for the next. So if round 1 gets no answer and round 2 finds the meeting
    // running, round 2 knocks again. If that knock fails, hasKnocked is false, and the next round
    // begins with another.
    if (std::exchange(mayBeForgotten, !isRunning) && isRunning && waits()) hasKnocked = (co_await knock()).has_value();
    if (waits()) co_await sleepFor(interval_);
  }
}

/// Nothing else tells one session from the next to somebody outside.
Task<std::optional<Time>> WaitingRoomNotifier::startOfSession() {
  const auto meeting = co_await meetings_->validateJoinToken(meetingId_);
  co_return meeting ? meeting->actualStartTime : std::nullopt;
}

void WaitingRoomNotifier::receive(const StompFrame& frame) {
  // A body that can't be parsed becomes an empty value, and so has no kind.
  const std::string kind = kindOf(parseJson(frame.body).value_or(Value()));
  if (kind == "PARTICIPANT_ADMITTED") set({.phase = Phase::admitted});
  if (kind == "PARTICIPANT_DENIED") set({.phase = Phase::denied});
}

void WaitingRoomNotifier::follow(const JoinReadiness& answer) {
  // Each branch sets a whole new state, so flags of the answer before don't linger. A readiness
  // not named here counts as waiting.
  const std::string& readiness = answer.readiness;
  if (readiness == "READY") {
    set({.phase = Phase::admitted});
  } else if (readiness == "ENDED" || readiness == "DENIED") {
    set({.phase = Phase::denied, .ended = readiness == "ENDED"});
  } else if (readiness == "SIGN_IN_REQUIRED") {
    set({.phase = Phase::denied, .signInRequired = true});
  } else {
    absence_.end();
    set({.phase = Phase::waiting, .notStarted = readiness == "NOT_STARTED", .canStart = answer.canStart});
  }
}

// ---- Who lets them in

WaitingRoomParticipantsNotifier::WaitingRoomParticipantsNotifier(std::string meetingId)
    : StateNotifier({}), meetingId_(std::move(meetingId)), meetings_(meetingRepositoryProvider()) {
  subscriptions_.push_back(room_->listen([this](auto&&) { followRights(); }));
  subscriptions_.push_back(coHosts_->listen([this](auto&&) { followRights(); }));
  // The rights may be there already, so they are looked at once without waiting for a change.
  followRights();
}

void WaitingRoomParticipantsNotifier::followRights() {
  const bool isHost = isEffectiveHost(room_->state(), coHosts_->state());
  // The listeners also run for changes that have nothing to do with rights; only a switch of the
  // role goes on. isHost_ is new before the reload, because load() depends on it.
  if (std::exchange(isHost_, isHost) == isHost) return;
  sync_.reload();
  if (!isHost) {
    knocks_ = {};
    return set({});
  }
  knocks_ = channel_->subscribe(WsDestinations::meetingHosts(meetingId_),
                                [this](const StompFrame& frame) { receive(frame); });
}

void WaitingRoomParticipantsNotifier::receive(const StompFrame& frame) {
  const Value body = parseJson(frame.body).value_or(Value());
  const std::string kind = kindOf(body);
  if (kind != "WAITING_LIST_UPDATED" && kind != "PARTICIPANT_WAITING") return;
  const Value* list = body.at("waitingParticipants");
  auto waiting = recordsFromJson<WaitingParticipant>(list);
  // A frame without a readable list still says that something changed, so the list is fetched.
  if (!list || !waiting) return sync_.reload();
  sync_.heard();
  show(std::move(*waiting));
}

void WaitingRoomParticipantsNotifier::show(std::vector<WaitingParticipant> waiting) {
  // A list made before the service acted may still name somebody just decided on. While "g:5" is
  // being admitted, a frame with "g:5" and "u:7" shows only "u:7".
  std::erase_if(waiting, [this](const auto& who) { return std::ranges::count(decided_, who.participantKey) > 0; });
  set(std::move(waiting));
}

Task<Result<>> WaitingRoomParticipantsNotifier::load(MeetingSync::IsLatest isLatest) {
  if (!isHost_) co_return Result<>();
  const auto waiting = co_await meetings_->getWaitingRoomList(room_->state().pass());
  // Asked after the wait, so that an overtaken answer doesn't replace a newer list.
  if (waiting && isLatest()) show(*waiting);
  co_return done(waiting);
}

Task<Result<>> WaitingRoomParticipantsNotifier::admit(std::string participantKey) {
  return decide(&MeetingRepository::admitWaitingParticipant, std::move(participantKey));
}

Task<Result<>> WaitingRoomParticipantsNotifier::deny(std::string participantKey) {
  return decide(&MeetingRepository::denyWaitingParticipant, std::move(participantKey));
}

Task<Result<>> WaitingRoomParticipantsNotifier::decide(Decision decision, std::string participantKey) {
  const auto self = shared_from_this();  // people are let in, whatever the host does meanwhile
  sync_.heard();
  decided_.push_back(participantKey);
  // Filters the present list again, which takes the person out before the service has answered.
  show(state());
  const auto done = co_await (*meetings_.*decision)(room_->state().pass(), participantKey);
  // The mark goes whether it worked or not; otherwise somebody who knocks again later would stay
  // hidden.
  std::erase(decided_, participantKey);
  // The person is already gone from the state, so after a failure only a fresh list can bring them
  // back.
  if (!done) sync_.reload();
  co_return done;
}

}  // namespace app
