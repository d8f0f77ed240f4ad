// The root application: everything that stands around the pages for as long as the client runs.
#pragma once

#include "core/router/links.h"
#include "providers/preferences/locale_provider.h"
#include "toolkit/channel/module.h"
#include "toolkit/widgets/layers.h"
#include "ui/widgets/auth/session_revoked_gate.h"
#include "ui/widgets/common/app_update_gate.h"
#include "ui/widgets/room/ended_recording_notice.h"
#include "ui/widgets/room/incoming_ring_overlay.h"
#include "ui/widgets/shell/desktop_pip.h"
#include "ui/widgets/shell/root_view.h"

namespace app {

/// Fills the host's window, and lives as long as it does.
class ZunaroApp : public ui::Layers {
 public:
  explicit ZunaroApp(const ModuleHost& host);
  ~ZunaroApp() override { releaseKept(); }

 private:
  /// Goes where the first link among the arguments leads.
  void openLink(const std::vector<std::string>& arguments);
  void follow(const std::string& location);
  Task<MethodReply> openLink(Value arguments);  // when the program is started again
  void applyLanguage();
  void followActivity(GtkWindow* window);
  Task<void> askService();
  /// The window's close button. Asks first if something that was typed in an open form would be lost.
  Task<void> closeWindow();
  /// Dialogs need the whole window.
  void willCover() override { pip_->exitMini(); }
  void listenForBack(GtkWidget* window);
  bool goBack();

  Subscription hostServices_;
  std::shared_ptr<AppRouter> router_ = appRouterProvider();
  std::shared_ptr<DesktopPip> pip_ = desktopPipProvider();
  AppUpdateGate updateGate_{root()};
  SessionRevokedGate sessionGate_{root()};
  EndedRecordingNotice endedRecording_{root()};
  IncomingRingOverlay ring_{root()};
  RecentLinks handledLinks_;
  std::string nextLocation_;
  Timer linkPause_;
  Timer rebuildSoon_;
  SleeplessClock::time_point lostKeyboard_;
  Timer holding_;  // runs while another program holds the keyboard
  Subscription laterStarts_, languageChanges_;
};

}  // namespace app
