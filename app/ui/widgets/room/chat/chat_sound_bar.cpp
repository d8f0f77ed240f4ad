/*
 * Shows a play button, a seek bar and two times for a sound, and keeps them in step with it.
 * Presses and seeking go to the shared ChatSound, and its state comes back through the watch to
 * show(), which alone updates the bar. So the button never changes its icon by itself.
 */
#include "ui/widgets/room/chat/chat_sound_bar.h"

#include "core/utils/date_time_utils.h"
#include "ui/widgets/common/seek_bar.h"

using namespace ui;
using std::chrono::floor, std::chrono::seconds;

namespace app {
namespace {

class SoundBar : public Component {
 public:
  SoundBar(std::shared_ptr<ChatSound> sound, const std::string& name) : sound_(std::move(sound)) {
    play_ = iconButton("play_arrow-fill", name, "chat-play", [this] { return sound_->toggle(); }, 20).id("chat-play");
    bar_ = new SeekBar([this](auto position) { sound_->seek(position); });
    const El times = row(0, {position_, spacer(), length_});
    setRoot(row(8, {play_.align(kCenter, kCenter), column(0, {bar_->root(), times}).expand()})
                .css("chat-tile sound")
                .size(240, -1));
    watch(root(), sound_, [this](const ChatSoundState& now) { show(now); });
  }

 private:
  void show(const ChatSoundState& now) {
    setBusy(play_, now.loading);
    // While the sound loads, the icon stays as it was and only the busy sign shows.
    if (!now.loading) play_.icon(now.playing ? "pause-fill" : "play_arrow-fill");
    const bool isKnown = now.length.count() > 0;  // some sounds from the network say it only at their end
    // Without a length there is no scale to seek on, even if the sound itself could.
    bar_->root().enabled(sound_->canSeek() && isKnown);
    bar_->show(now.position, now.length);
    position_.text(lengthInDigits(floor<seconds>(now.position)));
    length_.text(isKnown ? lengthInDigits(floor<seconds>(now.length)) : "");
    // The state repeats its count of failures with each change, so a toast appears only when the
    // count has grown, say from 1 to 2.
    if (std::exchange(failures_, now.failures) < now.failures) showAppToast(root(), now.reason);
  }

  const std::shared_ptr<ChatSound> sound_;
  // Starts from the present count, so a failure from before this bar was built isn't told again.
  // It reads sound_, which therefore has to be declared first.
  int failures_ = sound_->state().failures;
  El play_;
  SeekBar* bar_;
  const El position_ = text("", "chat-time"), length_ = text("", "chat-time");
};

}  // namespace

El chatSoundBar(std::shared_ptr<ChatSound> sound, const std::string& name) {
  return make<SoundBar>(std::move(sound), name);
}

}  // namespace app
