/*
 * Feeds the host's recorder over a message channel. start keeps the scene callback and sends the
 * first scene; after each one, pushScenes sets a timer for the next, so no two overlap. For each
 * scene, pushScene lays out the tiles, tells the video tracks which sizes are needed, and sends
 * new label and clock pictures before the scene that refers to them by id. endScenes sets ended_,
 * which nothing resets, so an object serves one recording.
 */
#include "services/local_recording/local_recording_backend.h"

#include <gdk/gdk.h>
#include <pango/pangocairo.h>

#include <cmath>
#include <numbers>

#include "config/brand_config.h"
#include "l10n/texts.h"
#include "toolkit/widgets/long_text.h"

namespace app {
namespace {

constexpr const char* kChannel = "zunaro/local_recording";
constexpr int kWidth = 1280, kHeight = 720, kFps = 15, kVideoBitrate = 2'500'000;
// 1000 / 15 is 66.7, rounded up. The time runs from the end of one scene to the start of the next,
// so the real rate is somewhat lower.
constexpr std::chrono::milliseconds kPeriod(67);
// In pixels, without the margins: a plate is at most 416 wide.
constexpr int kWidestText = 400;

// The function is part of the type, so a unique_ptr with this needs no deleter handed to it.
template <class T, void (*release)(T*)>
struct Release {
  void operator()(T* object) const { release(object); }
};
using Surface = std::unique_ptr<cairo_surface_t, Release<cairo_surface_t, cairo_surface_destroy>>;
using Context = std::unique_ptr<cairo_t, Release<cairo_t, cairo_destroy>>;

std::string textIn(const Value& map, const char* key) {
  const auto* text = map.get<std::string>(key);
  return text ? *text : "";
}

/// One line in white on a dark, round plate, as the recorder takes it.
ValueMap drawText(const std::string& text) {
  // Runs twice, for measuring and for drawing, because the size of the text must be known before
  // its surface can be made.
  const auto layoutOn = [&](cairo_t* on) {
    PangoLayout* layout = pango_cairo_create_layout(on);
    PangoFontDescription* font = pango_font_description_from_string("Inter Medium 14px");
    pango_layout_set_font_description(layout, font);
    pango_font_description_free(font);
    pango_layout_set_text(layout, ui::inOneLine(text).c_str(), -1);
    pango_layout_set_single_paragraph_mode(layout, TRUE);
    pango_layout_set_ellipsize(layout, PANGO_ELLIPSIZE_END);
    int width = 0;
    pango_layout_get_pixel_size(layout, &width, nullptr);
    // Pango only shortens text with an ellipsis once a width is set, and takes it in its own
    // units, hence PANGO_SCALE.
    if (width > kWidestText) pango_layout_set_width(layout, kWidestText * PANGO_SCALE);
    return std::unique_ptr<PangoLayout, decltype(&g_object_unref)>(layout, g_object_unref);
  };
  const Surface measuring(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 1, 1));
  int width = 0, height = 0;
  pango_layout_get_pixel_size(layoutOn(Context(cairo_create(measuring.get())).get()).get(), &width, &height);
  // Margins of 8 at each side and 5 above and below, which the cairo_move_to further down must
  // match. A text of 84 by 17 gets a plate of 100 by 27.
  width += 16, height += 10;

  const Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
  const Context context(cairo_create(surface.get()));
  constexpr double kRound = 6, kQuarter = std::numbers::pi / 2;
  const double centres[][2] = {
      {width - kRound, kRound}, {width - kRound, height - kRound}, {kRound, height - kRound}, {kRound, kRound}};
  // Clockwise from the top right, where the arc runs from -90 to 0 degrees. cairo_arc draws a line
  // from the end of the last arc to the start of the next, which makes the straight edges, and
  // cairo_fill closes the last one.
  for (int corner = 0; corner < 4; ++corner) {
    cairo_arc(context.get(), centres[corner][0], centres[corner][1], kRound, (corner - 1) * kQuarter,
              corner * kQuarter);
  }
  cairo_set_source_rgba(context.get(), 0, 0, 0, 0x8C / 255.);
  cairo_fill(context.get());
  cairo_set_source_rgb(context.get(), 1, 1, 1);
  cairo_move_to(context.get(), 8, 5);
  pango_cairo_show_layout(context.get(), layoutOn(context.get()).get());

  // Takes the colours out of their multiplication by alpha.
  GdkPixbuf* pixels = gdk_pixbuf_get_from_surface(surface.get(), 0, 0, width, height);
  const guint8* data = gdk_pixbuf_read_pixels(pixels);
  // With alpha, a row takes exactly width * 4 bytes, so there are no gaps between rows and one
  // copy takes them all. It must be made before the unref, as `data` points into the pixbuf.
  Bytes rgba(data, data + std::size_t(width) * height * 4);
  g_object_unref(pixels);
  return {{"width", width}, {"height", height}, {"rgba", std::move(rgba)}};
}

// In whole seconds, which lets refreshClock see by comparing texts whether there is anything to
// draw.
std::string localTime() {
  GDateTime* now = g_date_time_new_now_local();
  char* text = g_date_time_format(now, "%Y-%m-%d %H:%M:%S");
  const std::string result = text;
  g_free(text);
  g_date_time_unref(now);
  return result;
}

/// The host's own words are English, and for the log. People read what its code means.
std::unexpected<ApiException> refusal(const MethodError& failure) {
  g_warning("[localrec] %s: %s", failure.code.c_str(), failure.message.c_str());
  // kNotImplemented is also the answer when there is no messenger of a host, so people then read
  // that this device can't record.
  const bool isImpossible = failure.code == "unsupported" || failure.code == kNotImplemented;
  const char* text = isImpossible ? texts.room_recordNotOnThisDevice : texts.room_localRecordingFailed;
  return std::unexpected(ApiException{.message = text, .code = failure.code});
}

}  // namespace

// For calls where only success counts. prepare and stop need the value of the reply and go to
// host_ themselves.
Task<Result<>> LocalRecordingBackendNative::call(std::string method, Value arguments) {
  const auto reply = co_await host_->call(kChannel, std::move(method), std::move(arguments));
  if (!reply) co_return refusal(reply.error());
  co_return Result<>();
}

Task<Result<std::string>> LocalRecordingBackendNative::prepare(std::string name) {
  const auto reply = co_await host_->call(
      kChannel, "prepare", ValueMap{{"fileName", name + ".mp4"}, {"appName", BrandConfig::current().appName}});
  if (!reply) co_return refusal(reply.error());
  if (const auto* path = reply->as<std::string>()) path_ = *path;
  // A reply that isn't a string leaves path_ empty, and so ends up here as a failure, too.
  if (path_.empty()) co_return refusal({"io", "prepare returned no path"});
  co_return path_;
}

Task<Result<>> LocalRecordingBackendNative::start(std::function<RecordingScene()> scene) {
  // Must be set before the first pushScene, which calls it unchecked.
  scene_ = std::move(scene);
  const auto started = co_await call(
      "start", ValueMap{{"width", kWidth}, {"height", kHeight}, {"fps", kFps}, {"videoBitrate", kVideoBitrate}});
  if (!started) co_return started;
  // The first scene is sent before start returns. Whether start succeeds depends on the call above
  // alone.
  co_await pushScenes();
  g_message("[localrec] recording to %s", path_.c_str());
  co_return started;
}

Task<Result<std::string>> LocalRecordingBackendNative::stop() {
  // Comes before the call, so that the timer starts no further scene while the recorder finishes.
  endScenes();
  const auto reply = co_await host_->call(kChannel, "stop");
  if (!reply) co_return refusal(reply.error());
  co_return textIn(*reply, "path");
}

Task<void> LocalRecordingBackendNative::abort() {
  endScenes();
  co_await host_->call(kChannel, "abort");
}

// ---- What is seen and heard

/// Sends one scene after the other. If the recorder is slow, there are fewer.
Task<void> LocalRecordingBackendNative::pushScenes() {
  co_await pushScene();
  // endScenes may have run during the wait. Without the check, this would start the timer again
  // that it has stopped.
  if (!ended_) next_.start(kPeriod, [this] { spawn(pushScenes()); });
}

Task<void> LocalRecordingBackendNative::pushScene() {
  const RecordingScene scene = scene_();
  const std::vector<PlacedTile> placed = layoutRecordingScene(scene);
  showTiles(placed);
  ValueList tiles;
  for (const auto& [tile, x, y, width, height] : placed) {
    // Shared screens carry no name. For the others, the picture of the label has been sent once
    // this returns, so the scene can refer to it.
    const std::string label = tile.share ? "" : co_await labelFor(tile);
    tiles.push_back(ValueMap{{"source", tile.videoTrack},
                             {"x", std::int64_t(std::lround(x))},
                             {"y", std::int64_t(std::lround(y))},
                             {"w", std::int64_t(std::lround(width))},
                             {"h", std::int64_t(std::lround(height))},
                             {"share", tile.share},
                             {"speaking", tile.speaking},
                             {"label", label}});
  }
  co_await refreshClock();
  // The labels and the clock may have taken a while, and a scene must not follow once the
  // recording has ended.
  if (ended_) co_return;
  co_await call("updateScene", ValueMap{{"tiles", std::move(tiles)},
                                        {"audio", ValueList(scene.audioTracks.begin(), scene.audioTracks.end())},
                                        {"clock", clock_}});
}

// May run more than once: the destructor calls it even after stop or abort. The empty list
// withdraws `this` from the tracks, which would otherwise keep being told of an object that is
// going away.
void LocalRecordingBackendNative::endScenes() {
  ended_ = true;
  next_.stop();
  showTiles({});
}

// Compares the former tiles with the new ones, so that a track only hears of changes. A tile
// without a registered track is passed over here, though the recorder is still told of it. If two
// tiles show the same track, the size of the later one counts.
void LocalRecordingBackendNative::showTiles(const std::vector<PlacedTile>& tiles) {
  const auto former = std::exchange(shown_, {});
  for (const auto& [tile, x, y, width, height] : tiles) {
    if (auto track = media::TrackRegistry::video(tile.videoTrack))
      shown_[tile.videoTrack] = {std::move(track), int(width), int(height)};
  }
  // A size of 0 by 0 withdraws the request. `former` still owns these tracks, so they live until
  // they have been told.
  for (const auto& [id, shown] : former)
    if (!shown_.contains(id)) shown.track->showIn(this, 0, 0);
  for (const auto& [id, shown] : shown_) {
    const auto before = former.find(id);
    if (before == former.end() || before->second != shown) shown.track->showIn(this, shown.width, shown.height);
  }
}

/// People with the same name share one label.
Task<std::string> LocalRecordingBackendNative::labelFor(RecordingTile tile) {
  const std::string text = (tile.microphoneMuted ? "🔇 " : "") + tile.displayName;
  const std::string id = "label:" + text;
  // insert reports true only for a new id, so each text is drawn and sent once per recording.
  // Muting changes the text, so one name can have two labels.
  if (sentLabels_.insert(id).second) co_await sendText(id, text);
  co_return id;
}

/// Two pictures take turns, so that neither changes while it is drawn.
Task<void> LocalRecordingBackendNative::refreshClock() {
  const std::string text = localTime();
  // Scenes come up to fifteen times a second, but the text changes only once, so most calls end
  // here.
  if (text == clockText_) co_return;
  clockText_ = text;
  const std::string next = clock_ == "clock:a" ? "clock:b" : "clock:a";
  co_await sendText(next, text);
  // Only switched after the wait, so that a scene never names a clock that hasn't been sent.
  // clock_ starts out empty, so "clock:a" is the first.
  clock_ = next;
}

Task<void> LocalRecordingBackendNative::sendText(std::string id, std::string text) {
  ValueMap bitmap = drawText(text);
  bitmap["id"] = std::move(id);
  co_await call("setBitmap", std::move(bitmap));
}

}  // namespace app
