/*
 * Runs one recording at a time, from idle through starting to recording or paused, and keeps the
 * others in the meeting told about it. A start prepares the file, announces the recording and only
 * then lets the backend film; each way of ending withdraws the announcement and goes through end()
 * back to idle. These coroutines can overtake each other while they wait, so they check the state
 * afterwards, and compare the shared Recording to notice that another one has begun. Changes of
 * the room and of the reconnecting lead to a new announcement or to finish().
 */
#include "providers/room/local_recording_provider.h"

#include "core/utils/text.h"
#include "data/repositories/meeting_repository.h"
#include "l10n/in_english.h"
#include "l10n/texts.h"
#include "providers/room/meeting_sync.h"
#include "providers/room/room_failure.h"
#include "toolkit/channel/module.h"

namespace app {

using namespace std::chrono_literals;
using Status = LocalRecordingStatus;

constexpr auto kAnnouncingLimit = 6s;

LocalRecordingController::LocalRecordingController()
    : StateNotifier(Status::idle),
      meetings_(meetingRepositoryProvider()),
      hostEvents_(hostServicesProvider()->handle(
          kRecordingEvents, [this](std::string, Value what) { return endedByItself(std::move(what)); })) {}

// The end of a subscription clears source_ only if it is still its own. If a new page films before
// the old one lets go, the new source stays.
Subscription LocalRecordingController::film(SceneSource source) {
  source_ = std::make_shared<SceneSource>(std::move(source));
  return Subscription([this, own = source_, alive = lifetime()] {
    if (*alive && source_ == own) source_ = nullptr;
  });
}

std::string LocalRecordingController::suggestedFileName(const std::string& title) {
  constexpr std::size_t kMostBytes = 200;  // names have 255, and the time comes after it
  std::string name;
  for (const char letter : title) {
    // Where char is signed, the bytes of non-ASCII letters are negative; the cast keeps them above
    // ' ', so they stay. A run of forbidden characters becomes one space: "a/?b" gives "a b".
    const bool isAllowed =
        static_cast<unsigned char>(letter) >= ' ' && !std::string_view("\\/:*?\"<>|").contains(letter);
    if (isAllowed)
      name += letter;
    else if (!name.ends_with(' '))
      name += ' ';
  }
  name = trimmed(shortened(name, kMostBytes));

  GDateTime* now = g_date_time_new_now_local();
  // Dots part the time, because a colon is among the characters replaced above. This adds 20 bytes
  // to the title.
  char* time = g_date_time_format(now, " %Y-%m-%d %H.%M.%S");
  name = (name.empty() ? "Meeting" : name) + time;
  g_free(time);
  g_date_time_unref(now);
  return name;
}

// ---- Starting and stopping

Task<Result<>> LocalRecordingController::start(std::string meetingId, std::string title) {
  if (state() != Status::idle) co_return Result<>();
  const auto room = roomNotifierProvider();
  if (!source_ || !room->state().isLive() || room->state().meetingUuid != meetingId)
    co_return std::unexpected(ApiException{.message = inEnglish("Not connected", texts.room_recordingActionFailed)});

  // The local pointer keeps the Recording for the steps after each wait, even when end() has reset
  // recording_.
  const auto recording = recording_ = std::make_shared<Recording>();
  recording->pass.meetingId = std::move(meetingId);
  room_ = room;
  // follow() compares with this phase, so it has to be known before the first change arrives.
  roomPhase_ = room->state().phase;
  roomChanges_ = room->listen([this](const RoomState& now) { follow(now); });
  reconnectChanges_ = reconnect_->listen([this](const auto&) { endIfLost(); });
  set(Status::starting);

  Result<> begun = co_await begin(recording, std::move(title));
  // begin() can return without an error although stop() has been called meanwhile, so its success
  // alone doesn't mean that anything is recorded.
  if (begun && state() == Status::starting) {
    set(Status::recording);
    co_return begun;
  }
  // It failed, or somebody has stopped it meanwhile.
  endAnnouncement(*recording);
  set(Status::stopping);
  co_await recording->backend.abort();
  end();
  if (recording->lost) co_return std::unexpected(ApiException{.message = texts.room_localRecordingFailed});
  co_return begun;
}

Task<Result<>> LocalRecordingController::begin(std::shared_ptr<Recording> recording, std::string title) {
  const auto file = co_await recording->backend.prepare(suggestedFileName(title));
  // Stopped during a wait, begin() just returns what it has; start() sees the state and aborts the
  // backend.
  if (!file || state() != Status::starting) co_return done(file);
  const auto announced = co_await announce(recording);
  if (!announced || state() != Status::starting) co_return announced;
  co_return co_await recording->backend.start([this] { return scene(); });
}

Task<Result<std::string>> LocalRecordingController::stop() {
  // While starting there is no file to finish. This returns an empty path at once and leaves the
  // cleaning up to start().
  if (state() == Status::starting) set(Status::stopping);  // start() sees it
  if (!isActive()) co_return std::string();
  const auto recording = recording_;
  set(Status::stopping);
  endAnnouncement(*recording);
  auto file = co_await recording->backend.stop();
  end();
  co_return file;
}

Task<void> LocalRecordingController::finish(EndedRecording::Why why) {
  // Read before stop(), which changes the state. A second finish() during the first finds it
  // stopping, gets an empty path and reports nothing.
  const bool hasBegun = isActive();
  const auto file = co_await stop();
  if (hasBegun && (!file || !file->empty()))
    endedRecordingProvider()->set(EndedRecording{file.value_or(""), file ? why : EndedRecording::Why::failed});
}

void LocalRecordingController::end() {
  // The listeners go first, since follow() and endIfLost() use recording_ and room_, which are
  // released below. Both must be set when this is called.
  roomChanges_ = {}, reconnectChanges_ = {};
  unannounced_.stop();
  recording_->backend.endScenes();  // a running announce() may still hold it
  room_->updateRecordedVideo({});
  room_.reset();
  recording_.reset();
  set(Status::idle);
}

Task<Result<>> LocalRecordingController::pause() {
  if (state() != Status::recording) co_return Result<>();
  const auto paused = co_await recording_->backend.pause();
  // The state may have become stopping during the wait; setting paused then would make the
  // recording count as active again.
  if (paused && state() == Status::recording) set(Status::paused);
  co_return paused;
}

Task<Result<>> LocalRecordingController::resume() {
  if (state() != Status::paused) co_return Result<>();
  const auto resumed = co_await recording_->backend.resume();
  if (resumed && state() == Status::paused) set(Status::recording);
  co_return resumed;
}

// The recording has ended without being asked to. While starting, this only marks the loss, and
// start() cleans up and returns the error. While stopping, it does nothing, because stop()
// delivers the file.
Task<MethodReply> LocalRecordingController::endedByItself(Value what) {
  if (state() == Status::starting) {
    recording_->lost = true;
    set(Status::stopping);
  }
  if (!isActive()) co_return Value();
  const auto* path = what.get<std::string>("path");
  endAnnouncement(*recording_);
  end();
  endedRecordingProvider()->set(EndedRecording{path ? *path : "", EndedRecording::Why::failed});
  co_return Value();
}

// ---- What the others know

Task<Result<>> LocalRecordingController::announce(std::shared_ptr<Recording> recording) {
  const auto token = room_->state().token;
  if (!token || !token->participantId)
    co_return std::unexpected(ApiException{.message = inEnglish("Not connected", texts.room_recordingActionFailed)});
  // Just after joining, the room has no participants yet.
  const auto* self = room_->state().self();
  // The name falls back from the participant in the room to the token, and then to the identity
  // itself.
  const std::string identity = *token->participantId,
                    name = self && !self->name.empty() ? self->name : token->participantName.value_or(identity);
  recording->pass.chatToken = token->chatToken.value_or("");
  const auto announced = co_await meetings_->startLocalRecording(recording->pass, identity, name);
  // If no answer came, the others may have been told all the same.
  if (announced || !announced.error().status) recording->identity = identity;
  co_return announced;
}

void LocalRecordingController::endAnnouncement(Recording& recording) {
  if (recording.identity.empty()) return;
  // The identity is emptied here, so a second call sends nothing until announce() has set it
  // again.
  std::ignore = app::start(reportStopped(recording.pass, std::exchange(recording.identity, "")));
}

Task<Result<>> LocalRecordingController::reportStopped(MeetingPass pass, std::string identity) {
  const auto told = co_await meetings_->stopLocalRecording(std::move(pass), std::move(identity));
  if (!told) g_message("[localrec] stop report failed: %s", told.error().message.c_str());
  // The next recording may have been announced before this arrived.
  if (isActive() && roomPhase_ == RoomState::Phase::connected) spawn(reportStillRecording());
  co_return told;
}

/// Nobody is recorded unawares for longer than a few seconds.
Task<void> LocalRecordingController::reportStillRecording() {
  // Tries to announce the recording for six seconds, with a second between the tries; then the
  // timer finishes it.
  const auto recording = recording_;
  const int report = ++recording->reports;
  const auto giveUp = [this] { spawn(finish(EndedRecording::Why::unannounced)); };
  // Each call has its own number. If a second one begins while the first waits, the first finds 1
  // instead of 2 and leaves the timer alone. When follow() stops the timer, the tries end too.
  const auto isDue = [&] { return recording == recording_ && report == recording->reports && unannounced_.running(); };
  unannounced_.start(kAnnouncingLimit, giveUp);
  do {
    const auto announced = co_await announce(recording);
    // announce() may have set the identity again after the end of the recording had cleared it, so
    // it is withdrawn once more.
    if (recording != recording_ || !isActive()) co_return endAnnouncement(*recording);  // stopped meanwhile
    if (!isDue()) co_return;
    if (announced) co_return unannounced_.stop();
    g_message("[localrec] could not announce it again: %s", announced.error().message.c_str());
    if (isFinal(announced.error())) co_return giveUp();
    co_await sleepFor(1s);
  } while (isDue() && isActive());
}

void LocalRecordingController::follow(const RoomState& room) {
  // The room also changes for other reasons; only the step into connected calls for a new
  // announcement.
  const auto former = std::exchange(roomPhase_, room.phase);
  if (room.phase != RoomState::Phase::connected) unannounced_.stop();  // it is announced on coming back
  const bool hasLeft = room.phase == RoomState::Phase::disconnected || room.meetingUuid != recording_->pass.meetingId;
  if (hasLeft) {
    spawn(finish());
  } else if (room.phase == RoomState::Phase::connected && former != room.phase && isActive()) {
    spawn(reportStillRecording());
  } else {
    endIfLost();
  }
}

/// While the client tries to come back, the recording goes on.
void LocalRecordingController::endIfLost() {
  const RoomState& room = room_->state();
  // Not being live isn't enough to end it: the failure's rule has to say so, or the attempts to
  // reconnect must be exhausted.
  if (room.isLive()) return;
  const auto* rule = room.failure ? &ruleFor(*room.failure) : nullptr;
  const bool isOver =
      rule && (rule->next == RoomFailureRule::Next::leave || rule->reason == RoomFailure::openedOnOtherDevice);
  if (isOver || reconnect_->state().phase == RoomReconnectStatus::Phase::exhausted) spawn(finish());
}

// ---- What is seen

RecordingScene LocalRecordingController::scene() {
  // Without a source the scene is empty. The room is told which identities the layout has placed,
  // and end() empties that set again.
  const RecordingScene scene = source_ ? buildRecordingScene((*source_)()) : RecordingScene();
  std::set<std::string> drawn;
  for (const auto& placed : layoutRecordingScene(scene)) drawn.insert(placed.tile.identity);
  room_->updateRecordedVideo(std::move(drawn));
  return scene;
}

}  // namespace app
