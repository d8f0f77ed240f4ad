// Lets the meeting stay in a corner of the screen while the user works with another program.
#pragma once

#include "providers/preferences/room_view_prefs_provider.h"
#include "providers/room/room_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/shell/desktop_pip.h"

namespace app {

class MeetingMiniWindow : public ui::Component {
 public:
  explicit MeetingMiniWindow(ui::El page);
  ~MeetingMiniWindow() override { pip_->endMini(); }

 private:
  void enterSoon();
  void enter();
  void show(bool isMini);

  const std::shared_ptr<DesktopPip> pip_ = desktopPipProvider();
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<RoomViewPrefsNotifier> prefs_ = roomViewPrefsProvider();
  Timer soon_, entered_;
  Subscription left_, hidden_, changes_;
};

}  // namespace app
