// bench-chat: what a chat of 5,000 messages costs in a panel 360 wide, and one with 100 large photos. Times are those
// of the page's thread, so that they hold on a busy machine, too; only opening is told as one waits for it.
#include <cstdio>

#include "bench/measure.h"
#include "look/chat.h"
#include "providers/chat/chat_notice.h"
#include "support/hard_texts.h"
#include "ui/widgets/common/app_toast.h"
#include "ui/widgets/room/chat/chat_panel.h"

using namespace app;

// Opens the chat panel in a real window and times what a user does there: opening it, scrolling,
// typing, receiving messages and passing large photos. Each step runs through Times::add, which
// waits until the window has painted, so the steps follow one another and layout and drawing are
// counted. A small chat is shown and removed first, and later parts change the state through the
// notifier of the chat that is still open.
int main(int argc, char** argv) {
  gtk_init(&argc, &argv);
  setUpScreens("en");
  const ui::El place = ui::column(0);
  GtkWidget* window = driver::open(place, {360, 640});
  const auto open = [&](const ChatState& chat) {
    place.add(withChat(chat, [] { return ui::make<ChatPanel>(RoomPanelPlace{.meetingId = "standup"}); }));
  };
  open(sampleChat());  // fonts and icons are there in any meeting
  driver::settle();
  place.clear();
  driver::settle();

  ChatState chat = longChat(5000);
  const double before = memory();
  const gint64 start = g_get_monotonic_time();
  Times photosSteps, opening, steps, pages, news, keys;
  opening.add(window, [&] { open(chat); });
  std::printf("opened and painted after %.0f ms, %.1f ms of work\n", milliseconds(start), opening.all[0]);

  auto* area = GTK_SCROLLED_WINDOW(driver::find(window, "chat-scroll"));
  GtkAdjustment* scroller = gtk_scrolled_window_get_vadjustment(area);
  const auto scroll = [&](double distance) {
    // Copies the adjustment as it is when scroll() is called, so calls made after `scroller` is
    // assigned anew below move the new panel.
    return [=] { gtk_adjustment_set_value(scroller, gtk_adjustment_get_value(scroller) + distance); };
  };
  for (int i = 0; i < 500; ++i) steps.add(window, scroll(-75));
  steps.print("a step of the wheel");
  for (int i = 0; i < 300; ++i) pages.add(window, scroll(-600));
  pages.print("a page");
  std::printf("memory: %.1f MB more than without\n", memory() - before);

  const auto notifier = shownChat();
  // GTK limits the value to the upper end less one page, so this lands at the very end, where new
  // messages appear.
  gtk_adjustment_set_value(scroller, gtk_adjustment_get_upper(scroller));
  driver::settle();
  for (int i = 0; i < 50; ++i) {
    keys.add(window, [&] { notifier->write(std::string(std::size_t(i) + 1, 'x')); });
    // Read after the key's text is written, because set() hands over a whole state.
    chat = notifier->state();
    // Messages are shared as const, so a new one is made from a copy, with the next id to keep it
    // distinct.
    ChatMessageModel next = *chat.messages.back();
    ++*next.id;
    chat.messages.push_back(std::make_shared<const ChatMessageModel>(next));
    news.add(window, [&] { notifier->set(chat); });
  }
  keys.print("a key");
  news.print("a new message");

  Times hardOnes;
  for (const auto& [name, text] : hardTexts()) {
    chat = notifier->state();
    ChatMessageModel next = *chat.messages.back();
    ++*next.id;
    next.senderName = next.content = text;
    next.replyTo = {.senderName = text, .content = text};
    chat.messages.push_back(std::make_shared<const ChatMessageModel>(next));
    hardOnes.add(window, [&] {
      notifier->set(chat);
      showAppToast(place, chatNotice(next).text);
    });
    // The last entry is this text's only until print() sorts the list.
    if (argc > 1) std::printf("  %s: %.1f ms\n", name, hardOnes.all.back());
    driver::settle();
  }
  hardOnes.print("64 KB that are hard to lay out, as message, name, quote and toast");
  hideAppToast();

  place.clear();
  // Made before memory is read, so the state itself is not counted as a cost of showing it.
  const ChatState photos = largePhotos(100);
  driver::settle();
  const double without = memory();
  open(photos);
  // Clearing the place has removed the old panel, and its adjustment with it.
  scroller = gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(driver::find(window, "chat-scroll")));
  driver::settle();
  for (int i = 0; i < 120; ++i) {
    photosSteps.add(window, scroll(-250));
    // Time for work between steps; it lies outside add() and is not measured.
    letPass(std::chrono::milliseconds(100));
  }
  photosSteps.print("a step to the next photo");
  std::printf("after 100 large photos: %.1f MB more\n", memory() - without);
  gtk_widget_destroy(window);
  releaseKept();
}
