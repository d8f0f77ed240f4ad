// The messages of a meeting's open conversation, or the bookmarked ones: what fills the chat panel between the names
// and the field.
//
//   column(0, {tabs, make<ChatMessageList>(meetingId), composer})
//
// It tells the chat by itself that the conversation is on screen, and how far it was read. What one does with a message
// goes to chatNotifierProvider(meetingId): a reply or an edit begins in its draft.
#pragma once

#include "providers/chat/chat_people.h"
#include "toolkit/widgets/long_list.h"
#include "ui/widgets/room/chat/chat_message_row.h"

namespace app {

class ChatMessageList : public ui::Custom {
 public:
  explicit ChatMessageList(const std::string& meetingId);

 protected:
  /// A sheet is as high as its content asks for: this asks for all the room there is.
  ui::Size natural() const override { return {minimum().width, 2000}; }

 private:
  struct Source {
    bool onlyBookmarks = false;
    std::string peer, myChatId;
    bool operator==(const Source&) const = default;
  };
  void refresh();
  void begin(const Source& source);
  std::shared_ptr<ChatPlace> placeFor(const Source& source);
  bool isSeen() const;
  void tellWhetherSeen();
  void offerPins(bool mayPin);
  bool isNearEnd() const;
  void look();
  Task<void> remove(ChatMessage message);
  Task<void> togglePin(ChatMessage message);
  Task<void> toggleBookmark(ChatMessage message);

  const std::string meetingId_;
  const std::shared_ptr<ChatPeopleNotifier> people_ = chatPeopleProvider(meetingId_);
  const std::shared_ptr<ChatLinks> links_ = chatLinksProvider(meetingId_);
  const std::shared_ptr<ChatNotifier> chat_ = chatNotifierProvider(meetingId_);
  const std::shared_ptr<ValueNotifier<bool>> onlyBookmarks_ = chatShowBookmarksOnlyProvider();
  const std::shared_ptr<ValueNotifier<bool>> showsEvents_ = chatShowJoinLeaveEventsProvider();

  // Kept for all conversations, so that pictures needn't be loaded again and a sound plays on.
  const std::shared_ptr<ChatSounds> sounds_ = std::make_shared<ChatSounds>();
  const std::shared_ptr<PictureCache> pictures_ = std::make_shared<PictureCache>(24 << 20);

  Source source_;
  Subscription onScreen_;
  std::shared_ptr<ChatPlace> place_;
  ui::LongList* list_ = nullptr;
  bool isKnown_ = false;   // what was said before
  std::size_t count_ = 0;  // how many rows it has
  std::string last_;       // the key of its last row

  const ui::El content_ = ui::column(0), scroll_ = ui::scroll(content_).id("chat-scroll"),
               nothing_ = ui::text("", "secondary");
  const ui::El newMessages_ =
      ui::pressable(ui::row(6, {ui::icon("arrow_downward", 16), ui::text(texts.chat_newMessages)}),
                    texts.chat_newMessages, "chat-new", [this] { list_->scrollToEnd(); })
          .id("chat-new");
  GtkAdjustment* scroller_;
};

}  // namespace app
