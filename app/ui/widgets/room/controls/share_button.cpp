#include "ui/widgets/room/controls/share_button.h"

#include "providers/room/room_panels.h"
#include "ui/widgets/room/screen_share/screen_sharing.h"
#include "ui/widgets/room/shared_media/play_video_dialog.h"

using namespace ui;

namespace app {

ShareButton::ShareButton(std::string meetingId) : meetingId_(std::move(meetingId)) {
  button_ = new BarButton("share", {}, [this] { return share(); });
  menu_ = barChevron("share-menu", texts.room_screenShareSettings, [this] { return openMenu(); });
  setRoot(row(0, {button_->root(), menu_}).align(kCenter, kCenter));
  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), coHosts_, follow);
  watch(root(), details_, follow);
  watch(root(), room_, follow);
}

void ShareButton::refresh() {
  const bool isSharing = room_->state().screenWanted,
             mayShare = mayShareScreen(room_->state(), coHosts_->state(), details_->state());
  button_->show({.icon = "present_to_all",
                 .name = isSharing  ? texts.room_sharing
                         : mayShare ? texts.room_controlShare
                                    : texts.room_shareDisabledByHost,
                 .active = isSharing,
                 .dimmed = !isSharing && !mayShare});
}

Task<void> ShareButton::share() { return shareScreen(*this, button_->root(), meetingId_); }

Task<void> ShareButton::openMenu() {
  enum class Choice { screen, video, settings };
  std::vector<MenuItem<Choice>> items = {{Choice::screen, texts.room_shareScreen, "present_to_all"}};
  if (isEffectiveHost(room_->state(), coHosts_->state()))
    items.push_back({Choice::video, texts.room_playVideo, "smart_display"});
  items.push_back({Choice::settings, texts.room_screenShareSettings, "settings"});
  const auto choice = co_await showAnchoredMenu(menu_, std::move(items), {.gap = 10, .css = "room-menu"});
  if (choice == Choice::screen) co_await share();
  if (choice == Choice::video) playVideoForAll(root(), meetingId_);
  if (choice == Choice::settings) roomPanelsProvider(meetingId_)->openBeside(RoomPanel::settings, "sharing");
}

}  // namespace app
