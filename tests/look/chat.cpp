/*
 * Builds chats full of sample data and the screens that show them, together with what has to be
 * done in the window before a picture is right. Messages are made here, while photos, links and
 * previews come from the sample server, whose answers are filled in as the messages are built.
 * withChat() puts a chat in place of the real one for as long as its page lives, and listOf()
 * shows it in the panel of a meeting. chatScreens() ties each name to a page and, where needed, to
 * clicks, keys or scrolling.
 */
#include "look/chat.h"

#include <fstream>

#include "core/utils/assets.h"
#include "look/sample_server.h"
#include "support/driver.h"
#include "ui/widgets/room/chat/chat_message_list.h"

using namespace app;
using namespace std::chrono_literals;

namespace {

// The start is fixed at the first call, so all chats share it and the id alone sets the time:
// message 3 is sent a minute after it. The sender has to be one of the four known here, otherwise
// at() throws.
ChatMessageModel said(std::int64_t id, const std::string& who, const std::string& text) {
  static const std::map<std::string, std::string> names = {
      {"u:1", "Amara Okafor"}, {"u:2", "Anna Berger"}, {"g:3", "Lucas Meyer"}, {"u:4", "أحمد منصور"}};
  static const Time start = serverNow() - 2h;
  return {.id = id, .senderChatId = who, .senderName = names.at(who), .content = text, .sentAt = start + id * 20s};
}

// A size of 0 means that the size isn't known, and leaves the field empty.
ChatAttachment file(std::int64_t id, const std::string& name, const std::string& type, int size = 0) {
  return {.id = id, .fileName = name, .mimeType = type, .sizeBytes = size ? std::optional(size) : std::nullopt};
}

/// Lets the server hold a photo.
ChatAttachment photo(std::int64_t id, const std::string& name) {
  // The server gets two answers: the picture under its name, and for this attachment's id the link
  // that leads there. The file is read only while the first is still empty, so pictures put there
  // beforehand are kept and need no asset.
  auto& answers = sampleServer().answers;
  std::string& file = answers["/photos/" + name];
  if (file.empty()) {
    std::ifstream stored(assetFile("assets/images/backgrounds/" + name), std::ios::binary);
    file.assign(std::istreambuf_iterator(stored), {});
  }
  answers["/meetings/standup/chat/attachments/" + std::to_string(id) + "/links"] =
      R"({"viewUrl": ")" + sampleServer().address() + "/photos/" + name + R"("})";
  // The local string above hides the function of the same name, hence the colons.
  return ::file(id, name, "image/jpeg");
}

ChatState with(const std::vector<ChatMessageModel>& messages) {
  ChatState chat{.loading = false, .myChatId = "u:1"};
  for (const auto& message : messages) chat.messages.push_back(std::make_shared<const ChatMessageModel>(message));
  return chat;
}

}  // namespace

ChatState sampleChat() {
  sampleServer().answers["/meetings/standup/chat/unfurl"] =
      R"({"preview": {"title": "Release checklist for the autumn version", "siteName": "Example Docs",
          "description": "What has to be ready before we ship, who looks after it, and when we look at it again.",
          "imageUrl": ")" +
      sampleServer().address() + R"(/photos/beach_house.jpg"}})";
  std::vector<ChatMessageModel> all = {
      said(1, "u:2", "Good morning! Here is what we look at today: https://docs.example.org/release."),
      said(2, "g:3", "Thanks @[Anna Berger](u:2). @[Amara Okafor](u:1), do you have the figures?"),
      said(3, "g:3", "The ones from last week, I mean."),
      said(4, "u:1", "One moment, I am looking for them. @[Lucas Meyer](g:3) should have the older ones, too."),
      said(5, "u:1", "Found them!"),
      said(6, "u:4", "هل يمكننا البدء بعد خمس دقائق؟"),
      said(7, "u:2", ""),
      said(8, "u:2", "And the document"),
      said(9, "g:3", "Something that I should not have said"),
      said(10, "u:2", "Just between us: can we talk after the meeting?"),
      said(11, "u:1", "Of course."),
      said(12, "u:1", "On my way"),
  };
  // Places count from 0 and ids from 1, so all[3] is message 4, which answers message 2.
  all[3].replyTo = {.id = 2, .senderName = "Lucas Meyer", .content = "Do you have the figures?"};
  all[4].editedAt = all[4].sentAt;
  all[6].attachments = {photo(1, "beach_house.jpg"), photo(2, "conference_room.jpg"), photo(3, "home_office.jpg"),
                        photo(4, "glass_frost.jpg"), photo(5, "executive_office.jpg")};
  all[7].attachments = {file(6, "Autumn release, second draft with all comments.pdf", "application/pdf", 245'760),
                        file(7, "voice.mp3", "audio/mpeg"), file(8, "screen.mp4", "video/mp4")};
  // Gives 1:05 for the voice and 1:02:05 for the film, one length below an hour and one above.
  // Neither has a size, unlike the document before them.
  all[7].attachments[1].durationMs = 65'000;
  all[7].attachments[2].durationMs = 3'725'000;
  all[7].bookmarked = true;
  all[8].deleted = true;
  // A recipient makes a message private: this one goes from Anna to the user, and the next is the
  // user's answer to her.
  all[9].recipientChatId = "u:1";
  all[10].recipientChatId = "u:2";
  // Still on its way, so it has no id from the server yet.
  all[11].id = std::nullopt;
  all[11].pending = true;
  ChatState chat = with(all);
  chat.readers = {{"u:2", {"u:2", "Anna Berger", 12}}, {"g:3", {"g:3", "Lucas Meyer", 4}}};
  return chat;
}

ChatState longChat(int count) {
  static const std::vector<std::string> people = {"u:1", "u:2", "g:3", "u:4"};
  std::vector<ChatMessageModel> all;
  // The large factor leaves 1 when divided by 4, so the senders simply take turns by id % 4:
  // message 1 is from u:2, message 4 from u:1, and nobody writes twice in a row. Each fifth
  // message is longer, so that the rows differ in height.
  for (int id = 1; id <= count; ++id)
    all.push_back(said(id, people[unsigned(id) * 2654435761U % 4],
                       "Message number " + std::to_string(id) +
                           (id % 5 ? ""
                                   : ", which is a little longer, "
                                     "so that it takes two lines")));
  return with(all);
}

// Blows the small stored picture up to the size a camera takes and lets the server hold the
// result, so no such file has to be kept among the assets. Each message then shows it under an id
// of its own.
ChatState largePhotos(int count) {
  // Called only for what it does to the server: afterwards the small picture is there to be read.
  photo(0, "beach_house.jpg");
  std::string& small = sampleServer().answers["/photos/beach_house.jpg"];
  GdkPixbufLoader* loader = gdk_pixbuf_loader_new();
  gdk_pixbuf_loader_write(loader, reinterpret_cast<const guchar*>(small.data()), small.size(), nullptr);
  // Closing ends the decoding, so the picture is complete before it is fetched.
  gdk_pixbuf_loader_close(loader, nullptr);
  GdkPixbuf* large = gdk_pixbuf_scale_simple(gdk_pixbuf_loader_get_pixbuf(loader), 4000, 3000, GDK_INTERP_BILINEAR);
  char* bytes = nullptr;
  gsize size = 0;
  gdk_pixbuf_save_to_buffer(large, &bytes, &size, "jpeg", nullptr, nullptr);
  // Has to be there before photo() asks for "camera.jpg" below. Finding it filled, that one
  // doesn't look for an asset of this name.
  sampleServer().answers["/photos/camera.jpg"] = std::string(bytes, size);
  g_free(bytes);
  g_object_unref(large);
  // The small picture belongs to the loader and goes with it. The enlarged one and its bytes are
  // ours and were released one by one.
  g_object_unref(loader);

  std::vector<ChatMessageModel> all;
  for (int id = 1; id <= count; ++id) {
    all.push_back(said(id, "u:2", ""));
    all.back().attachments = {photo(id, "camera.jpg")};
  }
  return with(all);
}

ui::El withChat(const ChatState& chat, const std::function<ui::El()>& page) {
  const auto notifier = std::make_shared<SampleChat>("standup");
  notifier->set(chat);
  // Replaced before the page is built, since its widgets ask for the chat then. The subscription
  // is shared because the handler below has to keep it after this function returns, and dropping
  // it ends the replacement.
  auto replaced = std::make_shared<Subscription>(chatNotifierProvider.replace([=](auto&&) { return notifier; }));
  const ui::El shown = page();
  ui::on(shown, "destroy", [replaced]() mutable { replaced.reset(); });
  return shown;
}

/// Beside a meeting, where it is 360 wide.
static ui::El listOf(const ChatState& chat) {
  return withChat(chat, [] {
    const ui::El panel =
        ui::column(0, {ui::make<ChatMessageList>("standup")}).css("panel-shell").size(352, -1).expand(false, true);
    return ui::row(0, {ui::spacer(), panel}).css("room");
  });
}

// The messages from first up to, but without, end, counted from 0: part(6, 7) is message 7 alone,
// the one with the photos.
static ChatState part(long first, long end) {
  ChatState chat = sampleChat();
  chat.messages = {chat.messages.begin() + first, chat.messages.begin() + end};
  return chat;
}

/// As it is read after the meeting.
static ui::El pastChat() {
  // Goes without withChat(): the rows are made straight from the chat and put into a list, which
  // opens at its end.
  const ChatState chat = sampleChat();
  auto* list = new ui::LongList(ui::LongList::Opens::atEnd);
  showChatRows(*list, chatRows(chat.messages, chat, false),
               std::make_shared<ChatPlace>(ChatPlace{.myChatId = "u:1", .links = chatLinksProvider("standup")}));
  return ui::scroll(list->root()).css("page");
}

std::vector<Screen> chatScreens() {
  // Makes a step that waits until the window has settled, so that the widget with this id is there
  // and in its place, and then clicks it.
  const auto clicks = [](const char* id) {
    return [id](GtkWidget* window) {
      driver::settle();
      driver::click(driver::find(window, id));
    };
  };
  return {
      {"chat-past", pastChat},
      {"chat-gallery", [] { return listOf(part(6, 7)); },
       [=](GtkWidget* window) {
         // The page is captured by copy all around, because these steps run long after
         // chatScreens() has returned.
         clicks("chat-photo")(window);
         letPass(300ms);  // the photo comes
       }},
      {"chat-readers", [] { return listOf(part(3, 5)); }, clicks("chat-seen")},
      {"chat-messages", [] { return listOf(sampleChat()); }},
      {"chat-private",
       [] {
         // Same messages as above, but with Anna chosen as the one to talk to in private.
         ChatState chat = sampleChat();
         chat.activePeer = "u:2";
         return listOf(chat);
       }},
      {"chat-long-message",
       [] {
         ChatState chat = longChat(2);
         // Messages are shared and const, so a copy is made longer and put in the old one's place.
         ChatMessageModel message = *chat.messages.back();
         while (message.content.size() < 3000) message.content += " The minutes of our last meeting go on.";
         chat.messages.back() = std::make_shared<const ChatMessageModel>(message);
         return listOf(chat);
       },
       [](GtkWidget* window) {
         driver::settle();
         GtkAdjustment* scroller =
             gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(driver::find(window, "chat-scroll")));
         // GTK holds the value back to what can be reached, so asking for the upper end shows the
         // last page.
         gtk_adjustment_set_value(scroller, gtk_adjustment_get_upper(scroller));
       }},
      {"chat-menu", [] { return listOf(longChat(4)); }, clicks("chat-more")},
      {"chat-new-messages", [] { return listOf(longChat(50)); },
       [](GtkWidget* window) {
         driver::settle();
         GtkAdjustment* scroller =
             gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(driver::find(window, "chat-scroll")));
         // Leaves the end of the list before the 51st message comes, so that it arrives below what
         // is being read. longChat() builds the first 50 just as before, so only one is new.
         gtk_adjustment_set_value(scroller, gtk_adjustment_get_value(scroller) - 400);
         shownChat()->set(longChat(51));
       }},
      {"chat-keyboard", [] { return listOf(longChat(4)); },
       [](GtkWidget* window) {
         // No click comes before, so Tab has to bring the focus in by itself, and Up then moves it
         // from there.
         for (const guint key : {GDK_KEY_Tab, GDK_KEY_Up}) driver::press(window, key);
       }},
      {"chat-empty", [] { return listOf({.loading = false, .myChatId = "u:1"}); }},
  };
}
