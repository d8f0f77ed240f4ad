/*
 * Plays one film in a dialog laid over the window. showFilm() has ask() build the player, whose
 * constructor joins the picture, the seek bar and the speakers to one media::Player and starts it.
 * Control goes one way: a press or a seek only tells the player, and its state comes back through
 * watch() to show(), which sets the controls, the times and the sign in the middle. So nothing on
 * screen is changed by the buttons themselves.
 */
#include "ui/widgets/room/chat/film_player.h"

#include "core/utils/date_time_utils.h"
#include "media/playout/player.h"
#include "providers/devices/local_media_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/seek_bar.h"
#include "ui/widgets/room/stage/video_view.h"

using namespace ui;
using std::chrono::floor, std::chrono::seconds;

namespace app {
namespace {

using Phase = media::PlayerState::Phase;

class FilmPlayer : public Custom {
 public:
  FilmPlayer(const std::string& address, const Close<bool>& close)
      : player_(std::make_shared<media::Player>(*media_->speakers, address)) {
    // Whatever the two sizes are, the answer is contain, so the film is never cropped to its area.
    const auto whole = [](double, double) { return VideoView::Fit::contain; };
    auto* view = new VideoView({.fit = whole});
    view->setTrack(player_->picture());
    bar_ = new SeekBar([this](auto position) { player_->seek(position); });
    picture_ = pressable(view->root().expand(true, true), texts.chat_typeVideo, "film-picture", [this] { toggle(); });
    controls_ = row(12, {position_, bar_->root().expand(), length_}).css("film-controls");
    const El end = iconButton("close", texts.commonClose, "gallery-button", [close] { close(true); });
    const El film = column(8, {picture_.id("film").expand(true, true).focus(), controls_});
    root().css("film-player dark").role(ATK_ROLE_DIALOG).label(texts.chat_typeVideo).id("film-player");
    root().add({film, sign_.align(kCenter, kCenter), end.id("film-close").align(kEnd, kStart)});
    watch(root(), player_, [this](const media::PlayerState& now) { show(now); });
    player_->play();
  }

 private:
  // Asks the player's own state and not what is drawn, so a press after the end, when it is no
  // longer playing, calls play().
  void toggle() { player_->state().playing ? player_->pause() : player_->play(); }

  void show(const media::PlayerState& now) {
    // A film that has ended still counts as open: the controls stay, and the user can seek back.
    const bool isOpen = now.phase == Phase::open || now.phase == Phase::ended;
    controls_.visible(isOpen);
    bar_->show(now.position, now.length);
    position_.text(lengthInDigits(floor<seconds>(now.position)));
    // A length of zero or less leaves the text blank instead of showing 0:00 as if it were the
    // film's length.
    length_.text(now.length.count() > 0 ? lengthInDigits(floor<seconds>(now.length)) : "");
    // The order decides: failure wins over all else, then a film that isn't open yet gets the
    // empty sign, which becomes a spinner. An open film has "none" while it plays and the play
    // arrow while it is paused or over.
    const std::string sign = now.phase == Phase::failed ? "error"
                             : !isOpen                  ? ""
                             : now.playing              ? "none"
                                                        : "play_arrow-fill";
    // The position changes all the time, the sign seldom: without this the spinner or icon would
    // be built anew at each call.
    if (std::exchange(shown_, sign) == sign) return;
    sign_.clear().visible(sign != "none");
    if (sign != "none") sign_.add(sign.empty() ? spinner(40) : icon(sign, 64));
  }

  // Members are set up in the order they are declared, so media_ has to stay above player_, which
  // takes its speakers from it. They go in reverse: the player ends before hearing_ does.
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  const Subscription hearing_ = media_->hear();
  const std::shared_ptr<media::Player> player_;
  SeekBar* bar_;
  El picture_, controls_;
  const El position_ = text("0:00"), length_ = text("0:00"), sign_ = row(0).css("film-sign");
  std::string shown_ = "none";
};

}  // namespace

void showFilm(GtkWidget* context, const std::string& address) {
  const auto build = [&](const Close<bool>& close) { return make<FilmPlayer>(address, close); };
  // Leaves an edge of 16 on each side: a window of 1280 by 720 gives a film area of 1248 by 688 at
  // 16, 16.
  const auto place = [](Size window, El) {
    constexpr int kEdge = 16;
    return Rect{kEdge, kEdge, window.width - 2 * kEdge, window.height - 2 * kEdge};
  };
  std::ignore = ask<bool>(context, build, {.place = place, .barrier = "black"});
}

}  // namespace app
