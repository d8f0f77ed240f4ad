/*
 * Brings what the room sends into line with the user's devices and shared screen. publish()
 * compares what is wanted with what is already published and starts whatever is still to be done,
 * so it can be called again at any time, also to make up for a failure. Each source has its own
 * runner in steps_, which sendTo() makes anew for each room and which is null without one. For the
 * screen, sharing_ holds the wish and publishScreen() carries it out. Coroutines keep the room
 * that they began with, and several compare it with room_ after a wait, because the meeting may
 * have been left or joined anew.
 */
#include "providers/room/room_sending.h"

#include <algorithm>

#include "config/livekit_config.h"

using namespace std::chrono_literals;

namespace app {
namespace {

using media::Source;

media::VideoSending cameraSending(const media::PictureFormat& format) {
  // Only the width decides: a picture narrower than the default camera's gets the small bitrate,
  // any other the full one.
  const auto& camera = LiveKitConfig::defaults().camera;
  return {.width = format.width,
          .height = format.height,
          .fps = format.fps,
          .maxBitrate = format.width < camera.width ? camera.smallBitrate : camera.encoding.maxBitrate};
}

media::VideoCodec screenShareCodec() {
  using enum media::VideoCodec;
  constexpr std::pair<const char*, media::VideoCodec> kCodecs[] = {
      {"vp8", vp8}, {"vp9", vp9}, {"av1", av1}, {"h264", h264}, {"h265", h265}};
  const auto found = std::ranges::find(kCodecs, EnvConfig::current().screenShareCodec,
                                       &std::pair<const char*, media::VideoCodec>::first);
  // A name that isn't in the table, also one in capitals, gives vp8.
  return found == std::end(kCodecs) ? vp8 : found->second;
}

}  // namespace

void RoomSending::sendTo(std::shared_ptr<media::Room> room) {
  // A warning that was due for the former room must not come up in the next one.
  missing_.stop();
  isMissing_ = false;
  // Has to come before the move below, which leaves `room` empty.
  steps_ = room ? std::make_unique<Steps>() : nullptr;
  room_ = std::move(room);
}

void RoomSending::publish() {
  // Comes first, so that a device which the user may no longer use is turned off before anything
  // is published.
  obeyPermissions();
  if (!steps_) return;
  // At once, whatever the room is busy with: else it would go on sending what an effect is to hide.
  room_->replace(Source::camera, media_->state().picture);
  noteWhetherPublished();
  // The task is taken by value, so the coroutine owns it for as long as it runs. Nothing is
  // captured, because the lambda itself is gone when publish() returns.
  const auto quietly = [](Task<void> task) -> Task<void> {
    try {
      co_await task;
    } catch (const media::RoomError& error) {  // tried again in five seconds
      g_warning("publishing failed: %s", error.what());
    }
  };
  spawn(quietly(steps_->camera.run([this] { return publishAsIs(Source::camera); })));
  spawn(quietly(steps_->microphone.run([this] { return publishAsIs(Source::microphone); })));
  spawn(quietly(steps_->screen.run([this] { return publishScreen(); })));
}

Task<void> RoomSending::publishAsIs(Source source) {
  const auto room = room_;
  if (!room || room->participants().empty()) co_return;
  const bool isCamera = source == Source::camera;
  const auto me = room->participants().front();
  const auto* sent = me->find(source);
  // A camera is seen from its first picture on, and then also while something about it changes.
  const bool isSeen = sent && !sent->muted;
  const bool on =
      isCamera ? media_->camera.isOn() && (isSeen || !media_->state().cameraPending) : media_->microphone.isOn();
  // Turning a device off only mutes its track, which stays published; turning it on again just
  // lifts the mute.
  if (sent && sent->muted == on) room->setMuted(source, !on);
  const auto format = media_->camera.format();
  // A camera whose format has changed is published again although it is sent already. For the
  // microphone one track is enough.
  const bool isAsSent = !isCamera || format == cameraFormat_;
  if ((sent && isAsSent) || !on || !room->isConnected()) co_return;
  if (isCamera) {
    cameraFormat_ = format;
    co_await room->publish(source, media_->state().picture, cameraSending(format));
  } else {
    co_await room->publish(source, media_->microphone.track());
  }
}

/// The user sees "on", so they must be told if the others don't get the sound.
void RoomSending::noteWhetherPublished() {
  const bool isMissing =
      room_->isConnected() && media_->microphone.isOn() && !room_->participants().front()->find(Source::microphone);
  // The timer is touched only when the answer changes. Otherwise the repeated calls of publish()
  // would start its ten seconds anew each time, and it would never fire.
  if (std::exchange(isMissing_, isMissing) == isMissing) return;
  if (isMissing)
    missing_.start(10s, [] { micRepairFailedProvider()->update([](int& count) { ++count; }); });
  else
    missing_.stop();
}

void RoomSending::obeyPermissions() {
  if (!state_.self()) return;
  const auto allowed = state_.self()->permissions;
  for (const auto source : {Source::microphone, Source::camera, Source::screen})
    if (!allowed.allows(source)) turnOff(source);
}

void RoomSending::turnOff(Source source) {
  if (source == Source::screen) {
    // publish() comes by here again and again while sharing is forbidden; only a share that exists
    // needs stopping.
    if (sharing_) spawn(stopScreenShare());
    return;
  }
  media_->turnOffByOthers(source == Source::camera ? Device::Kind::camera : Device::Kind::microphone);
}

void RoomSending::check() {
  publish();
  spawn(checkMicrophone());
}

// Connections sometimes break without notice: the microphone gives sound, but none of it leaves.
Task<void> RoomSending::checkMicrophone() {
  const auto room = room_;
  // Asked again after the wait for the statistics, since by then the room may be another one or
  // the microphone muted.
  const auto isHeard = [&] { return room && room == room_ && room->isConnected() && state_.isMicrophoneEnabled(); };
  std::optional<std::uint64_t> bytes;
  try {
    if (isHeard())
      if (const auto stats = co_await room->sendStats(Source::microphone); !stats.layers.empty()) bytes = stats.bytes;
  } catch (const media::RoomError&) {
  }
  // Totals of 5000, 5000 and 5000 bytes in three checks count 0, 1 and 2 if the total before was
  // another, and the third starts the repair. A check without a total sets the count back to 0.
  stalled_ = isHeard() && bytes && bytes == bytesSent_ ? stalled_ + 1 : 0;
  bytesSent_ = bytes;
  if (stalled_ < 2) co_return;
  stalled_ = 0;
  g_warning("nothing of the microphone leaves any more; publishing it anew");
  try {
    // publishAsIs() leaves a microphone alone that is already published, so the old track has to
    // go first.
    co_await room->unpublish(Source::microphone);
    // Without this check steps_ could be null below, or belong to another room.
    if (room != room_) co_return;
    co_await steps_->microphone.run([this] { return publishAsIs(Source::microphone); });
    co_return;
  } catch (const media::RoomError& error) {
    g_warning("microphone repair failed: %s", error.what());
  }
  if (room == room_) micRepairFailedProvider()->update([](int& count) { ++count; });
}

// ---- The shared screen

static Task<bool> begin(media::ScreenCapture& screen, media::Surface surface) {
  // Gives share() the same kind of answer as startPicked(), where false means that nothing was
  // chosen.
  co_await screen.start(std::move(surface));
  co_return true;
}

Task<media::ParticipantPtr> RoomSending::startScreenShare(media::Surface surface, std::string insteadOf) {
  // Read before the surface is moved away in the next line.
  const int width = surface.width, height = surface.height;
  return share(begin(screen_, std::move(surface)), width, height, std::move(insteadOf));
}

Task<media::ParticipantPtr> RoomSending::startPickedScreenShare(unsigned long parent, std::string insteadOf) {
  return share(screen_.startPicked(parent), 1920, 1080, std::move(insteadOf));  // the first picture tells its own size
}

Task<media::ParticipantPtr> RoomSending::share(Task<bool> capture, int width, int height, std::string insteadOf) {
  const auto room = room_;
  if (!room) throw media::RoomError("not connected");
  const auto& encoding = LiveKitConfig::defaults().screenShare.encoding;
  const auto codec = screenShareCodec();
  const media::VideoSending how{
      .width = width,
      .height = height,
      .fps = encoding.maxFramerate,
      .maxBitrate = encoding.maxBitrate,
      .simulcast = codec == media::VideoCodec::vp8,  // the others are tried with one size only
      .codec = codec};
  try {
    const bool isShown = co_await capture;
    if (!isShown || room != room_ || !screen_.isOn()) co_return nullptr;  // nothing was chosen, or stopped meanwhile
    const auto other = [&]() -> media::ParticipantPtr {
      // The person whose share is to be replaced doesn't count as a rival.
      auto sharer = state_.otherScreenSharer();
      return sharer && sharer->identity != insteadOf ? sharer : nullptr;
    };
    // Asked before sharing_ is set below. Somebody who only changes screens has the floor already
    // and skips both checks for rivals.
    const bool isFirst = !sharing_;
    if (isFirst && other()) {
      screen_.stop();
      co_return other();
    }
    // publishScreen() reads this, so it must be set before the step runs.
    sharing_ = how;
    wantScreen_(true);
    co_await steps_->screen.run([this] { return publishScreen(); });
    if (!isFirst || !insteadOf.empty()) co_return nullptr;
    // Two people who begin at the same moment see each other only now. Their identities tell both who goes on.
    co_await sleepFor(500ms);
    const auto rival = other();
    // The smaller identity goes on. If "anna" and "ben" begin together, anna sees a greater one
    // and stays, while ben sees a smaller one, stops and returns her.
    if (room != room_ || !sharing_ || !rival || rival->identity > state_.self()->identity) co_return nullptr;
    co_await stopScreenShare();
    co_return rival;
  } catch (const std::exception&) {
    // The user reads that nothing is shared. A former screen goes on, unless it is gone now.
    if (room == room_ && !(screen_.isOn() && state_.isScreenShareEnabled())) spawn(stopScreenShare());
    // The stop above is spawned because a handler can't contain co_await; the caller gets the
    // error without waiting for it.
    throw;
  }
}

void RoomSending::endShare() {
  screen_.stop();
  sharing_.reset();
  wantScreen_(false);
}

Task<void> RoomSending::stopScreenShare() {
  // The wish goes first, so that publishScreen() finds sharing_ empty and takes the screen back.
  // Without a room, dropping the wish is all there is to do.
  endShare();
  if (steps_) co_await steps_->screen.run([this] { return publishScreen(); });
}

Task<void> RoomSending::publishScreen() {
  const auto room = room_;
  if (!room || !room->isConnected()) co_return;
  // Read once, so that one run either publishes or unpublishes, but never both. As sendTo() leaves
  // sharing_ alone, a share that is still wanted is published in the next room too.
  const bool isSent = room->participants().front()->find(Source::screen);
  if (sharing_ && !isSent) co_await room->publish(Source::screen, screen_.track(), *sharing_);
  if (!sharing_ && isSent) co_await room->unpublish(Source::screen);
}

}  // namespace app
