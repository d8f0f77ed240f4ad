// What a guest who means harm can send: texts that are slow to lay out, and pictures that are slow to decode.
#include <fstream>

#include "bench/measure.h"
#include "look/chat.h"
#include "providers/chat/chat_notice.h"
#include "support/hard_texts.h"
#include "support/temp_folder.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/picture_decoder.h"
#include "ui/widgets/room/chat/chat_message_list.h"
#include "ui/widgets/room/chat/chat_message_text.h"

using namespace ui;

namespace app {
namespace {

class TextsFromOutside : public driver::UiTest {
 protected:
  void SetUp() override {
    setUpScreens("en");
    show(scroll(page), {360, 600});
  }
  El message(const std::string& content) { return chatMessageText(content, std::make_shared<ChatPlace>(), false); }
  int heightOf(El widget) {
    page.clear().add(widget);
    waitForPaint(window);
    return gtk_widget_get_allocated_height(widget);
  }
  const El page = column(0);
};

TEST_F(TextsFromOutside, HoldNothingUpWhereverTheyStand) {
  for (const auto& [name, hard] : hardTexts()) {
    Times times;
    times.add(window, [&] {
      page.clear().add({message(hard), text(hard), paragraph(hard), paragraph("").text(hard),
                        chatQuote({.senderName = hard, .content = hard}),
                        make<TextField>(TextFieldOptions{.value = hard})});
      showAppToast(page, hard);
    });
    ASSERT_LT(times.all[0], 3000) << name;  // laid out whole, most take minutes
    EXPECT_LT(gtk_widget_get_allocated_height(find("toast")), 200) << name;
  }
}

TEST_F(TextsFromOutside, CanBeWrittenOn) {
  const std::string word(20'000, 'x');
  auto* area = new TextArea({});
  Times times;
  times.add(window, [&] {
    page.add(area->root());
    area->setValue(word);
    driver::settle();
  });
  EXPECT_LT(times.all[0], 2000);
  EXPECT_EQ(area->value(), word);

  const int width = gtk_widget_get_allocated_width(page);
  area->setValue("a" + std::string(200, '\t') + "a");
  driver::settle();
  EXPECT_EQ(gtk_widget_get_allocated_width(page), width);
}

TEST_F(TextsFromOutside, PreviewsAreShort) {
  std::string log;
  for (int line = 0; line < 500; ++line) log += "line " + std::to_string(line) + "\n";
  EXPECT_EQ(heightOf(text(log)), heightOf(text("line")));
  EXPECT_LT(chatNotice({.content = log}).text.size(), 150u);
  page.add(text("").id("tip").tooltip(log));
  const std::unique_ptr<char, void (*)(gpointer)> tip(gtk_widget_get_tooltip_text(find("tip")), g_free);
  EXPECT_TRUE(std::string(tip.get()).ends_with("line 9…")) << tip.get();
}

TEST_F(TextsFromOutside, ALongMessageCanBeReadToItsEndAndItsLinksStayWhole) {
  std::string content, address = "https://example.org/" + std::string(3000, 'a');
  for (int i = 0; i < 900; ++i) content += "কথা 👩‍👩‍👧 ";
  const El shown = message(content + address);
  page.add(shown);
  while (GtkWidget* more = find("read-on")) gtk_button_clicked(GTK_BUTTON(more));

  std::string read;
  int links = 0;
  GList* pages = gtk_container_get_children(shown.as<GtkContainer>());
  for (GList* each = pages; each && GTK_IS_LABEL(each->data); each = each->next) {
    const std::string words = gtk_label_get_text(GTK_LABEL(each->data));
    EXPECT_TRUE(words.ends_with(' ') || words.ends_with('a')) << "in the middle of a word";
    read += words;
    links += std::string(gtk_label_get_label(GTK_LABEL(each->data))).contains('"' + address + '"');
  }
  g_list_free(pages);
  EXPECT_EQ(read, content + address);
  EXPECT_GE(links, 2);
}

TEST_F(TextsFromOutside, AMessageWithThousandsOfFilesShowsThemPageByPage) {
  ChatState chat = longChat(1);
  ChatMessageModel message = *chat.messages.back();
  for (int i = 1; i <= 2000; ++i) message.attachments.push_back({.id = i});
  chat.messages.back() = std::make_shared<const ChatMessageModel>(message);
  page.add(withChat(chat, [] { return make<ChatMessageList>("standup"); }));
  driver::settle();
  const auto tiles = [&] {
    g_autoptr(GList) all = gtk_container_get_children(GTK_CONTAINER(gtk_widget_get_parent(find("chat-file"))));
    return g_list_length(all) - 1;  // and "More"
  };
  ASSERT_EQ(tiles(), 20u);
  gtk_button_clicked(GTK_BUTTON(find("read-on")));
  EXPECT_EQ(tiles(), 40u);
}

TEST_F(TextsFromOutside, OneReadsOnWhereOneWas) {
  ChatState chat = longChat(20);
  ChatMessageModel last = *chat.messages.back();
  for (int line = 0; line < 150; ++line) last.content += "\nline";
  chat.messages.back() = std::make_shared<const ChatMessageModel>(last);
  page.add(withChat(chat, [] { return make<ChatMessageList>("standup"); }));
  driver::settle();
  GtkWidget* pages = gtk_widget_get_parent(find("read-on"));
  const auto top = [&] {
    int x = 0, y = 0;
    gtk_widget_translate_coordinates(pages, window, 0, 0, &x, &y);
    return y;
  };
  const int before = top(), height = gtk_widget_get_allocated_height(pages);
  driver::click(find("read-on"));
  ASSERT_TRUE(waitFor([&] { return gtk_widget_get_allocated_height(pages) > height; }));
  driver::settle();
  EXPECT_EQ(top(), before);
}

/// So many frames of a film, as ffmpeg writes them into a file of this kind.
std::string pictureFile(const std::string& kind, const std::string& size, int frames = 1) {
  const TempFolder folder;
  const std::string file = folder / ("picture." + kind);
  const std::string command = "ffmpeg -v error -f lavfi -i " + std::string(frames > 1 ? "testsrc" : "color") +
                              "=s=" + size + " -frames " + std::to_string(frames) + " " + file;
  EXPECT_EQ(std::system(command.c_str()), 0);
  std::ifstream stored(file, std::ios::binary);
  return {std::istreambuf_iterator(stored), {}};
}
Picture decoded(const std::string& file) { return await(decodePictureFor(nullptr, file, 100)); }

TEST(PicturesFromOutside, AreCommonFormatsOfASizeThatCamerasMake) {
  const std::pair<const char*, int> kinds[] = {{"png", 1}, {"jpg", 1},  {"bmp", 1},
                                               {"gif", 3}, {"webp", 1}, {"webp", 3}};
  for (const auto& [kind, frames] : kinds) {
    const std::string file = pictureFile(kind, "200x100", frames);
    const Picture picture = decoded(file);
    ASSERT_TRUE(picture) << kind << frames;
    EXPECT_EQ(gdk_pixbuf_get_height(picture.get()), 50) << kind;
    for (std::size_t size = 0; size < 40; ++size) EXPECT_FALSE(decoded(file.substr(0, size))) << kind << size;
  }
  EXPECT_TRUE(decoded(pictureFile("jpg", "8192x6144")));

  EXPECT_FALSE(decoded(R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>)"));
  using namespace std::string_literals;  // 16,383 pixels each way, all of one colour
  EXPECT_FALSE(decoded("RIFF\x16\0\0\0WEBPVP8L\x0A\0\0\0\x2F\xFE\xBF\xFF\x0F\x88\x88\x08\0\0"s));
  std::string scans = pictureFile("jpg", "200x100");
  const std::size_t scan = scans.find("\xFF\xDA");
  for (int i = 0; i < 40; ++i) scans.insert(scans.size() - 2, scans.substr(scan, 14));
  EXPECT_FALSE(decoded(scans));
}

TEST(PicturesFromOutside, HugeOnesKeepNothingElseWaitingAndGoWithWhoeverAsked) {
  const std::string huge = pictureFile("png", "5000x5000"), small = pictureFile("png", "20x20");
  Lifetime chat;
  int shown = 0, ended = 0;
  const int sent = 3 * int(g_get_num_processors()) + 8;
  const auto load = [&]() -> Task<void> {
    const Picture picture = co_await decodePictureFor(chat.lifetime(), huge, 100);
    shown += picture != nullptr, ++ended;
  };
  for (int i = 0; i < sent; ++i) spawn(load());
  EXPECT_TRUE(decoded(small));
  await(inBackground([] {}));
  EXPECT_LT(ended, sent / 2);
  chat.end();
  const int before = shown;
  while (ended < sent) g_main_context_iteration(nullptr, TRUE);
  EXPECT_LE(shown, before + 1);
}

}  // namespace
}  // namespace app
