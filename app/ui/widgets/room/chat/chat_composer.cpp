#include "ui/widgets/room/chat/chat_composer.h"

using namespace ui;

namespace app {

ChatComposer::ChatComposer(const std::string& meetingId)
    : chat_(chatNotifierProvider(meetingId)), people_(chatPeopleProvider(meetingId)) {
  field_ = new ChatField(
      {.write = [this](std::string text) { chat_->write(std::move(text)); }, .submit = [this] { submit(); }});
  const El send = iconButton("send-fill", texts.chat_send, "chat-send", [this] { submit(); }, 16).id("chat-send");
  const El box = row(4, {field_->root().expand(), send.align(kEnd, kEnd)}).css("chat-box");
  setRoot(column(0, {box}).css("chat-composer"));

  watch(root(), chat_, [this](const ChatState& chat) {
    field_->show(chat.draft().shown());
    const ChatPerson* peer = people_->state().find(chat.activePeer);
    field_->setHint(chat.activePeer.empty()
                        ? std::string(texts.chat_messageEveryone)
                        : texts.chat_messagePeerHint(peer ? peer->name : chat.peerName(chat.activePeer)));
  });
}

void ChatComposer::submit() {
  if (!chat_->submit()) showAppToast(root(), texts.room_connectingRealtime);
  focus();
}

}  // namespace app
