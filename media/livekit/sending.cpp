#include "media/livekit/sending.h"

#include <glib.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "media/livekit/convert.h"
#include "media/scale.h"

using namespace std::chrono_literals;

namespace media::core {
namespace {

/// The core sends each change of what is muted by a task of its own, so that on a busy computer one may
/// overtake the one before it, and the others see an open microphone of somebody who is muted.
constexpr auto kBetweenChanges = 500ms;

/// A LiveKit server counts the first packets of each size as lost, and after losses the core sends only 1 Mbit/s for
/// seconds: too little for a screen full of text. And the core tries out what a line carries only when, after a quiet
/// moment, it gets another size to send. So a screen begins as a blur: first with so many dots that the core sends both
/// sizes, then with so few that it sends one.
constexpr int kDotsOfTwo = 640 * 360, kDotsOfOne = 320 * 180;

app::Task<void> sharpen(std::shared_ptr<std::atomic<int>> dots) {
  co_await app::sleepFor(300ms);
  *dots = kDotsOfOne;
  co_await app::sleepFor(300ms);
  *dots = 0;
}

/// Larger screens leave in this size, lying or upright.
constexpr double kLonger = 2560, kShorter = 1440;

/// The size of a picture, or that of a blur of this many dots.
std::pair<int, int> sizeAsSent(int width, int height, int dots) {
  const double zoom = dots ? std::sqrt(double(dots) / width / height)
                           : std::min(kLonger / std::max(width, height), kShorter / std::min(width, height));
  if (!dots && zoom >= 1) return {width, height};
  const auto even = [&](int length) { return std::max(2, int(std::lround(length * zoom)) & ~1); };
  return {even(width), even(height)};
}

FramePtr asSent(const FramePtr& frame, int dots) {
  const auto [width, height] = sizeAsSent(frame->width, frame->height, dots);
  if (!dots && width == frame->width) return frame;
  const auto to = std::make_shared<FrameBuffer>(width, height, frame->timeUs);
  const Planes whole{frame->plane, frame->stride, frame->width, frame->height};
  if (dots) {  // so little that it fits into a single packet
    FrameBuffer few(16, 16, 0);
    scale(whole, few);
    scale({few.plane, few.stride, few.width, few.height}, *to);
  } else {
    scale(whole, *to);
  }
  return to;
}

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

}  // namespace

void Sending::stop() {
  self_ = {};
  telling_.stop();
  sent_.clear();
}

void Sending::changed() const {
  if (self_) changed_();
}

std::vector<Publication> Sending::publications() const {
  std::vector<Publication> all;
  for (const auto& [source, sent] : sent_) all.push_back(sent.shown);
  return all;
}

app::Task<void> Sending::publish(Source source, std::shared_ptr<VideoTrack> track, VideoSending how) {
  pb::FfiRequest request;
  auto& made = *request.mutable_new_video_source();
  made.set_type(pb::VIDEO_SOURCE_NATIVE);
  // The server goes by the size that it is told: browsers with a small window would get the second size of a screen.
  // And the core sends black pictures of this size until there is a first one.
  const bool isLarge = source == Source::screen && how.simulcast && how.width * how.height > kDotsOfTwo;
  const auto [width, height] = sizeAsSent(how.width, how.height, isLarge ? kDotsOfTwo : 0);
  made.mutable_resolution()->set_width(width);
  made.mutable_resolution()->set_height(height);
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
  const auto dots = sent->dots;
  if (isLarge) *dots = kDotsOfTwo;
  feed(*sent, std::move(track));
  coming_[source] = sent;

  pb::TrackPublishOptions options;
  options.set_simulcast(how.simulcast);
  options.set_video_codec(static_cast<pb::VideoCodec>(how.codec));
  options.mutable_video_encoding()->set_max_framerate(how.fps);
  options.mutable_video_encoding()->set_max_bitrate(how.maxBitrate);
  if (source == Source::screen)  // what is written there must stay readable
    options.set_degradation_preference(pb::DEGRADATION_PREFERENCE_MAINTAIN_RESOLUTION);
  co_await announce(sent, std::move(options));
  if (isLarge) app::spawn(sharpen(dots));
}

app::Task<void> Sending::publish(Source source, std::shared_ptr<AudioTrack> track, bool muted) {
  const auto sent = std::make_shared<Sent>();
  sent->shown = {.source = source, .audio = track};
  sent->source = core_->newAudioSource();
  pb::FfiRequest request;
  auto& created = *request.mutable_create_audio_track();
  created.set_name("microphone");
  created.set_source_handle(sent->source.id());
  auto response = core_->request(request);
  sent->track = Handle(response.mutable_create_audio_track()->mutable_track()->mutable_handle());
  sent->tap = track->tap([core = core_, id = sent->source.id()](const Piece& piece) { capture(*core, id, piece); });
  sent->shown.muted = muted;
  if (muted) tell(*sent, true);

  pb::TrackPublishOptions options;
  options.set_dtx(true);
  options.set_red(true);
  co_await announce(sent, std::move(options));
}

app::Task<void> Sending::announce(std::shared_ptr<Sent> sent, pb::TrackPublishOptions options) {
  const auto self = shared_from_this();
  const Source source = sent->shown.source;
  co_await unpublish(source);
  if (!self_) throw RoomError("not connected");
  options.set_source(toCore(source));
  pb::FfiRequest request;
  auto& publish = *request.mutable_publish_track();
  publish.set_local_participant_handle(self_.id());
  publish.set_track_handle(sent->track.id());
  *publish.mutable_options() = std::move(options);
  const app::Completer<void> published;
  core_->request(request, &publish,
                 [published, weak = weak_from_this(), wanted = std::weak_ptr(sent)](pb::FfiEvent& event) {
                   if (const auto self = weak.lock()) self->onPublished(*event.mutable_publish_track(), wanted.lock());
                   if (event.publish_track().has_error()) published.fail(RoomError(event.publish_track().error()));
                   published.complete();
                 });
  app::Timer limit;
  limit.start(10s, [published] { published.fail(RoomError(kNoAnswer)); });
  co_await published.future();
}

void Sending::onPublished(pb::PublishTrackCallback& reply, std::shared_ptr<Sent> sent) {
  if (reply.has_error() || !self_) return;
  auto& publication = *reply.mutable_publication();
  if (!sent) return app::spawn(withdraw(publication.info().sid()));  // nobody waits for it any more
  sent->publication = Handle(publication.mutable_handle());
  sent->shown.sid = publication.info().sid();
  coming_.erase(sent->shown.source);
  sent_[sent->shown.source] = std::move(*sent);
  changed();
}

app::Task<void> Sending::unpublish(Source source) {
  const auto self = shared_from_this();
  const auto sent = sent_.extract(source);  // from now on it gets nothing
  if (!sent) co_return;
  changed();
  co_await withdraw(sent.mapped().shown.sid);
}

app::Task<void> Sending::withdraw(std::string sid) {
  const auto self = shared_from_this();
  pb::FfiRequest request;
  auto& unpublish = *request.mutable_unpublish_track();
  unpublish.set_local_participant_handle(self_.id());
  unpublish.set_track_sid(sid);
  unpublish.set_stop_on_unpublish(true);
  const auto reply = co_await core_->answer(request, &unpublish);
  if (reply.unpublish_track().has_error()) g_warning("unpublishing: %s", reply.unpublish_track().error().c_str());
}

void Sending::feed(Sent& sent, std::shared_ptr<VideoTrack> from) {
  const auto send = [core = core_, to = sent.source.id(), muted = sent.muted, dots = sent.dots](const FramePtr& frame) {
    if (!*muted) capture(*core, to, *asSent(frame, *dots));
  };
  sent.tap = from->tap(send);
  sent.shown.video = std::move(from);
}

void Sending::replace(Source source, std::shared_ptr<VideoTrack> track) {
  if (const auto coming = coming_[source].lock(); coming && coming->shown.video != track) feed(*coming, track);
  const auto found = sent_.find(source);
  if (found == sent_.end() || found->second.shown.video == track) return;
  feed(found->second, std::move(track));
  changed();
}

void Sending::setMuted(Source source, bool muted) {
  const auto found = sent_.find(source);
  if (found == sent_.end()) return;
  Sent& sent = found->second;
  if (std::exchange(sent.shown.muted, muted) != muted) sent.setAt = std::chrono::steady_clock::now();
  if (muted) *sent.muted = true;
  tellWhatIsMuted();
  changed();
}

void Sending::tellWhatIsMuted() {
  if (isAway_) return;
  for (auto& [source, sent] : sent_) {
    if (sent.told == sent.shown.muted) {
      *sent.muted = sent.told;  // taken back before the core was told
      continue;
    }
    if (std::chrono::steady_clock::now() - sent.toldAt >= kBetweenChanges)
      tell(sent, sent.shown.muted);
    else
      telling_.start(kBetweenChanges, [this] { tellWhatIsMuted(); });
  }
}

// What was said just before the connection broke may never have arrived, and the core tells the server only what has
// changed. So a track that is on is muted for a moment. One that is off must never seem on: it is withdrawn, until it
// is wanted again.
void Sending::onReconnected() {
  isAway_ = false;
  std::vector<Source> off;
  for (auto& [source, sent] : sent_) {
    const bool isDoubtful = std::chrono::steady_clock::now() - sent.setAt < 1min;
    if (!isDoubtful || sent.told != sent.shown.muted) continue;
    if (sent.told)
      off.push_back(source);
    else
      tell(sent, true);
  }
  tellWhatIsMuted();
  for (const Source source : off) app::spawn(unpublish(source));
}

void Sending::tell(Sent& sent, bool muted) {
  if (std::exchange(sent.told, muted) != muted && sent.publication) sent.reports.push_back(muted);
  sent.toldAt = std::chrono::steady_clock::now();
  if (muted) *sent.muted = true;  // before the core makes them black
  pb::FfiRequest request;
  request.mutable_local_track_mute()->set_track_handle(sent.track.id());
  request.mutable_local_track_mute()->set_mute(muted);
  core_->request(request);
  *sent.muted = muted || sent.shown.muted;
}

app::Task<SendStats> Sending::stats(Source source) {
  const auto found = sent_.find(source);
  if (found == sent_.end()) throw RoomError("not published");
  pb::FfiRequest request;
  request.mutable_get_stats()->set_track_handle(found->second.track.id());
  const auto reply = co_await core_->answer(request, request.mutable_get_stats());
  co_return statsOf(reply.get_stats());
}

void Sending::send(const std::string& topic, const std::string& data, bool reliable,
                   const std::vector<std::string>& to) {
  if (!self_) return;
  if (data.size() > kLargestPacket) return g_warning("%s: %zu bytes are too many to send", topic.c_str(), data.size());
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

std::optional<Source> Sending::onMuted(const std::string& sid, bool muted) {
  Sent* const sent = find(sid);
  if (!sent) return std::nullopt;
  if (!sent->reports.empty() && sent->reports.front() == muted) {
    sent->reports.pop_front();  // perhaps out of date: somebody muted and spoke on at once
    return std::nullopt;
  }
  sent->reports.clear();
  sent->told = muted;
  sent->toldAt = std::chrono::steady_clock::now();  // the core repeats it to the server
  if (sent->shown.muted == muted) return std::nullopt;
  sent->shown.muted = *sent->muted = muted;
  return sent->shown.source;
}

void Sending::onUnpublished(const std::string& sid) {
  if (const Sent* const sent = find(sid)) sent_.erase(sent->shown.source);
  changed();
}

void Sending::onRepublished(const std::string& sid, const std::string& next) {
  if (Sent* const sent = find(sid)) {
    sent->shown.sid = next;
    sent->setAt = {};  // no longer in doubt: it was published anew as the core had it
  }
  changed();
}

Sending::Sent* Sending::find(const std::string& sid) {
  const auto found = std::ranges::find_if(sent_, [&](const auto& entry) { return entry.second.shown.sid == sid; });
  return found == sent_.end() ? nullptr : &found->second;
}

}  // namespace media::core
