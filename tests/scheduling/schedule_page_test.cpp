/*
 * Tests the form for planning and changing meetings through the real widgets of a client that is
 * signed in and stands at /home. The tests find widgets by name, act on them and wait for texts or
 * for the form to go, since answers of the service arrive later. Many deal with leaving: Escape,
 * the close button, a new route and the closing of the window must all ask before input is lost.
 * Failures are arranged on the test's server before the step that should meet them.
 */
#include "data/repositories/meeting_repository.h"
#include "first_meeting/client.h"
#include "providers/meetings/meeting_list_provider.h"
#include "ui/widgets/shell/open_page.h"

namespace app {
namespace {

using namespace std::literals;

class SchedulePageTest : public ClientTest {
 protected:
  void SetUp() override {
    ClientTest::SetUp();
    signIn();
    openAt("/home");
  }
  // Replaces the whole text instead of adding to it. A failed ASSERT leaves this helper but not
  // the test that called it, which goes on.
  void type(const char* field, const char* text) {
    ASSERT_TRUE(waitFor([&] { return find(field); })) << field;
    gtk_entry_set_text(GTK_ENTRY(find(field)), text);
  }
  // Expects the question and answers it with cancel. It waits until the confirm button is gone, so
  // that a following call can't mistake the old question for a new one.
  void keepEditing() {
    EXPECT_TRUE(reads("Discard changes?"));
    click("cancel");
    EXPECT_TRUE(waitFor([&] { return !find("confirm"); }));
  }
  // Takes the absence of the save button as the sign, which holds for the form as a dialog and as
  // a page.
  bool isClosed() {
    return waitFor([&] { return !find("save-meeting"); });
  }
};

TEST_F(SchedulePageTest, PlansAMeetingThatIsThenInTheList) {
  click("schedule");
  click("save-meeting");
  EXPECT_TRUE(reads("Please enter a meeting title"));
  EXPECT_TRUE(gtk_widget_has_focus(find("field-title")));

  type("field-title", "Budget talk");
  type("field-passcode", "123");
  click("save-meeting");
  EXPECT_TRUE(reads("Min 4 characters"));
  EXPECT_TRUE(gtk_widget_has_focus(find("field-passcode")));

  type("field-passcode", "1234");
  click("save-meeting");
  EXPECT_TRUE(reads("Meeting scheduled successfully"));
  EXPECT_TRUE(isClosed());
  EXPECT_TRUE(reads("Budget talk"));
}

TEST_F(SchedulePageTest, InvitesWhoIsFoundOrTypedAndNobodyIsForgottenInTheField) {
  click("schedule");
  type("field-title", "Budget talk");
  gtk_widget_grab_focus(find("field-invite"));
  type("field-invite", "ann@example.org; nobody\n");
  EXPECT_TRUE(reads("Please enter a valid email address"));
  EXPECT_TRUE(reads("ann@example.org"));
  click("save-meeting");  // isn't sent with somebody missing
  ASSERT_TRUE(waitFor([&] { return gtk_widget_has_focus(find("field-invite")); }));

  // Replaces the rejected name and has no line break, so joe is still in the field when the form
  // is saved. He must be counted: ann and joe make 2.
  type("field-invite", "joe@example.org");
  click("save-meeting");
  EXPECT_TRUE(reads("Meeting scheduled successfully • 2 invitations sent"));
  EXPECT_TRUE(isClosed());
}

TEST_F(SchedulePageTest, InvitesAPastedColumn) {
  click("schedule");
  type("field-title", "Budget talk");
  gtk_widget_grab_focus(find("field-invite"));
  // Four lines, of which the third repeats the first in other case: ann, joe and mia are left. One
  // is removed below, which gives the 2 invitations of the notice.
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD),
                         "ann@example.org\r\njoe@example.org\r\nAnn@Example.org\r\nmia@example.org", -1);
  g_signal_emit_by_name(find("field-invite"), "paste-clipboard");
  ASSERT_TRUE(reads("joe@example.org"));

  gtk_widget_grab_focus(find("remove-invitee"));
  // The times of the events are given explicitly, because the form has to tell a hasty second
  // press, 100 ms later, from an intended one.
  const guint32 time = driver::nextPress();
  driver::press(window, GDK_KEY_Return, time);
  driver::press(window, GDK_KEY_Return, time + 100);  // comes to the next one's, and was meant for the first
  EXPECT_FALSE(isShown("ann@example.org"));
  // The keyboard moves on to the next button after a removal, so somebody without a mouse doesn't
  // lose the place.
  EXPECT_TRUE(gtk_widget_is_focus(find("remove-invitee")));
  click("save-meeting");
  EXPECT_TRUE(reads("Meeting scheduled successfully • 2 invitations sent"));
}

TEST_F(SchedulePageTest, ChangesAPlannedMeetingAndWhoComes) {
  click("schedule");
  type("field-title", "Budget talk");
  type("field-invite", "joe@example.org");
  click("save-meeting");
  ASSERT_TRUE(isClosed());
  ASSERT_TRUE(reads("Budget talk"));
  ASSERT_TRUE(waitFor([] { return !meetingListNotifierProvider()->state().syncing; }));  // its row is built anew

  click("edit-meeting");
  ASSERT_TRUE(waitFor([&] { return find("remove-person"); }));
  // Read back from the form instead of assumed; the changed title is built from it.
  const std::string before = gtk_entry_get_text(GTK_ENTRY(find("field-title")));
  gtk_widget_grab_focus(find("remove-person"));
  driver::press(window, GDK_KEY_Return);
  click("confirm");
  EXPECT_TRUE(waitFor([&] { return !find("remove-person"); }));

  type("field-title", (before + " again").c_str());
  click("save-meeting");
  EXPECT_TRUE(reads("Meeting updated successfully"));
  EXPECT_TRUE(isClosed());
  EXPECT_TRUE(reads(before + " again"));
}

TEST_F(SchedulePageTest, ShowsWhoComesBeforeTheServiceAnswers) {
  ASSERT_TRUE(reads("Design review"));
  // The people can't be fetched, so the form has to show those it knew before. It must not claim
  // that nobody takes part.
  server->act("rest/fail", {{"call", "GET /meetings/{m}/participants"}, {"status", 503}});
  click("edit-meeting");
  EXPECT_TRUE(reads("Ben Okafor"));
  EXPECT_FALSE(isShown(texts.meeting_noParticipants));
}

TEST_F(SchedulePageTest, PlansASeriesByKeyboardAndShowsItsOwnPatternLater) {
  click("schedule");
  type("field-title", "Weekly review");
  gtk_widget_grab_focus(find("repeats"));
  driver::press(window, GDK_KEY_space);
  ASSERT_TRUE(waitFor([&] { return find("repeat-unit"); }));
  // The name belongs to a box around the control; this moves the keyboard to the first thing
  // inside that can take it.
  gtk_widget_child_focus(find("repeat-unit"), GTK_DIR_TAB_FORWARD);
  driver::press(window, GDK_KEY_Return);
  ASSERT_TRUE(reads("Weekly"));
  // Lets the menu finish opening. The Down and Return that follow are meant for it and would be
  // lost on the button below.
  driver::settle();
  driver::press(window, GDK_KEY_Down);
  driver::press(window, GDK_KEY_Return);
  ASSERT_TRUE(reads("week"));
  click("save-meeting");
  ASSERT_TRUE(isClosed());
  ASSERT_TRUE(reads("Weekly review"));

  // Other rows have a button of the same name, so the search starts from the parent of this
  // meeting's title.
  GtkWidget* line = gtk_widget_get_parent(gtk_test_find_label(window, "Weekly review"));
  driver::click(driver::find(line, "edit-meeting"));
  EXPECT_TRUE(reads("week"));
  EXPECT_FALSE(find("repeats"));  // it stays a series
  EXPECT_TRUE(find("field-invite"));
}

TEST_F(SchedulePageTest, LosesNothingByASlip) {
  click("schedule");
  type("field-title", "Budget talk");
  // The service fails while the form is being saved. The form must stay open, become usable again
  // and keep its text.
  server->act("rest/fail", {{"call", "POST /meetings"}, {"status", 503}});
  click("save-meeting");
  ASSERT_TRUE(waitFor([&] { return find("toast"); }));
  // The button can't be used while the save is running; leaving is tried only after that has
  // ended.
  ASSERT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(find("save-meeting")); }));

  driver::click(find("schedule"));  // lies below the dialog, beside it or not
  driver::press(window, GDK_KEY_Escape);
  keepEditing();
  ASSERT_TRUE(find("field-title"));
  EXPECT_STREQ(gtk_entry_get_text(GTK_ENTRY(find("field-title"))), "Budget talk");
  appRouterProvider()->go("/meetings");  // as a notification does, or a link from outside
  keepEditing();
  // The refused change of route must not leave the address at /meetings with the old page on show.
  EXPECT_EQ(appRouterProvider()->location(), "/home");
  ASSERT_TRUE(find("field-title"));
  appRouterProvider()->go("/meetings");
  click("confirm");
  EXPECT_TRUE(isClosed());
  EXPECT_EQ(appRouterProvider()->location(), "/meetings");
}

TEST_F(SchedulePageTest, AsksBeforeItDropsChangesToAPlannedMeetingAndOnlyThen) {
  const Time lastWeek = std::chrono::floor<std::chrono::seconds>(std::chrono::system_clock::now()) - 24h * 7;
  // The form shows some of this differently: the line break in the title becomes a space, the
  // agenda ends in \r\n, and the offset of 345 minutes is 5:45 hours. Comparing the fields with
  // the raw values would find changes nobody made, and then the close button would ask.
  auto planned = await(meetingRepositoryProvider()->createMeeting({.title = "Budget\ntalk",
                                                                   .description = "Figures\r\n",
                                                                   .scheduledStartTime = lastWeek,
                                                                   .scheduledEndTime = lastWeek + 17min,
                                                                   .hostTzOffsetMinutes = 345}));
  ASSERT_TRUE(planned);
  // The form is opened with an outdated title and has to replace it with the one from the service,
  // without counting that as a change.
  planned->title = "What a list still says";
  // Wide and narrow windows show the form in different ways. The second round finds the same
  // meeting, as the first one discards its change.
  for (const ui::Size size : {ui::Size{1280, 720}, {560, 800}}) {
    resize(size);
    openEditMeeting(window, *planned);
    ASSERT_TRUE(waitFor([&] { return find("field-title"); }));
    ASSERT_TRUE(waitFor([&] { return gtk_entry_get_text(GTK_ENTRY(find("field-title"))) == "Budget talk"s; }));
    click("close-form");
    EXPECT_TRUE(isClosed());

    openEditMeeting(window, *planned);
    ASSERT_TRUE(waitFor([&] { return find("field-agenda"); }));
    gtk_widget_grab_focus(find("field-agenda"));
    gtk_text_buffer_set_text(gtk_text_view_get_buffer(GTK_TEXT_VIEW(find("field-agenda"))), "Outlook", -1);
    driver::press(window, GDK_KEY_Escape);
    keepEditing();
    click("close-form");
    click("confirm");
    EXPECT_TRUE(isClosed());
  }
}

TEST_F(SchedulePageTest, LosesNothingWhenTheWindowIsMadeNarrow) {
  appRouterProvider()->go("/meetings");
  click("schedule");
  type("field-title", "Budget talk");
  // The form moves to another place in the narrow window, and must still know there that it has
  // been changed.
  resize({560, 800});
  // With no widget focused, Escape goes to the window itself, not to a field that may be gone.
  gtk_window_set_focus(GTK_WINDOW(window), nullptr);
  driver::press(window, GDK_KEY_Escape);
  keepEditing();
  EXPECT_TRUE(find("field-title"));
}

TEST_F(SchedulePageTest, LetsTheWindowCloseWhenItIsSavedAndAsksOnce) {
  // Starts the question whether the window may close and returns its pending answer, so a test can
  // act before awaiting it.
  const auto closeWindow = [] { return start(formExitCoordinatorProvider()->mayLeave("")); };
  click("schedule");
  type("field-title", "Budget talk");
  driver::press(window, GDK_KEY_Escape);
  ASSERT_TRUE(reads("Discard changes?"));
  // The second request comes while the question is already open. It must wait for the same answer,
  // which is no, instead of asking again.
  const auto meanwhile = closeWindow();
  keepEditing();
  EXPECT_FALSE(await(meanwhile)) << "one answer is for both";

  server->act("rest/fail", {{"call", "POST /meetings"}, {"status", 503}});
  click("save-meeting");
  // Requested while the save is running. When that fails, the text is still unsaved, so the
  // question has to come after all.
  const auto afterFailure = closeWindow();
  keepEditing();
  EXPECT_FALSE(await(afterFailure));

  click("save-meeting");
  // This save succeeds, so the pending request is granted without a question.
  EXPECT_TRUE(await(closeWindow()));
  EXPECT_TRUE(isClosed());
  EXPECT_TRUE(reads("Budget talk"));
}

TEST_F(SchedulePageTest, FillsANarrowWindowAndComesBackFromThere) {
  gtk_window_resize(GTK_WINDOW(window), 560, 800);
  // The form is opened by its route next, and has to find a window already known to be narrow.
  ASSERT_TRUE(waitFor([] { return ui::windowSize()->state().width < 900; }));
  appRouterProvider()->push("/meetings/create");
  type("field-title", "Budget talk");
  appRouterProvider()->pop();  // the back key
  keepEditing();
  driver::press(window, GDK_KEY_Escape);
  keepEditing();
  click("close-form");
  keepEditing();
  click("save-meeting");
  EXPECT_TRUE(reads("Meeting scheduled successfully"));
  EXPECT_TRUE(isClosed());
  EXPECT_EQ(appRouterProvider()->location(), "/home");

  appRouterProvider()->push("/meetings/create");
  type("field-title", "Budget talk");
  click("close-form");
  ASSERT_TRUE(reads("Discard changes?"));
  // The new route arrives while the question about closing is open. One confirm is enough for
  // both, and the app ends at the link's page, not at the one below the form.
  appRouterProvider()->go("/meetings");  // a link that comes meanwhile
  click("confirm");
  EXPECT_TRUE(reaches("/meetings"));
}

}  // namespace
}  // namespace app
