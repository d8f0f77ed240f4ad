/*
 * Puts the chat button and a small settings menu side by side in the room's controls. A press only
 * changes the state of the panels; the two watches then call refresh(), which builds the whole
 * look anew from the current state of both providers.
 */
#include "ui/widgets/room/chat/chat_button.h"

using namespace ui;

namespace app {

ChatButton::ChatButton(const std::string& meetingId)
    : chat_(chatNotifierProvider(meetingId)), panels_(roomPanelsProvider(meetingId)) {
  const auto toggle = [this] { panels_->toggle(RoomPanel::chat); };
  button_ = new BarButton("chat", {}, toggle);
  menu_ = barChevron("chat-menu", texts.room_chatSettings, [this] { return openMenu(); });
  setRoot(row(0, {button_->root(), menu_}).align(kCenter, kCenter));
  followLayout(menu_, [menu = menu_](bool wide) { menu.visible(wide); });
  // Narrowed to the unread count, the one part of the chat's state that refresh() reads.
  watch(root(), chat_, &ChatState::unreadCount, [this](int) { refresh(); });
  watch(root(), panels_, [this](const RoomPanels&) { refresh(); });
}

void ChatButton::refresh() {
  button_->show({.icon = "chat",
                 .name = texts.room_chat,
                 .active = panels_->state().isOpen(RoomPanel::chat),
                 .badge = chat_->state().unreadCount()});
}

Task<void> ChatButton::openMenu() {
  std::vector<MenuItem<int>> items = {{0, texts.room_chatSettings, "settings"}};
  if (co_await showAnchoredMenu(menu_, std::move(items), {.gap = 10, .css = "room-menu"}))
    panels_->openBeside(RoomPanel::settings, "display");
}

}  // namespace app
