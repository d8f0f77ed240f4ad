/*
 * Logs the state of a sharer's screen track when fullscreen begins, at three moments after that,
 * and when it ends. It sits on a stage made by others and adds nothing to see. The mode decides
 * when `follow` starts, and each entry is written from the state of the room at that moment.
 */
#include "ui/widgets/room/screen_share/share_diagnostics.h"

#include <fmt/format.h>

#include "ui/widgets/shell/fullscreen_mode.h"

using namespace std::chrono_literals;

namespace app {

ShareDiagnostics::ShareDiagnostics(ui::El stage, std::string sharer) : sharer_(std::move(sharer)) {
  setRoot(stage);
  ui::watch(stage, fullscreenModeProvider(), [this](bool isFull) {
    // Only a real change is logged; a repeated value ends here.
    if (std::exchange(isFull_, isFull) == isFull) return;
    if (isFull)
      spawn(follow());
    else
      write("fullscreen-exit");
  });
}

ShareDiagnostics::~ShareDiagnostics() {
  if (isFull_) write("fullscreen-exit");
}

Task<void> ShareDiagnostics::follow() {
  // Leaving and entering again within three seconds starts a second run, and this one then stops.
  const auto isLatest = entries_.next();
  write("fullscreen-enter");
  for (auto before = 0ms; const auto after : {500ms, 1500ms, 3000ms}) {
    // The moments count from the entry, so the waits are 500, 1000 and 1500 ms.
    co_await sleepFor(after - std::exchange(before, after));
    if (!isFull_ || !isLatest()) co_return;
    write(fmt::format("fullscreen+{}ms", after.count()));
  }
}

void ShareDiagnostics::write(const std::string& label) const {
  const auto sharer = room_->state().find(sharer_);
  const auto* screen = sharer ? sharer->find(media::Source::screen) : nullptr;
  if (!screen) return g_message("[sharediag] %s: NO screenShareVideo publication", label.c_str());
  const auto& track = screen->video;
  media::FramePtr last;
  // Only a frame handed over during this call counts; without one, the size is logged as 0x0.
  if (track) std::ignore = track->tap([&last](const media::FramePtr& frame) { last = frame; });
  g_message("[sharediag] %s: sid=%s subscribed=%s pubMuted=%s track=%s dims=%dx%d mediaStream=%s", label.c_str(),
            screen->sid.c_str(), track ? "true" : "false", screen->muted ? "true" : "false", track ? "present" : "NULL",
            last ? last->width : 0, last ? last->height : 0, track ? track->id().c_str() : "none");
}

}  // namespace app
