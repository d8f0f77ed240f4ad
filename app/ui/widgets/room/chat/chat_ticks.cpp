/*
 * Shows whether others have read a message, and lists them when pressed. The Ticks component
 * watches the chat but takes only the number of readers from its state, and show() turns this into
 * icon, number and label. The names are looked up only at a press, when open() hands them to the
 * sheet.
 */
#include "ui/widgets/room/chat/chat_ticks.h"

#include "toolkit/widgets/long_list.h"
#include "ui/widgets/room/room_sheet.h"

using namespace ui;

namespace app {
namespace {

El readersSheet(const std::vector<ChatReader>& readers) {
  const std::string title = texts.chat_seenBy(int(readers.size()));
  const El people = column(4, {text(title, "subtitle")}).css("panel-body").label(title);
  // A reader whose name isn't known is listed under the general word for a participant, so the
  // rows still match the number in the title.
  for (const ChatReader& reader : readers) {
    const El name = text(reader.name.value_or(texts.room_participant));
    people.add(row(12, {icon("done_all", 18).css("chat-ticks seen"), name}).css("chat-reader"));
  }
  return people;
}

/// Follows by itself what others read. If the row were built anew for that, its menu would close and selected text
/// would be lost.
class Ticks : public Component {
 public:
  Ticks(ChatMessage message, std::shared_ptr<ChatNotifier> chat)
      : message_(std::move(message)), chat_(std::move(chat)) {
    setRoot(pressable(row(2, {sign_, count_}), "", "chat-ticks", [this] { open(); }).id("chat-seen"));
    const auto readers = [this](const ChatState& chat) { return int(chat.readersOf(*message_).size()); };
    watch(root(), chat_, readers, [this](int count) { show(count); });
  }

 private:
  // With 0 readers there is a single tick that can't be pressed, with 1 a double tick without a
  // number, and with 3 a double tick followed by "3".
  void show(int readers) {
    sign_.icon(readers ? "done_all" : "check");
    count_.text(std::to_string(readers)).visible(readers > 1);
    root().css("seen", readers > 0).enabled(readers > 0).label(texts.chat_seenBy(readers));
  }
  void open() {
    // A copy from the moment of the press: the open sheet doesn't grow when somebody else reads
    // the message.
    const auto readers = chat_->state().readersOf(*message_);
    std::ignore = showRoomSheet<bool>(listAround(root()), [&](auto&&) { return readersSheet(readers); });
  }

  const ChatMessage message_;
  const std::shared_ptr<ChatNotifier> chat_;
  const El sign_ = icon("check", 14), count_ = text("");
};

}  // namespace

El chatTicks(const ChatMessage& message, const std::shared_ptr<ChatNotifier>& chat) {
  return make<Ticks>(message, chat);
}

}  // namespace app
