/*
 * Shows the first pinned message of the meeting's chat in one line, with the number of pins if
 * there are more. Two sources decide what is seen: the chat gives the pins, the people tell
 * whether this user may unpin. Either one changing calls show() with its new value and the other's
 * present one, and the banner is built anew.
 */
#include "ui/widgets/room/chat/pinned_banner.h"

#include "providers/chat/mentions.h"

using namespace ui;

namespace app {

PinnedBanner::PinnedBanner(const std::string& meetingId)
    : chat_(chatNotifierProvider(meetingId)), people_(chatPeopleProvider(meetingId)) {
  setRoot(column(0));
  // While a conversation with one person is open there are no pins to show, so the banner hides;
  // it returns with the common chat.
  const auto pins = [](const ChatState& chat) { return chat.activePeer.empty() ? chat.pinned() : ChatMessages(); };
  watch(root(), chat_, pins, [this](const ChatMessages& now) { show(now, people_->state().isModerator); });
  watch(root(), people_, &ChatPeople::isModerator, [=, this](bool may) { show(pins(chat_->state()), may); });
}

void PinnedBanner::show(const ChatMessages& pins, bool mayUnpin) {
  root().clear().visible(!pins.empty());
  // Without pins the root is already empty and hidden, and front() below would have nothing to
  // refer to.
  if (pins.empty()) return;
  const ChatMessageModel& latest = *pins.front();
  const std::string title =
      pins.size() == 1 ? std::string(texts.chat_pinnedMessage) : texts.chat_pinnedCount(std::int64_t(pins.size()));
  std::string said = textInOneLine(latest.content);
  // A message may be only a file; then a word for the attachment stands where its text would be.
  if (said.empty() && !latest.attachments.empty()) said = texts.chat_attachment;
  const std::string by = latest.pinnedByName.value_or("");

  const El heading = flow(6, {text(title, "chat-pin-title")});
  if (!by.empty()) heading.add(text(texts.chat_pinnedBy(by), "chat-pin-by"));
  const El lines = column(1, {heading, text(latest.senderName + ": " + said, "chat-pin-text")});
  const El banner =
      row(10, {icon("keep-fill", 16).align(kStart, kCenter), lines.expand()}).css("chat-pin").id("pinned");
  // The button holds the id and not the message, as the banner may be rebuilt before it is
  // pressed. The id has to be set here.
  if (mayUnpin)
    banner.add(iconButton(
                   "close", texts.chat_unpin, "", [this, id = *latest.id] { return unpin(id); }, 16)
                   .label(texts.chat_unpin + (": " + said))
                   .id("unpin")
                   .align(kEnd, kCenter));
  root().add(banner);
}

Task<void> PinnedBanner::unpin(std::int64_t id) {
  // Only failure is told here. The banner itself changes when the chat's state does, through the
  // watch.
  if (!co_await chat_->togglePin(id, false)) showAppToast(root(), texts.chat_pinFailed);
}

}  // namespace app
