#include "ui/widgets/room/ended_recording_notice.h"

#include "ui/widgets/common/common.h"
#include "ui/widgets/shell/desktop_pip.h"

namespace app {

EndedRecordingNotice::EndedRecordingNotice(GtkWidget* root) : root_(root) {
  changes_ = ended_->listen([this](const auto& ended) {
    if (ended) show();
  });
}

void EndedRecordingNotice::show() {
  // Why the meeting is over comes first, and the mini window has no room for it.
  if (isAppToastShown() || desktopPipProvider()->state())
    return soon_.start(std::chrono::milliseconds(300), [this] { show(); });
  const EndedRecording ended = *ended_->state();
  using enum EndedRecording::Why;
  std::string text = ended.why == failed        ? texts.room_localRecordingFailed
                     : ended.why == unannounced ? texts.room_localRecordingUnannounced
                                                : "";
  if (!ended.path.empty()) text += (text.empty() ? "" : " ") + texts.room_localRecordingSaved(ended.path);
  showAppToast(root_, text, std::chrono::seconds(6));
  ended_->set(std::nullopt);
}

}  // namespace app
