/*
 * Shows the chat's message list in a window with made-up conversations and drives it by mouse,
 * keys and touchpad gestures. Most tests put a ChatState behind the list, let the window settle,
 * act on widgets found by their ids, and then look at the widgets or at the state that the list
 * has written back. What is checked is where the list scrolls to, how replies reach the draft, how
 * photos are leafed through and enlarged, and which files it refuses to open.
 */
#include "ui/widgets/room/chat/chat_message_list.h"

#include <set>

#include "core/utils/assets.h"
#include "look/chat.h"
#include "support/driver.h"
#include "ui/widgets/room/chat/chat_message_text.h"
#include "ui/widgets/room/chat/emoji_picker.h"
#include "ui/widgets/room/chat/zoomed_picture.h"

using namespace app;

namespace {

// The scroller belongs to the list that open() has shown, so arrives() may follow at any time but
// toEnd() and comesToEnd() need open() first. Tests that call show() themselves leave it null.
class ChatMessageListTest : public driver::UiTest {
 protected:
  void SetUp() override { setUpScreens("en"); }
  void open(const ChatState& chat) {
    show(withChat(chat, [] { return ui::make<ChatMessageList>("standup"); }), {360, 600});
    // The adjustment can be looked up only once the list is shown, and its numbers mean something
    // only after the layout that settle() waits for.
    scroller = gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(find("chat-scroll")));
    driver::settle();
  }
  /// Somebody else's, or the user's own.
  void arrives(const char* who) {
    // Messages are shared and const, so the last one is copied, given the next id and appended.
    // The conversation must not be empty, and its last message must have an id.
    ChatState chat = shownChat()->state();
    ChatMessageModel next = *chat.messages.back();
    ++*next.id;
    next.senderChatId = who;
    chat.messages.push_back(std::make_shared<const ChatMessageModel>(next));
    shownChat()->set(chat);
    driver::settle();
  }
  // The largest value an adjustment can take is upper minus page size. With an upper of 2000, a
  // page of 600 and a value of 1300, there are 100 pixels left to the end.
  double toEnd() const {
    return gtk_adjustment_get_upper(scroller) - gtk_adjustment_get_page_size(scroller) -
           gtk_adjustment_get_value(scroller);
  }
  // Scrolling may take several frames and end on a fraction, so this waits until less than one
  // pixel is left.
  bool comesToEnd() const {
    return waitFor([&] { return toEnd() < 1; });
  }
  GtkAdjustment* scroller = nullptr;
};

TEST_F(ChatMessageListTest, FollowsTheTalkOnlyForThoseWhoReadItsEnd) {
  open(longChat(60));
  EXPECT_TRUE(comesToEnd()) << toEnd();
  arrives("u:2");
  EXPECT_TRUE(comesToEnd()) << toEnd();
  EXPECT_FALSE(find("chat-new"));

  // 700 pixels are more than the window's height of 600, so the end is well out of sight when the
  // next message comes.
  gtk_adjustment_set_value(scroller, gtk_adjustment_get_value(scroller) - 700);
  driver::settle();
  const double before = gtk_adjustment_get_value(scroller);
  arrives("u:2");
  // Compared exactly, as a reader further up must not be moved by even a fraction of a pixel.
  EXPECT_EQ(gtk_adjustment_get_value(scroller), before);
  ASSERT_TRUE(find("chat-new"));
  driver::click(find("chat-new"));
  EXPECT_TRUE(gone("chat-new"));
  EXPECT_TRUE(comesToEnd()) << toEnd();

  gtk_adjustment_set_value(scroller, 0);
  driver::settle();
  // The user's own message brings the list to its end even from the very top, and needs no button
  // to announce it.
  arrives("u:1");
  EXPECT_TRUE(comesToEnd()) << toEnd();
  EXPECT_FALSE(find("chat-new"));
}

TEST_F(ChatMessageListTest, AnotherConversationOpensAtItsEnd) {
  open(longChat(60));
  gtk_adjustment_set_value(scroller, 0);
  driver::settle();
  shownChat()->open("u:2");
  driver::settle();
  EXPECT_FALSE(find("chat-more"));
  shownChat()->open("");
  driver::settle();
  EXPECT_TRUE(comesToEnd()) << toEnd();
  chatShowBookmarksOnlyProvider()->set(true);
  driver::settle();
  EXPECT_FALSE(find("chat-more"));
  // The filter lives in a provider and not in this fixture, so it is put back by hand.
  chatShowBookmarksOnlyProvider()->set(false);
}

TEST_F(ChatMessageListTest, RepliesAndEditsBeginInTheDraft) {
  ChatState chat = longChat(2);
  open(chat);
  driver::click(find("chat-reply"));
  EXPECT_EQ(shownChat()->state().draft().replyTo, chat.messages.front());
}

TEST_F(ChatMessageListTest, ABookmarkedMessageIsAnsweredInItsConversation) {
  ChatState chat = longChat(2);
  ChatMessageModel marked = *chat.messages.front();
  marked.bookmarked = true;
  chat.messages.front() = std::make_shared<const ChatMessageModel>(marked);
  open(chat);
  // Each round starts again from an empty draft, another conversation and the bookmarks alone.
  // Otherwise the second round would find the filter already off and pass without the menu having
  // done anything.
  for (const bool isQuoted : {false, true}) {
    shownChat()->set(chat);
    shownChat()->open("u:2");
    chatShowBookmarksOnlyProvider()->set(true);
    driver::settle();
    driver::click(find(isQuoted ? "chat-more" : "chat-reply"));  // it goes by that, with its row
    // The third entry of the menu is the one that replies, so three steps down and Return must do
    // the same as the direct button.
    for (int down = 0; isQuoted && down < 3; ++down) driver::press(window, GDK_KEY_Down);
    if (isQuoted) driver::press(window, GDK_KEY_Return);
    EXPECT_TRUE(waitFor([] { return !chatShowBookmarksOnlyProvider()->state(); })) << "there is no field to write in";
    EXPECT_EQ(shownChat()->state().activePeer, "");
    EXPECT_EQ(shownChat()->state().draft().replyTo, chat.messages.front());
  }
}

TEST_F(ChatMessageListTest, ALinkReadsAsItIs) {
  // U+202E makes the text after it run from right to left, so that an address could read as
  // another one. It must be gone from the label, with the rest unchanged.
  const ui::El text = chatMessageText("Pay at \u202ehttps://a.example/pay now", std::make_shared<ChatPlace>(), false);
  show(ui::column(0, {text}));
  EXPECT_STREQ(gtk_label_get_text(GTK_LABEL(find("chat-text"))), "Pay at https://a.example/pay now");
}

TEST_F(ChatMessageListTest, LeafsThroughAllPhotosOfAMessage) {
  show(withChat(sampleChat(), [] { return ui::make<ChatMessageList>("standup"); }), {360, 1600});
  driver::settle();
  driver::click(find("chat-photo"));
  const auto at = [&] { return std::string(gtk_label_get_text(GTK_LABEL(find("gallery-counter")))); };
  ASSERT_TRUE(sees("gallery-counter"));
  EXPECT_EQ(at(), "1 / 5");
  driver::press(window, GDK_KEY_Right);
  EXPECT_EQ(at(), "2 / 5");
  // From the second photo, one step leads to the first and the next must stay there instead of
  // going round to the fifth. The six steps to the right check the same at the other end.
  for (int i = 0; i < 2; ++i) driver::press(window, GDK_KEY_Left);
  EXPECT_EQ(at(), "1 / 5");
  for (int i = 0; i < 6; ++i) driver::press(window, GDK_KEY_Right);
  EXPECT_EQ(at(), "5 / 5");
  driver::press(window, GDK_KEY_Left);
  // Goes from 4 to 5 by the button, and the key then leads back to 4, so clicking the button must
  // not take the keyboard from the gallery.
  driver::click(find("gallery-next"));
  driver::press(window, GDK_KEY_Left);
  EXPECT_EQ(at(), "4 / 5");
  driver::press(window, GDK_KEY_Escape);
  EXPECT_TRUE(gone("gallery-counter"));
}

TEST_F(ChatMessageListTest, TwoFingersEnlargeAPhoto) {
  auto* photo = new ZoomedPicture([](int) {}, {1, 4});
  show(photo->root());
  double x = 100, y = 100;
  GdkWindow* below = driver::hit(gtk_widget_get_window(window), x, y);
  const auto pinch = [&](GdkTouchpadGesturePhase phase, double scale) {
    driver::send(GDK_TOUCHPAD_PINCH, below, [&](GdkEvent* event) {
      auto& fingers = event->touchpad_pinch;
      fingers.phase = gint8(phase), fingers.n_fingers = 2, fingers.scale = scale, fingers.x = x, fingers.y = y;
    });
  };
  // A gesture's scale counts from its own beginning: 1.2 and then 2 make 2, not 2.4. The second
  // gesture goes on from there, 2 * 1.5 = 3, and the scale of 1 at the end must not undo it.
  for (const double after : {2., 3.}) {
    pinch(GDK_TOUCHPAD_GESTURE_PHASE_BEGIN, 1);
    pinch(GDK_TOUCHPAD_GESTURE_PHASE_UPDATE, 1.2);
    pinch(GDK_TOUCHPAD_GESTURE_PHASE_UPDATE, after == 2 ? 2 : 1.5);
    pinch(GDK_TOUCHPAD_GESTURE_PHASE_END, 1);
    EXPECT_NEAR(photo->factor(), after, .01);
  }
}

TEST_F(ChatMessageListTest, EmojiAreNamedInEveryLanguage) {
  // A set keeps equal names once, so a language that still has the name of another makes it
  // smaller than the list of languages.
  std::set<std::string> names;  // of the first group
  for (const char* language : kLanguages) {
    setUpScreens(language);
    show(ui::make<EmojiPicker>([](const std::string&) {}));
    ASSERT_TRUE(gtk_widget_child_focus(find("emoji-picker"), GTK_DIR_TAB_FORWARD)) << language;
    names.insert(atk_object_get_name(gtk_widget_get_accessible(gtk_window_get_focus(GTK_WINDOW(window)))));
  }
  EXPECT_EQ(names.size(), kLanguages.size());
  setUpScreens("en");
}

TEST_F(ChatMessageListTest, SaysThatAFileIsNoLongerForTheUser) {
  show(withChat(sampleChat(), [] { return ui::make<ChatMessageList>("standup"); }), {360, 1600});
  driver::settle();
  for (const char* file : {"chat-file", "chat-film", "chat-play"}) {
    driver::click(find(file));
    ASSERT_TRUE(sees("toast")) << file;
    EXPECT_STREQ(gtk_label_get_text(GTK_LABEL(find("toast"))), "You no longer have access to this file");
    // The old toast has to be gone before the next click, or sees() would find it and the next
    // file would pass unchecked.
    hideAppToast();
    EXPECT_TRUE(gone("toast"));
  }
}

TEST_F(ChatMessageListTest, PlaysFilmsAndSoundsOnlyFromTheWeb) {
  const std::string own = assetFile("assets/sounds/ringtone.wav");
  // Three ways to name the same file on this disk. The last one begins like a web address, but
  // read as a path its dots climb to the root and down again to the file.
  for (const std::string& address : {own, "file://" + own, "http:/../../../../../../../.." + own}) {
    SCOPED_TRACE(address);
    ChatState chat = sampleChat();
    for (auto& message : chat.messages) {
      ChatMessageModel changed = *message;
      // Without an id, the address is what remains to play the file from.
      for (auto& file : changed.attachments) file.id.reset(), file.url = address;
      message = std::make_shared<const ChatMessageModel>(changed);
    }
    show(withChat(chat, [] { return ui::make<ChatMessageList>("standup"); }), {360, 1600});
    driver::settle();
    for (const char* file : {"chat-play", "chat-film"}) {
      driver::click(find(file));
      ASSERT_TRUE(sees("toast")) << file;
      EXPECT_FALSE(find("film-player"));
      hideAppToast();
      EXPECT_TRUE(gone("toast"));
    }
  }
}

TEST_F(ChatMessageListTest, APhotoStaysOpenWhileOthersTalkItsMessageAway) {
  open(largePhotos(1));
  driver::click(find("chat-photo"));
  ASSERT_TRUE(find("chat-gallery"));
  ChatState chat = shownChat()->state();
  const ChatState more = longChat(50);
  // The list follows its end, so the photo's row is dropped from the widgets. The gallery must
  // therefore not depend on the row that opened it.
  chat.messages.insert(chat.messages.end(), more.messages.begin() + 1, more.messages.end());
  shownChat()->set(chat);
  driver::settle();
  EXPECT_FALSE(find("chat-photo"));
  EXPECT_TRUE(find("chat-gallery"));
}

}  // namespace
