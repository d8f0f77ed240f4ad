/*
 * Runs the web video against a local player page and against a small site with unfriendly frames.
 * The fixture loads the video's library at run time, puts its widget into a window and gathers
 * what the callbacks report: messages, addresses for outside, the end of the page and loud sound.
 * Tests load a page, wait for such a report, send a command and look at the reports again. Strings
 * grow with each message, so a test that loads several pages empties them in between.
 */
#include "web_video/web_video.h"

#include <dlfcn.h>
#include <libsoup/soup.h>

#include <filesystem>

#include "look/screens.h"
#include "support/driver.h"
#include "support/practice_server.h"

using namespace std::chrono_literals;

namespace {

class WebVideoTest : public testing::Test {
 protected:
  WebVideoTest() {
    gtk_init(nullptr, nullptr);
    setUpScreens("en");
    // RTLD_LOCAL keeps the library's symbols out of the program's own lookups, so its entry point
    // has to be fetched by name. RTLD_NODELETE keeps the code mapped for as long as the process
    // runs.
    void* library = dlopen("libweb_video.so", RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
    if (!library) throw std::runtime_error(dlerror());
    const auto make = reinterpret_cast<MakeWebVideo*>(dlsym(library, "makeWebVideo"));
    // The sound callback holds its own share of an atomic counter instead of the fixture, so a
    // piece may be counted from another thread or late. A piece counts if its highest sample is
    // above 100, which leaves silence out.
    video.reset(make({.message = [this](const std::string& json) { messages += json; },
                      .outside = [this](const std::string& address) { outside = address; },
                      .gone = [this] { gone = true; },
                      .sound = [heard = heard](auto piece) { *heard += *std::ranges::max_element(piece) > 100; }}));
    window = driver::open(video->widget(), {640, 360});
  }
  ~WebVideoTest() override {
    // The video goes first, while the window around its widget still stands.
    video.reset();
    gtk_widget_destroy(window);
  }
  void loadFilm() { video->load(page + "?v=film0000001&controls=0&mute=0"); }
  /// For a second at least.
  bool isHeard() {
    *heard = 0;
    // The count starts from zero, so sound from before the call doesn't help. At least 61 loud
    // pieces must come within 20 seconds.
    return waitFor([&] { return *heard > 60; }, 20s);
  }

  PracticeServer server;
  // Cuts the server's address at its last "/api" and puts the page there instead. It reads the
  // server, which therefore has to be declared before it.
  const std::string page = server.api().substr(0, server.api().rfind("/api")) + "/yt_player.html";
  const std::shared_ptr<std::atomic<int>> heard = std::make_shared<std::atomic<int>>(0);
  std::string messages, outside;
  bool gone = false;
  std::unique_ptr<WebVideo> video;
  GtkWidget* window;
};

TEST_F(WebVideoTest, GivesItsSoundToTheClient) {
  loadFilm();
  EXPECT_TRUE(isHeard());
  EXPECT_TRUE(messages.contains("currentTime"));
  video->command("pauseVideo");
  waitFor([&] { return messages.ends_with(R"("playerState":2}})"); }, 10s);
  *heard = 0;
  // The count was emptied only after the wait for the page's word of the pause, because sound
  // still on its way would be counted. Half a second must then stay silent.
  letPass(500ms);
  EXPECT_EQ(*heard, 0);
}

TEST_F(WebVideoTest, TellsWhenItsPageHasEndedAndCanLoadItAgain) {
  loadFilm();
  ASSERT_TRUE(isHeard());
  video->terminate();
  EXPECT_TRUE(waitFor([&] { return gone; }, 10s));
  // The same object is used again after its page has ended, without a new widget or window.
  loadFilm();
  EXPECT_TRUE(isHeard());
}

/// Somebody's site, as for an advertisement. Its page "/?FRAME" shows a frame, and says "loaded" when that has come.
class OtherSite {
 public:
  OtherSite() {
    // Port 0 lets the system choose a free one, so showing() has to ask the server for it.
    soup_server_listen_local(server_, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
    soup_server_add_handler(server_, nullptr, answer, nullptr, nullptr);
  }
  ~OtherSite() { g_object_unref(server_); }
  // The name goes behind the question mark, and the page at "/" makes it the address of its frame:
  // "save" gives "/?save", whose frame loads "/save".
  std::string showing(const std::string& frame) const {
    GSList* addresses = soup_server_get_uris(server_);
    const int port = g_uri_get_port(static_cast<GUri*>(addresses->data));
    g_slist_free_full(addresses, GDestroyNotify(g_uri_unref));
    return "http://127.0.0.1:" + std::to_string(port) + "/?" + frame;
  }

 private:
  static void answer(SoupServer*, SoupServerMessage* message, const char* path, GHashTable*, gpointer) {
    // The outer page answers a command by calling act() in its frame. It says "obeyed" even if
    // that throws, as it does for the link pages, which have no act(). An attachment or a refused
    // password may never fire the frame's load event, so for these two a fetch of the same address
    // tells when the answer has come.
    static const std::map<std::string, std::string> pages{
        {"/", R"(<body style='margin:0'><iframe id=frame style='width:100%;height:100%'></iframe><script>
                   frame.src = location.search.slice(1);
                   function ytCommand() { try { frame.contentWindow.act() } catch {} YtBridge.postMessage('obeyed'); }
                   const tell = () => YtBridge.postMessage('loaded');
                   /attachment|password/.test(frame.src) ? fetch(frame.src).finally(tell) : frame.onload = tell;
                 </script>)"},
        {"/save", "<a id=a download=Invoice.desktop href='data:,x'></a><script>act = () => a.click()</script>"},
        {"/print", "<script>act = () => print()</script>"},
        {"/file", "<input id=a type=file><script>act = () => a.click()</script>"},
        {"/colour", "<input id=a type=color><script>act = () => a.click()</script>"},
        {"/complaint", "<input id=a required><script>act = () => a.reportValidity()</script>"},
        {"/day", "<input id=a type=date><script>act = () => a.showPicker()</script>"},
        {"/window", "<script>act = () => open('/offer')</script>"},
        {"/away", "<script>act = () => top.location = '/offer'</script>"},
        {"/link", "<a href=/offer target=_blank style='position:fixed;inset:0'></a>"},
        {"/link-away", "<a href=/offer target=_top style='position:fixed;inset:0'></a>"}};
    // Addresses without an entry, such as "/offer", "/attachment" and "/password", are answered
    // with "x".
    const std::string name = path, body = pages.contains(name) ? pages.at(name) : "x";
    SoupMessageHeaders* headers = soup_server_message_get_response_headers(message);
    if (name == "/attachment")
      soup_message_headers_append(headers, "Content-Disposition", "attachment; filename=Invoice.desktop");
    if (name == "/password") soup_message_headers_append(headers, "WWW-Authenticate", "Basic realm=\"Sign in again\"");
    soup_server_message_set_status(message, name == "/password" ? 401 : 200, nullptr);
    // The body is a local string, so the server has to take a copy that lasts until it is sent.
    soup_server_message_set_response(message, "text/html", SOUP_MEMORY_COPY, body.data(), body.size());
  }
  SoupServer* const server_ = soup_server_new(nullptr, nullptr);
};

// Each frame tries one way out of the page: a download, a dialog, a picker, a new window or
// another address. Whatever it tries, no window may appear, no file may be left and no address may
// be handed on.
TEST_F(WebVideoTest, LetsNoFrameWriteFilesOrShowWindows) {
  const OtherSite site;
  // A dialog that waits for its answer would hold the test up.
  static std::string shown;
  // Sees each widget of the program as it is mapped and notes windows, popovers and dialogs. It is
  // a plain function for GLib and can't capture, which is why the list is static. Returning TRUE
  // keeps the hook in place.
  const auto note = +[](GSignalInvocationHint*, guint, const GValue* values, gpointer) -> gboolean {
    auto* widget = GTK_WIDGET(g_value_get_object(values));
    const std::string type = G_OBJECT_TYPE_NAME(widget);
    if (GTK_IS_WINDOW(widget) || GTK_IS_POPOVER(widget) || type.ends_with("Dialog")) shown += type + " ";
    const auto close = +[](gpointer dialog) { gtk_dialog_response(GTK_DIALOG(dialog), GTK_RESPONSE_CANCEL); };
    // The answer is put off until the loop is idle, so the dialog isn't closed in the middle of
    // being mapped. The reference keeps it alive until then.
    if (GTK_IS_DIALOG(widget)) g_idle_add_once(close, g_object_ref(widget));
    return TRUE;
  };
  const guint map = g_signal_lookup("map", GTK_TYPE_WIDGET);
  const gulong noting = g_signal_add_emission_hook(map, 0, note, nullptr, nullptr);
  const auto file = std::filesystem::path(g_get_home_dir()) / "Invoice.desktop";
  for (const char* frame :
       {"attachment", "save", "print", "file", "colour", "complaint", "day", "window", "away", "password"}) {
    SCOPED_TRACE(frame);
    messages = outside = shown = "";
    video->load(site.showing(frame));
    EXPECT_TRUE(waitFor([&] { return messages.contains("loaded"); }, 20s));
    video->command("playVideo");  // which the page may take for a press of the user's
    EXPECT_TRUE(waitFor([&] { return messages.contains("obeyed"); }, 20s));
    letPass(500ms);
    // remove() returns true only if there was a file, so it checks and also clears the way for the
    // next frame.
    EXPECT_FALSE(std::filesystem::remove(file));
    EXPECT_EQ(shown, "");
    EXPECT_EQ(outside, "");
  }
  g_signal_remove_emission_hook(map, noting);
}

TEST_F(WebVideoTest, StaysOnItsPageAndHandsOnTheLinksThatArePressed) {
  const OtherSite site;
  for (const char* frame : {"link", "link-away"}) {
    SCOPED_TRACE(frame);
    messages = outside = "";
    video->load(site.showing(frame));
    ASSERT_TRUE(waitFor([&] { return messages.contains("loaded"); }, 20s));
    // Both links cover their whole frame, so a click on the widget is sure to hit them.
    driver::click(video->widget());
    EXPECT_TRUE(waitFor([&] { return outside.ends_with("/offer"); }, 20s));
    // The outer page has to answer once more. Had the link replaced it, nobody would say "obeyed".
    video->command("playVideo");
    EXPECT_TRUE(waitFor([&] { return messages.contains("obeyed"); }, 20s));
  }
}

}  // namespace
