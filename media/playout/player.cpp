#include "media/playout/player.h"

#include <gst/gst.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <utility>

#include "media/capture/pictures.h"
#include "media/capture/pipeline.h"
#include "media/capture/sounds.h"
#include "media/joint.h"
#include "media/priority.h"

using namespace std::chrono_literals;

namespace media {
namespace {

using std::chrono::milliseconds;
using Phase = PlayerState::Phase;

std::string nextId() {
  static int players = 0;
  return "player-" + std::to_string(++players);
}

/// Empty if the source is neither an address nor a whole path.
std::string uriOf(const std::string& source) {
  for (const char* start : {"http://", "https://", "data:"})
    if (!g_ascii_strncasecmp(source.c_str(), start, strlen(start))) return source;
  // Only a whole path: "http:/../../a/file" is one from the working folder.
  g_autofree char* uri = g_filename_to_uri(source.c_str(), nullptr, nullptr);
  return uri ? uri : "";
}

/// Decoders give up to a tenth of a second at once. Cut into pieces, each comes when it is due.
GstPadProbeReturn cut(GstPad* pad, GstPadProbeInfo* info, gpointer) {
  constexpr gsize kSize = sizeof(Piece);
  GstBuffer* buffer = GST_PAD_PROBE_INFO_BUFFER(info);
  const gsize size = gst_buffer_get_size(buffer);
  if (size <= kSize) return GST_PAD_PROBE_OK;
  GstFlowReturn result = GST_FLOW_OK;
  for (gsize at = 0; at < size && result == GST_FLOW_OK; at += kSize) {
    GstBuffer* piece = gst_buffer_copy_region(buffer, GST_BUFFER_COPY_ALL, at, std::min(kSize, size - at));
    const auto time = [](gsize bytes) { return gst_util_uint64_scale(bytes / 2, GST_SECOND, kSampleRate); };
    GST_BUFFER_PTS(piece) = GST_BUFFER_PTS(buffer) + time(at);
    GST_BUFFER_DURATION(piece) = time(gst_buffer_get_size(piece));
    result = gst_pad_chain(pad, piece);
  }
  gst_buffer_unref(buffer);
  GST_PAD_PROBE_INFO_FLOW_RETURN(info) = result;
  return GST_PAD_PROBE_HANDLED;
}

/// So many bytes are kept of a film from an address, which lets it be read in any order. Otherwise one that is sent
/// behind its end stands still for ever. Pictures are made from earlier ones, up to ten seconds back, which must still
/// be there after a short jump ahead.
constexpr gint64 kKept = 32'000'000;

bool isKeptWhole(GstElement* playbin) {
  GstElement* source = nullptr;
  g_object_get(playbin, "source", &source, nullptr);
  gint64 size = 0;
  if (source) gst_element_query_duration(source, GST_FORMAT_BYTES, &size);
  g_clear_object(&source);
  return size > 0 && size <= kKept;
}

milliseconds toMs(gint64 time) { return milliseconds(time / GST_MSECOND); }

}  // namespace

/// What GStreamer's threads need.
struct Player::Shared {
  const std::shared_ptr<AudioTrack> sound;
  std::atomic<float> volume = 1;
  std::atomic<bool> playing = false;
};

Player::Player(Speakers& speakers, const std::string& source, Headers headers)
    : StateNotifier({}),
      uri_(uriOf(source)),
      headers_(std::move(headers)),
      picture_(VideoTrack::create(nextId())),
      shared_(std::make_shared<Shared>(AudioTrack::create(picture_->id()))),
      heard_(speakers.play(*shared_->sound)) {
  app::spawn(begin());
}

Player::~Player() = default;

app::Task<void> Player::begin() {
  co_await devicesPrepared();
  startGStreamer();
  open();
}

void Player::open() {
  isNew_ = true;
  starved_ = false;
  GstElement* playbin = gst_element_factory_make("playbin", nullptr);
  // On the way to another position, a curtain hides the first picture. Phones store films as the camera was held, with
  // a note how to turn them.
  GstElement* pictures = parse("valve name=curtain drop-mode=transform-to-gap drop=" + std::to_string(bool(target_)) +
                               " ! videoflip video-direction=auto ! appsink name=sink max-buffers=1 "
                               "caps=video/x-raw,format=I420,pixel-aspect-ratio=1/1");
  GstElement* sound = parse("appsink name=sink max-buffers=1 caps=" + std::string(kSoundForm));

  g_autoptr(GstElement) pictureSink = gst_bin_get_by_name(GST_BIN(pictures), "sink");
  takePictures(pictureSink, {}, picture_);
  takeSound(sound, [shared = shared_, last = 1.f](Piece& piece) mutable {
    const float before = std::exchange(last, shared->volume);
    for (size_t i = 0; i < piece.size(); ++i)
      piece[i] = clip(piece[i] * std::lerp(before, last, float(i) / piece.size()));
    shared->sound->push(piece);
  });
  g_autoptr(GstPad) entrance = gst_element_get_static_pad(sound, "sink");
  gst_pad_add_probe(entrance, GST_PAD_PROBE_TYPE_BUFFER, cut, nullptr, nullptr);

  constexpr int kVideo = 1, kAudio = 2, kDeinterlace = 0x200;
  g_object_set(playbin, "uri", uri_.c_str(), "flags", kVideo | kAudio | kDeinterlace, "video-sink", pictures,
               "audio-sink", sound, "av-offset", gint64{Speakers::kDelay / 1ns}, "ring-buffer-max-size", guint64{kKept},
               nullptr);
  if (!headers_.empty()) {
    GstStructure* extra = gst_structure_new_empty("headers");
    for (const auto& [name, value] : headers_)
      gst_structure_set(extra, name.c_str(), G_TYPE_STRING, value.c_str(), nullptr);
    g_signal_connect_data(
        playbin, "source-setup", G_CALLBACK(+[](GstElement*, GstElement* from, GstStructure* extra) {
          if (g_object_class_find_property(G_OBJECT_GET_CLASS(from), "extra-headers"))
            g_object_set(from, "extra-headers", extra, nullptr);
        }),
        extra, [](gpointer extra, GClosure*) { gst_structure_free(static_cast<GstStructure*>(extra)); },
        GConnectFlags{});
  }
  pipeline_ = std::make_unique<Background>(playbin, [this](GstMessage* message) { onMessage(message); });
  follow();
  // Of a file that is broken right at its beginning, GStreamer loses the error at times. (Of an address it doesn't,
  // and gives up by itself after 15 seconds of silence.)
  if (uri_.starts_with("file:")) patience_.start(5s, [this] { fail("nothing arrived in time"); });
}

void Player::play() {
  if (state().phase == Phase::failed) return;
  if (state().phase == Phase::ended) seek(0ms);
  update([](auto& now) { now.playing = true; });
  follow();
}

void Player::pause() {
  if (state().phase == Phase::failed) return;
  look();
  update([](auto& now) { now.playing = false; });
  follow();
}

void Player::seek(milliseconds position) {
  if (state().phase == Phase::failed) return;
  target_ = std::max(position, 0ms);
  update([&](auto& now) {
    now.position = *target_;
    if (now.phase == Phase::ended) now.phase = Phase::open;
    now.waiting = true;
  });
  if (!busy_) jump();
}

void Player::setVolume(float volume) { shared_->volume = std::clamp(volume, 0.f, 1.f); }

// Brings the pipeline in line with what is wished. One change may overtake another, so each looks up the latest wish.
void Player::follow() {
  if (!pipeline_) return;
  const bool playing = state().playing && state().phase == Phase::open && !starved_ && !busy_;
  shared_->playing = playing;
  pipeline_->change([shared = shared_](GstElement* playbin) {
    gst_element_set_state(playbin, shared->playing ? GST_STATE_PLAYING : GST_STATE_PAUSED);
  });
  if (playing)
    tick();
  else
    ticking_.stop();
}

// One position after another: while somebody drags a slider, only the newest counts.
void Player::jump() {
  busy_ = true;
  gint64 position = 0;
  gst_element_query_position(pipeline_->pipeline(), GST_FORMAT_TIME, &position);
  // Of a long film from an address, GStreamer writes over the oldest, and then takes the one for the other. So to go
  // back, it is opened anew.
  const bool isWrittenOver = uri_.starts_with("http") && !isKeptWhole(pipeline_->pipeline());
  if (!std::exchange(isNew_, false) && isWrittenOver && *target_ < toMs(position)) return open();
  pipeline_->change([to = *std::exchange(target_, std::nullopt)](GstElement* playbin) {
    constexpr auto kHow = GstSeekFlags(GST_SEEK_FLAG_FLUSH | GST_SEEK_FLAG_ACCURATE);
    g_autoptr(GstElement) curtain = gst_bin_get_by_name(GST_BIN(playbin), "curtain");
    if (curtain) g_object_set(curtain, "drop", FALSE, nullptr);
    if (gst_element_seek_simple(playbin, GST_FORMAT_TIME, kHow, to / 1ns)) return;
    gst_element_post_message(playbin, gst_message_new_application(nullptr, gst_structure_new_empty("stayed")));
  });
}

void Player::look() {
  gint64 position = 0;
  if (!busy_ && gst_element_query_position(pipeline_->pipeline(), GST_FORMAT_TIME, &position))
    update([&](auto& now) { now.position = toMs(position); });
}

void Player::tellWhetherItWaits() {
  update([&](auto& now) { now.waiting = busy_ || starved_; });
}

void Player::tick() {
  ticking_.start(200ms, [this] {
    tick();
    look();
  });
}

void Player::onReady() {
  if (target_) return jump();
  busy_ = isNew_ = false;
  letSoundGoFirst();
  follow();
  if (state().phase == Phase::opening)
    measure();
  else
    look();
  tellWhetherItWaits();
}

// Asking may take a moment, so the answer comes as a message.
void Player::measure() {
  pipeline_->change([](GstElement* playbin) {
    gint64 length = 0;
    gst_element_query_duration(playbin, GST_FORMAT_TIME, &length);
    auto* told = gst_structure_new("measured", "length", G_TYPE_INT64, length, nullptr);
    gst_element_post_message(playbin, gst_message_new_application(nullptr, told));
  });
}

void Player::onLength(milliseconds length) {
  const bool opened = state().phase == Phase::opening;
  update([&](auto& now) {
    if (length > 0ms) now.length = length;
    if (opened) now.phase = Phase::open;
  });
  if (!opened) return;
  patience_.stop();
  follow();
}

void Player::onEnd() {
  if (busy_) return;  // already on its way to somewhere else
  if (endless_) return seek(0ms);
  update([](auto& now) {
    now.phase = Phase::ended;
    now.playing = false;
    if (now.length > 0ms) now.position = now.length;
  });
  follow();
}

void Player::fail(std::string error) {
  ticking_.stop();
  patience_.stop();
  pipeline_.reset();
  update([&](auto& now) {
    now.phase = Phase::failed;
    now.playing = false;
    now.error = std::move(error);
  });
}

void Player::onMessage(GstMessage* message) {
  switch (GST_MESSAGE_TYPE(message)) {
    case GST_MESSAGE_ASYNC_DONE:
      return onReady();
    case GST_MESSAGE_APPLICATION: {
      const GstStructure* told = gst_message_get_structure(message);
      gint64 length = 0;
      if (gst_structure_has_name(told, "stayed")) return onReady();
      if (gst_structure_get_int64(told, "length", &length)) onLength(toMs(length));
      return;
    }
    case GST_MESSAGE_DURATION_CHANGED:
      if (state().phase != Phase::opening) measure();
      return;
    case GST_MESSAGE_BUFFERING: {
      // Two threads of GStreamer's tell this, and "100 %" may overtake "99 %".
      const unsigned number = gst_message_get_seqnum(message);
      if (gst_util_seqnum_compare(number, std::exchange(toldLast_, std::max(toldLast_, number))) < 0) return;
      int percent = 0;
      gst_message_parse_buffering(message, &percent);
      if (std::exchange(starved_, percent < 100) == starved_) return;
      follow();
      return tellWhetherItWaits();
    }
    case GST_MESSAGE_EOS:
      return onEnd();
    case GST_MESSAGE_ERROR: {
      g_autoptr(GError) error = nullptr;
      gst_message_parse_error(message, &error, nullptr);
      return fail(error->message);
    }
    default:
      return;
  }
}

}  // namespace media
