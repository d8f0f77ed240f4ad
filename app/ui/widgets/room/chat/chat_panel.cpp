#include "ui/widgets/room/chat/chat_panel.h"

#include "ui/widgets/room/chat/chat_message_list.h"
#include "ui/widgets/room/chat/conversation_tabs.h"

using namespace ui;

namespace app {

ChatPanel::ChatPanel(const RoomPanelPlace& place)
    : chat_(chatNotifierProvider(place.meetingId)), people_(chatPeopleProvider(place.meetingId)) {
  if (!place.start.empty()) chat_->open(place.start);
  composer_ = new ChatComposer(place.meetingId);
  const El tabs = make<ConversationTabs>(place.meetingId, [this] { composer_->focus(); });
  setRoot(make<RoomSidePanel>(RoomSidePanel::Parts{.title = texts.room_chat,
                                                   .onClose = place.close,
                                                   .body = column(0, {tabs, make<ChatMessageList>(place.meetingId)}),
                                                   .footer = column(0, {composer_->root(), blocked_})})
              .id("chat-panel"));
  watch(root(), chat_, [this](auto&&) { refresh(); });
  watch(root(), people_, [this](auto&&) { refresh(); });
  composer_->focus();
}

void ChatPanel::refresh() {
  const bool mayWrite = people_->state().mayWriteTo(chat_->state().activePeer);
  composer_->root().visible(mayWrite);
  blocked_.visible(!mayWrite).text(people_->state().blockedNote());
}

}  // namespace app
