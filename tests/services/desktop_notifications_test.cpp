// Notifications on a bus with a server of the test's own, and a window that lies behind another one.
#include "services/desktop_notifications.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include "support/await.h"
#include "support/notification_server.h"

namespace app {
namespace {

using Shown = std::map<guint32, NotificationServer::Message>;

// Gives each test a bus of its own, so the numbers of the notifications start at 1 and can be
// written into the expectations.
struct DesktopNotificationsTest : testing::Test {
  // Runs before the members are destroyed, so the connection is given up while its bus still
  // exists.
  ~DesktopNotificationsTest() override { g_object_unref(connection); }

  // Compares everything that is shown, numbers included, so a superfluous notification fails too.
  // On failure it lists what was there instead.
  testing::AssertionResult shows(const NotificationServer& server, const Shown& expected) {
    if (waitFor([&] { return server.shown == expected; })) return testing::AssertionSuccess();
    auto failure = testing::AssertionFailure();
    for (const auto& [id, message] : server.shown)
      failure << id << ": " << message.title << ", " << message.text << "\n";
    return failure;
  }
  // The number of a notification comes with the server's answer. Tests wait here where the next
  // step depends on that number being known.
  static void letAnswersCome() { letPass(std::chrono::milliseconds(500)); }
  /// By which the desktop knows what the user has asked for.
  static std::string startupId(GtkWidget* window) {
    // If the window lacks the property, id stays null and length 0, which gives an empty string.
    guchar* id = nullptr;
    int length = 0;
    gdk_property_get(gtk_widget_get_window(window), gdk_atom_intern_static_string("_NET_STARTUP_ID"),
                     gdk_atom_intern_static_string("UTF8_STRING"), 0, 100, false, nullptr, nullptr, &length, &id);
    const std::string result(id, id + length);
    g_free(id);
    return result;
  }
  static NotificationServer::Message message(const char* title, const char* text) {
    return {title, text, "com.qarn.meeting"};
  }

  // Stands before connection, whose initializer uses it.
  MessageBus bus;
  GDBusConnection* const connection = bus.connect();
};

TEST_F(DesktopNotificationsTest, ShowOneForEachKeyUntilItIsWithdrawn) {
  NotificationServer server(bus);
  auto notifications = std::make_unique<DesktopNotifications>(connection);
  notifications->show("chat", "Ben", "Hi");
  notifications->show("waiting", "Waiting", "Uma");
  EXPECT_TRUE(shows(server, {{1, message("Ben", "Hi")}, {2, message("Waiting", "Uma")}}));

  // The same key replaces: both texts go to number 1, and the last one stays. The characters < and
  // & arrive unchanged because this server doesn't announce markup.
  notifications->show("chat", "Ben", "1");
  notifications->show("chat", "Ben", "<2> & 3");
  EXPECT_TRUE(shows(server, {{1, message("Ben", "<2> & 3")}, {2, message("Waiting", "Uma")}}));
  notifications->withdraw("waiting");
  // A key that was never shown is ignored.
  notifications->withdraw("nothing");
  EXPECT_TRUE(shows(server, {{1, message("Ben", "<2> & 3")}}));

  // The user closes number 1, so the next text for "chat" can't replace it and gets a new number,
  // 3.
  server.close(1);
  notifications->show("chat", "Ben", "4");
  // Withdrawn at once, perhaps before its number is known. It must still disappear and not stay
  // behind when the answer comes.
  notifications->show("waiting", "Waiting", "Too late");
  notifications->withdraw("waiting");
  EXPECT_TRUE(shows(server, {{3, message("Ben", "4")}}));
  letAnswersCome();
  // The end of the object withdraws what it still shows.
  notifications.reset();
  EXPECT_TRUE(shows(server, {}));
}

TEST_F(DesktopNotificationsTest, EscapeOnlyWhatIsReadAsMarkupAndOutliveTheirServer) {
  DesktopNotifications notifications(connection);
  // Without a server this text is lost, but it must neither block nor spoil the calls that follow.
  notifications.show("chat", "A", "Nobody is there to show it");
  {
    // This server reads the text as markup, so < > and & are escaped there. The title isn't markup
    // and stays as it is.
    const NotificationServer server(bus, {"body", "body-markup"});
    notifications.show("chat", "<b>Ben</b>", "<b>2 & 3</b>");
    EXPECT_TRUE(shows(server, {{1, message("<b>Ben</b>", "&lt;b&gt;2 &amp; 3&lt;/b&gt;")}}));
    letAnswersCome();
  }
  const NotificationServer next(bus);
  // The new server counts from 1 again, and this program gets the number that "chat" had on the
  // old one. Withdrawing "chat" must therefore not close it, and "more" becomes number 2.
  DesktopNotifications anotherProgram(connection);
  anotherProgram.show("chat", "Another", "program");  // gets the same number
  EXPECT_TRUE(shows(next, {{1, message("Another", "program")}}));
  notifications.withdraw("chat");
  notifications.show("more", "Ben", "Hi");
  EXPECT_TRUE(shows(next, {{1, message("Another", "program")}, {2, message("Ben", "Hi")}}));

  // With no bus at all, both calls simply return.
  DesktopNotifications withoutBus(nullptr);
  withoutBus.show("chat", "Ben", "Hi");
  withoutBus.withdraw("chat");
}

TEST_F(DesktopNotificationsTest, AClickBringsTheWindowToTheFrontAndTellsWhichItWas) {
  constexpr auto kFlags = GSubprocessFlags(G_SUBPROCESS_FLAGS_STDOUT_PIPE | G_SUBPROCESS_FLAGS_STDERR_SILENCE);
  // Openbox runs the startup command once it is ready; the first byte of echo's output is what the
  // read below waits for.
  GSubprocess* windowManager = g_subprocess_new(kFlags, nullptr, "openbox", "--startup", "echo", nullptr);
  char ready;  // while it starts, it may miss a window, which never becomes active then
  g_input_stream_read(g_subprocess_get_stdout_pipe(windowManager), &ready, 1, nullptr, nullptr);
  // NON_UNIQUE registers the program without looking for another instance of it.
  GtkApplication* program = gtk_application_new("com.qarn.test", G_APPLICATION_NON_UNIQUE);
  ASSERT_TRUE(g_application_register(G_APPLICATION(program), nullptr, nullptr));
  GtkWidget *window = gtk_application_window_new(program), *other = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  const auto isActive = [](GtkWidget* widget) {
    return waitFor([&] { return gtk_window_is_active(GTK_WINDOW(widget)); });
  };
  gtk_widget_show(window);
  EXPECT_TRUE(isActive(window));
  // The window is both iconified and behind another one, so a click has to restore it as well as
  // raise it.
  gtk_window_iconify(GTK_WINDOW(window));
  gtk_widget_show(other);
  EXPECT_TRUE(isActive(other));

  NotificationServer server(bus);
  DesktopNotifications notifications(connection);
  notifications.show("a", "A", "");
  notifications.show("b", "B", "");
  EXPECT_TRUE(waitFor([&] { return server.shown.size() == 2; }));
  letAnswersCome();
  // Number 2 is the second one shown, with the key "b". The click also brings the token that the
  // window must take over.
  server.click(2);
  EXPECT_TRUE(isActive(window));
  EXPECT_EQ(notificationTapProvider()->state(), "b");
  EXPECT_EQ(startupId(window), "token");  // else the desktop takes the call to the front for another program's idea

  gtk_window_present(GTK_WINDOW(other));
  EXPECT_TRUE(isActive(other));
  // No token comes with this click, so the program has to make a startup id of its own, with a
  // time in it.
  server.click(1, nullptr);
  EXPECT_TRUE(isActive(window));
  EXPECT_TRUE(startupId(window).contains("_TIME"));  // GNOME 43 heeds nothing else while its list is open
  releaseKept();

  gtk_widget_destroy(other);
  gtk_widget_destroy(window);
  g_object_unref(program);
  // Asked to end and then waited for, so that no window manager is left running for later tests.
  g_subprocess_send_signal(windowManager, SIGTERM);
  g_subprocess_wait(windowManager, nullptr, nullptr);
  g_object_unref(windowManager);
}

}  // namespace
}  // namespace app
