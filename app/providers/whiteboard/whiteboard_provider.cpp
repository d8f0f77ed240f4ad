#include "providers/whiteboard/whiteboard_provider.h"

#include "toolkit/name.h"

using namespace std::chrono_literals;

namespace app {
namespace {

constexpr auto kOpenAgainAfter = 2s;  // the news that the board is open must have been lost
constexpr auto kOpeningLimit = 10s;   // after which nobody expects it to open any more
constexpr auto kNoneOpenAfter = 10s;  // without an answer from the service
constexpr auto kLastStrokes = 3s;     // before the meeting's end: also the stroke under the pen is stored
constexpr auto kNewsTravel = 2s;      // until everybody has heard that only hosts may draw
constexpr auto kEarlyLimit = 5s;      // for marks that arrive before the news that their author may draw
constexpr std::size_t kMostEarly = 1000;

std::int64_t sinceEpoch(auto unit) { return std::chrono::system_clock::now().time_since_epoch() / unit; }

}  // namespace

WhiteboardController::WhiteboardController(std::string meetingId, WhiteboardDependencies dependencies)
    : StateNotifier({}),
      meetingId_(std::move(meetingId)),
      dependencies_(std::move(dependencies)),
      events_(dependencies_.events ? dependencies_.events : meetingEventsProvider(meetingId_)),
      keeper_(meetingId_, dependencies_.room, dependencies_.client, board_, [this] { show(); }),
      exchange_(dependencies_.room, {.take = [this](WbOp op) { receive(std::move(op)); },
                                     .miss = [this] { keeper_.loadLater(); },
                                     .toRepeat = [this] { return toRepeat(); }}) {
  const auto keep = [this](Subscription subscription) { subscriptions_.push_back(std::move(subscription)); };
  keep(events_->on(WsEventType::whiteboard, [this](const MeetingEvent& event) {
    const Value* told = event.data.at("session");
    if (!told) return;
    const auto session = WhiteboardSession::fromJson(*told);
    if (session) return follow(*session);
    g_warning("Failed to parse whiteboard frame: %s", session.error().message.c_str());
  }));
  keep(dependencies_.room->listen([this](const RoomState& room) { followRoom(room); }));
  keep(coHosts_->listen([this](const auto&) { followRights(); }));
  keep(dependencies_.room->onData(kWbLiveTopic, [this](const media::DataPacket& packet) { receiveLive(packet); }));
  followRoom(dependencies_.room->state());
}

// Which board is open.

/// If no answer comes, no board is open, or none any more: its end may have been told while the channel was down.
void WhiteboardController::askForSession() {
  isUpToDate_ = false;
  dependencies_.channel->send("/app/meeting/" + meetingId_ + "/whiteboard/sync", ValueMap());
  assumeNoneOpen_.start(kNoneOpenAfter, [this] {
    if (!isInside_ || !dependencies_.channel->state().isConnected()) return;  // it is asked again then
    isUpToDate_ = true;
    follow({});
  });
}

bool WhiteboardController::announce(const WhiteboardSession& session) {
  return dependencies_.channel->send("/app/meeting/" + meetingId_ + "/whiteboard",
                                     ValueMap{{"type", "WHITEBOARD"}, {"session", session.toJson()}});
}

void WhiteboardController::follow(const WhiteboardSession& told) {
  if (told.breakoutRoomId) return;
  assumeNoneOpen_.stop();
  if (told.isOpen()) openAgain_.stop();
  const auto former = state().session;
  const bool isSame = former && told.isOpen() && former->boardUuid == told.boardUuid;
  if (isSame && told.epoch < board_.epoch() && state().isModerator) {
    WhiteboardSession mended = told;  // somebody did not know of a clear
    mended.epoch = board_.epoch();
    announce(mended);
  }
  if (former && !isSame) putDownStroke();
  keeper_.follow(told);
  if (!isSame) {
    live_ = {};
    // Each board begins with a higher epoch than the one before, so that late strokes stay out and early ones are kept.
    // Other clients close and open each with epoch 0.
    const bool isBehind = former ? told.epoch <= board_.epoch() : told.epoch < board_.epoch();
    if (isBehind && former) before_ = board_;
    if (isBehind && told.isOpen()) board_ = {};
    if (isBehind && !told.isOpen() && former) board_.advanceTo(board_.nextEpoch());
  }
  board_.advanceTo(told.epoch);
  const bool isRestricted = isSame && former->allowAllDraw && !told.allowAllDraw;
  if (isRestricted) restrictedAt_ = Clock::now();
  update([&](WhiteboardState& now) { now.session = told.isOpen() ? std::optional(told) : std::nullopt; });
  if (isRestricted && !state().isModerator) keeper_.storeRest();  // it can't be sent to newcomers
  takeEarly();
  show();
  showOthers();
  expireSoon();
  if (isInside_ && !std::exchange(isUpToDate_, true)) exchange_.catchUp();
}

bool WhiteboardController::open() {
  if (!state().isModerator || state().isOpen()) return true;
  const std::int64_t now = sinceEpoch(1ms);
  opening_ = {.boardUuid = std::to_string(now) + "_" + (me_.empty() ? "host" : me_),
              .state = "open",
              .epoch = board_.epoch(),
              .openedAtMs = now};
  return announceOpening();
}

bool WhiteboardController::announceOpening() {
  const bool isLate = sinceEpoch(1ms) - opening_.openedAtMs > kOpeningLimit / 1ms;
  if (isLate || !announce(opening_)) return false;
  openAgain_.start(kOpenAgainAfter, [this] { announceOpening(); });
  return true;
}

Task<bool> WhiteboardController::close() {
  const auto self = shared_from_this();
  if (!state().isModerator || !state().isOpen()) co_return true;
  if (!dependencies_.channel->state().isConnected()) co_return false;
  co_await keeper_.store();
  co_return !state().isOpen() || announce({.epoch = board_.nextEpoch()});
}

bool WhiteboardController::clear() {
  if (!state().isModerator || !state().isOpen()) return true;
  if (!dependencies_.channel->state().isConnected()) return false;
  WbOp op = draft(WbClear());
  op.epoch = board_.nextEpoch();
  perform(std::move(op));
  WhiteboardSession session = *state().session;
  session.epoch = board_.epoch();
  return announce(session);
}

bool WhiteboardController::setAllowAllDraw(bool allowed) {
  if (!state().isModerator || !state().isOpen()) return true;
  WhiteboardSession session = *state().session;
  session.epoch = board_.epoch();
  session.allowAllDraw = allowed;
  return announce(session);
}

void WhiteboardController::setSecondsLeft(std::optional<int> seconds) {
  if (seconds && *seconds * 1s <= kLastStrokes) putDownStroke();
  keeper_.setSecondsLeft(seconds, state().isModerator);
}

void WhiteboardController::clearParticipantInk() {
  if (!state().isModerator) return;
  WbErase erasing;
  for (const WbMark& mark : board_.marks()) {
    if (!isModerator(mark->by)) erasing.ids.push_back(mark->id);
  }
  if (!erasing.ids.empty()) perform(draft(std::move(erasing)));
}

// Who is there.

void WhiteboardController::followRoom(const RoomState& room) {
  const bool isHere = room.meetingUuid == meetingId_;
  if (isHere && room.token) me_ = room.token->participantId.value_or("");
  isInside_ = isHere && room.phase == RoomState::Phase::connected;
  if (!isInside_) isUpToDate_ = false;
  const WbOthers shown = others->state();
  bool someoneLeft = false;
  const auto follow = [&](const std::string& identity) {
    if (!room.find(identity)) exchange_.forget(identity), someoneLeft |= live_.forget(identity);
  };
  for (const auto& cursor : shown.cursors) follow(cursor.identity);
  for (const WbMark& stroke : shown.strokes) follow(stroke->by);
  if (someoneLeft) showOthers();
  followRights();
}

void WhiteboardController::followRights() {
  const RoomState& room = dependencies_.room->state();
  for (const auto& who : room.participants) people_[who->identity] = app::isModerator(*who, coHosts_->state());
  update([&](WhiteboardState& now) { now.isModerator = isEffectiveHost(room, coHosts_->state()); });
  people_[me_] = state().isModerator;
}

bool WhiteboardController::isModerator(const std::string& identity) const {
  const auto found = people_.find(identity);
  return found != people_.end() && found->second;
}

bool WhiteboardController::mayDraw(const std::string& identity) const {
  return people_.contains(identity) &&
         (state().allowsAll() || Clock::now() - restrictedAt_ < kNewsTravel || isModerator(identity));
}

// What the others do.

void WhiteboardController::receive(WbOp op) {
  if (before_.knows(op.id)) return;
  if (mayDraw(op.by)) {
    take(std::move(op));
    show();
  } else if (!board_.knows(op.id) && early_.size() < kMostEarly) {
    early_.push_back({std::move(op), Clock::now()});
    expireSoon();
  }
}

void WhiteboardController::take(WbOp op) {
  if (live_.finish(op.id)) showOthers();
  keeper_.noteOthers(op.by);
  const WbRights rights = isModerator(op.by) ? WbRights::all : WbRights::own;
  board_.apply(std::move(op), rights);
}

/// A mark that its author wasn't allowed to draw is on their own board all the same, so hosts erase it there.
void WhiteboardController::takeEarly() {
  WbErase refused;
  for (Early& each : std::exchange(early_, {})) {
    if (mayDraw(each.op.by)) {
      take(std::move(each.op));
    } else if (Clock::now() - each.at < kEarlyLimit) {
      early_.push_back(std::move(each));
    } else if (each.op.isMark() && !board_.knows(each.op.id)) {
      refused.ids.push_back(each.op.id);
    }
  }
  if (state().isModerator && !refused.ids.empty()) perform(draft(std::move(refused)));
}

void WhiteboardController::receiveLive(const media::DataPacket& packet) {
  const auto who = dependencies_.room->state().find(packet.sender);
  if (!who || !state().isOpen() || !mayDraw(packet.sender)) return;
  if (live_.take(packet.data, packet.sender, plainName(who->name), board_)) showOthers();
}

/// What others haven't finished, or weren't allowed to do, doesn't stay for ever.
void WhiteboardController::expireSoon() {
  if (expire_.running() || (!state().isOpen() && early_.empty())) return;
  expire_.start(1s, [this] {
    if (live_.expire()) showOthers();
    if (!early_.empty()) takeEarly(), show();
    expireSoon();
  });
}

void WhiteboardController::show() {
  update([&](WhiteboardState& now) {
    now.marks = now.isOpen() ? board_.marks() : std::vector<WbMark>();
    now.epoch = board_.epoch();
    now.canUndo = now.isOpen() && ownLatest();
  });
}

void WhiteboardController::showOthers() { others->set({live_.strokes(), live_.cursors()}); }

// What the user does.

WbOp WhiteboardController::draft(decltype(WbOp::what) what) {
  const std::string id =
      (me_.empty() ? "me" : me_) + "_" + std::to_string(sinceEpoch(1us)) + "_" + std::to_string(drafts_++);
  // A mark that has overtaken a clear shows that there is one.
  return {.id = id, .by = me_, .epoch = board_.nextEpoch() - 1, .what = std::move(what)};
}

void WhiteboardController::perform(WbOp op) {
  board_.apply(op, state().isModerator ? WbRights::all : WbRights::own);
  exchange_.send(op);
  keeper_.noteOwn(std::move(op));
  show();
}

void WhiteboardController::sendLive(std::string packet) {
  dependencies_.room->sendData(kWbLiveTopic, std::move(packet), false);
}

/// What the user has done and others may lack. Nothing before it is known which board is open: marks don't say which
/// one they belong to, and other clients begin every board with the same epoch.
std::vector<WbOp> WhiteboardController::toRepeat() {
  if (!state().canDraw() || !isUpToDate_ || !dependencies_.channel->state().isConnected())
    return {};  // catching up follows
  std::vector<WbOp> ops;
  WbErase erased;  // all in one, and without marks that are gone, because the channel is slow with large amounts
  for (const auto& each : keeper_.recent()) {
    // Other clients empty their board for a clear also when they have had it before. The session tells its epoch.
    if (each.op.epoch < board_.epoch() || each.op.as<WbClear>()) continue;
    if (const auto* erasing = each.op.as<WbErase>()) {
      erased.ids.insert(erased.ids.end(), erasing->ids.begin(), erasing->ids.end());
    } else if (!board_.hasErased(each.op.id)) {
      ops.push_back(each.op);
    }
  }
  if (!erased.ids.empty()) ops.push_back(draft(std::move(erased)));
  return ops;
}

}  // namespace app
