#include "ui/widgets/room/shared_media/shared_youtube_player.h"

#include <dlfcn.h>

#include "config/env_config.h"
#include "core/utils/json.h"
#include "providers/room/shared_media_provider.h"
#include "ui/widgets/common/open_link.h"

using namespace ui;
using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace app {

/// Null without the library. It stays loaded: WebKit does not survive being closed.
static MakeWebVideo* webVideo() {
  static void* library = dlopen("libweb_video.so", RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
  if (!library) g_warning("Shared media: the web view failed to start: %s", dlerror());
  return library ? reinterpret_cast<MakeWebVideo*>(dlsym(library, "makeWebVideo")) : nullptr;
}

/// A text that names no scheme and host stays as it is.
static std::string originOf(const std::string& address) {
  g_autofree char* scheme = nullptr;
  g_autofree char* host = nullptr;
  int port = -1;
  if (!g_uri_split_network(address.c_str(), G_URI_FLAGS_NONE, &scheme, &host, &port, nullptr)) return address;
  g_autofree char* origin = g_uri_join(G_URI_FLAGS_NONE, scheme, nullptr, host, port, "", nullptr, nullptr);
  return origin;
}

/// Limited, so that it can safely be turned into any other number.
static std::optional<double> numberIn(const Value* value) {
  const auto* whole = value ? value->as<std::int64_t>() : nullptr;
  const auto* real = value ? value->as<double>() : nullptr;
  if (!whole && !real) return std::nullopt;
  return std::clamp(whole ? double(*whole) : *real, -1e6, 1e6);
}

SharedYoutubePlayer::SharedYoutubePlayer(SharedMediaSession session, bool hasControls, bool muted)
    : session_(std::move(session)), hasControls_(hasControls) {
  *muted_ = muted;
  const auto make = webVideo();
  if (!make) {
    fail();
    return;
  }
  web_.reset(make({.message = [this](const std::string& message) { receive(message); },
                   .outside = [this](const std::string& address) { spawn(openLink(root(), address)); },
                   .gone = [this] { onGone(); },
                   .sound =
                       [track = sound_, muted = muted_](std::span<const int16_t, 480> sound) {
                         if (*muted) return;
                         media::Piece piece;
                         std::ranges::copy(sound, piece.begin());
                         track->push(piece);
                       }}));
  // A cover takes the presses: nobody pauses alone, and double presses arrive.
  const El cover = gtk_event_box_new();
  gtk_event_box_set_visible_window(cover.as<GtkEventBox>(), FALSE);
  gtk_event_box_set_above_child(cover.as<GtkEventBox>(), !hasControls_);
  // Without the cover they would end in the page.
  onEvent(web_->widget(), "button-press-event", [cover](GdkEvent* event) {
    if (event->type == GDK_2BUTTON_PRESS) gtk_propagate_event(cover, event);
    return false;  // the page takes back what the first press did
  });
  root().add(cover.add(web_->widget()));
  load();
}

void SharedYoutubePlayer::load() {
  const std::string start = std::to_string(session_.expectedPositionMs(nowMs()) / 1000);
  web_->load(originOf(EnvConfig::current().webAppBaseUrl) + "/yt_player.html?v=" + session_.sourceId +
             "&start=" + start + "&controls=" + (hasControls_ ? "1" : "0") + "&mute=0");
  watch();
}

void SharedYoutubePlayer::command(const char* name, const std::string& arguments) {
  if (web_ && !card_) web_->command(name, arguments);
}
void SharedYoutubePlayer::seek(milliseconds position) {
  command("seekTo", toJsonText(ValueList{position / 1ms / 1000., true}));
}
void SharedYoutubePlayer::follow(const SharedMediaSession& session) {
  const bool isNews = std::exchange(session_, session).state != session.state;
  if (card_) return card_->show(session);
  if (isNews) watch();
}

void SharedYoutubePlayer::receive(const std::string& message) {
  Value told = parseJson(message).value_or(Value());
  if (const auto* inner = told.as<std::string>()) told = parseJson(std::string(*inner)).value_or(Value());
  const auto* event = told.get<std::string>("event");
  const Value* info = told.at("info");
  if (!event || !info || card_) return;
  wasHeard_ = true;
  if (*event == "onError") return fail(int(numberIn(info).value_or(0)));

  Now now = this->now();
  const int former = state_;
  if (*event == "onStateChange") state_ = int(numberIn(info).value_or(state_));
  if (*event == "infoDelivery") {
    state_ = int(numberIn(info->at("playerState")).value_or(state_));
    if (const auto time = numberIn(info->at("currentTime"))) now.position = milliseconds(std::int64_t(*time * 1000));
  }
  constexpr int kEnded = 0, kPlaying = 1, kPaused = 2, kBuffering = 3;
  if (former == kBuffering && state_ == kPaused) onPausedLoading();
  // Buffering passes, and changes nothing. But when it is moved while it loads, a page reports buffering for ever,
  // though it plays.
  const milliseconds step = now.position - this->now().position;
  const bool plays =
      state_ == kPlaying || (state_ == kBuffering && now.phase != Phase::opening && step > 0ms && step < 1s);
  if (plays || state_ != kBuffering)
    now.phase = plays ? Phase::playing : state_ == kEnded ? Phase::ended : Phase::paused;
  hasPlayed_ |= plays && now.position > 0ms;
  // A page that hangs says nothing, and nothing else tells of it.
  silence_.stop();
  if (hasPlayed_ && plays) silence_.start(20s, [this] { web_->terminate(); });
  tell(now);
}

/// A page that ends before it has played would do so for ever.
void SharedYoutubePlayer::onGone() {
  silence_.stop();
  if (card_) return;
  if (!std::exchange(hasPlayed_, false)) return fail();
  load();
}

/// While the video stands still for everybody, nothing is expected of the page.
void SharedYoutubePlayer::watch() {
  if (session_.state != "playing") return patience_.stop();
  patience_.start(20s, [this] {
    if (hasPlayed_) return;
    if (wasHeard_ || std::exchange(wasAskedAgain_, true)) return fail();
    command("listening");
    watch();
  });
}

void SharedYoutubePlayer::fail(std::optional<int> refusal) {
  patience_.stop();
  silence_.stop();
  char heard[64] = "no player response";
  if (wasHeard_) g_snprintf(heard, sizeof heard, "state=%d t=%.1f", state_, now().position / 1ms / 1000.);
  g_warning("Shared media: the video does not play here (%s)", refusal ? "refused by its site" : heard);
  card_ = new YoutubeExternalCard(session_, refusal, heard);
  root().add(card_->root());
  // The page may be what has just called this.
  leaving_.start(0ms, [this] { web_.reset(); });
  tell({Phase::failed});
}

}  // namespace app
