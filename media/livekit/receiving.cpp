#include "media/livekit/receiving.h"

#include <glib.h>
#include <libyuv.h>

#include <algorithm>

#include "media/playout/speakers.h"

using namespace std::chrono_literals;

namespace media::core {
namespace {

using Clock = std::chrono::steady_clock;
constexpr auto kPatience = 15s;
constexpr int kStill = 5;   // seconds: even in the darkest room a camera gives a picture in that time
constexpr int kMoving = 2;  // seconds: on a thin line, single pictures come now and then
constexpr auto kRest = 1s;  // the core sends each wish on its own, so that one may overtake the one before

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
  const auto turned = std::make_shared<FrameBuffer>(lying ? frame->height : frame->width,
                                                    lying ? frame->width : frame->height, frame->timeUs);
  libyuv::I420Rotate(frame->plane[0], frame->stride[0], frame->plane[1], frame->stride[1], frame->plane[2],
                     frame->stride[2], turned->data(0), turned->stride[0], turned->data(1), turned->stride[1],
                     turned->data(2), turned->stride[2], frame->width, frame->height,
                     static_cast<libyuv::RotationMode>(90 * static_cast<int>(rotation)));
  return turned;
}

/// When somebody's pictures end, the server sends black ones of 2 × 2 or 8 × 8 to empty the decoders. Nobody's own are
/// that small, not even those of a narrow window.
bool isSomebodys(const Frame& frame) { return std::max(frame.width, frame.height) > 8; }

}  // namespace

void Receiving::stop() {
  settling_.stop();
  retrying_.stop();
  resizing_.stop();
  offered_.clear();
}

void Receiving::want(const std::string& sid, bool wanted) {
  if (wanted ? !wanted_.insert(sid).second : !wanted_.erase(sid)) return;
  const auto found = offered_.find(sid);
  if (found == offered_.end()) return;
  found->second.missingSince = Clock::now();
  if (!wanted) found->second.restsUntil = Clock::now() + kRest;
  settle();
}

// Lets go of what isn't wanted any more a little later, as people who turn pages often come back at once. Asks for it
// again only when the server must have heard that it was let go.
void Receiving::settle() {
  for (auto& [sid, offered] : offered_) {
    const bool wanted = wanted_.contains(sid);
    if (wanted == offered.asked) continue;
    if (Clock::now() >= offered.restsUntil)
      subscribe(offered, wanted);
    else if (!settling_.running())
      settling_.start(100ms, [this] { settle(); });
  }
}

void Receiving::subscribe(Offered& offered, bool wanted) {
  offered.asked = wanted;
  if (!wanted) offered.restsUntil = Clock::now() + kRest;
  if (wanted && !retrying_.running()) retrying_.start(5s, [this] { askAgain(); });
  pb::FfiRequest request;
  request.mutable_set_subscribed()->set_publication_handle(offered.publication.id());
  request.mutable_set_subscribed()->set_subscribe(wanted);
  core_->request(request);
}

void Receiving::onOffered(const std::string& sid, Handle publication) {
  auto& offered = offered_[sid];
  offered.publication = std::move(publication);
  if (wanted_.contains(sid)) subscribe(offered, true);
}

void Receiving::onReconnected() {
  for (auto& [sid, offered] : offered_) {
    if (isStuck(sid, offered)) hopeless_.insert(sid);
    offered.missingSince = Clock::now();
  }
  askAgain();
}

bool Receiving::isMissing(const std::string& sid, const Offered& offered) const {
  return wanted_.contains(sid) && offered.asked && !offered.track;
}

bool Receiving::isStuck(const std::string& sid, const Offered& offered) const {
  return isMissing(sid, offered) && Clock::now() - offered.missingSince >= kPatience && !hopeless_.contains(sid);
}

// The server may refuse for a while, and the core forgets what it is asked for while it begins anew.
void Receiving::askAgain() {
  retrying_.stop();
  for (auto& [sid, offered] : offered_)
    if (isMissing(sid, offered)) subscribe(offered, true);
  if (std::ranges::any_of(offered_, [this](const auto& each) { return isStuck(each.first, each.second); })) stuck_();
}

void Receiving::onArrived(pb::OwnedTrack& track, Publication& publication) {
  const std::string& sid = publication.sid;
  auto& offered = offered_[sid];
  offered.track = Handle(track.mutable_handle());
  // After a reconnection the same track goes on, so that whoever taps it notices nothing.
  if (publication.isVideo) {
    publication.video = TrackRegistry::video(sid);
    if (!publication.video) publication.video = VideoTrack::create(sid);
    // The smaller size of a shared screen has few pictures, and is for lines that carry no more.
    if (publication.source != Source::screen)
      publication.video->onShown([this, alive = lifetime(), sid](int width, int height) {
        if (*alive) wantSize(sid, width, height);
      });
    offered.stream = core_->videoStream(
        offered.track.id(), [to = publication.video, came = offered.came](pb::VideoFrameReceived& received) {
          const auto frame = std::make_shared<ReceivedFrame>(*received.mutable_buffer());
          if (!isSomebodys(*frame)) return;
          *came = true;
          to->push(upright(frame, received.rotation()));
        });
  } else {
    publication.audio = TrackRegistry::audio(sid);
    if (!publication.audio) publication.audio = AudioTrack::create(sid);
    if (speakers_) offered.playing = speakers_->play(*publication.audio);
    offered.stream = core_->audioStream(
        offered.track.id(), [to = publication.audio, came = offered.came](const pb::AudioFrameBufferInfo& received) {
          Piece piece;
          if (received.samples_per_channel() != piece.size()) return;
          std::copy_n(reinterpret_cast<const int16_t*>(received.data_ptr()), piece.size(), piece.begin());
          if (std::ranges::any_of(piece, std::identity())) *came = true;  // when nothing comes, the core plays silence
          to->push(piece);
        });
  }
}

// Counts the calls instead of the time: in a pause of the whole program, as in standby, a picture hasn't stood still.
bool Receiving::look(Publication& sent) {
  const auto found = offered_.find(sent.sid);
  if (found == offered_.end()) return false;
  auto& offered = found->second;
  const bool came = offered.came->exchange(false);
  const bool isStill = !came && sent.source == Source::camera && !sent.muted && wanted_.contains(sent.sid);
  offered.turnedFor = isStill == sent.waiting ? 0 : offered.turnedFor + 1;
  if (offered.turnedFor >= (isStill ? kStill : kMoving)) sent.waiting = isStill;
  return came;
}

app::Task<bool> Receiving::isLate() {
  const auto any = std::ranges::find_if(offered_, [](const auto& each) { return bool(each.second.track); });
  if (any == offered_.end()) co_return false;
  pb::FfiRequest request;
  request.mutable_get_stats()->set_track_handle(any->second.track.id());
  const auto reply = co_await core_->answer(request, request.mutable_get_stats());
  co_return std::ranges::any_of(reply.get_stats().stats(), [](const auto& stat) {
    return stat.has_candidate_pair() && stat.candidate_pair().candidate_pair().current_round_trip_time() > 1;
  });
}

void Receiving::onStopped(const std::string& sid) {
  const auto found = offered_.find(sid);
  if (found == offered_.end()) return;
  found->second.stream = {};
  found->second.playing = {};
  found->second.track = {};
  found->second.missingSince = Clock::now();
}

// While a window is being resized, sizes change all the time.
void Receiving::wantSize(const std::string& sid, int width, int height) {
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

}  // namespace media::core
