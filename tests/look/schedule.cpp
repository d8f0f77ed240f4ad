/*
 * Lists the screens of the meeting form. page() fills the sample server's answers and builds the
 * home page; the steps then work the form as a user would, by clicks, focus and keys. Every step
 * begins with open() or openEdit(), which settle before they look for anything and again at their
 * end, so that the next lookup finds the form in place.
 */
#include "look/schedule.h"

#include "core/utils/json.h"
#include "data/models/contact_model.h"
#include "l10n/texts.h"
#include "look/meetings.h"
#include "look/sample_server.h"
#include "providers/app_router.h"
#include "providers/meetings/meeting_list_provider.h"
#include "providers/server_config_provider.h"
#include "support/driver.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/shell/open_page.h"

using namespace app;

namespace {

ui::El page() {
  auto& answers = sampleServer().answers;
  answers["/public/config"] = R"({"dialInNumbers": ["+1 555 0100"]})";
  answers["/entitlements"] =
      R"({"limits": {}, "features": {"feature.cloud_recording": "FULL", "feature.local_recording": "FULL",
          "feature.sip_dial_in": "FULL", "feature.waiting_room": "FULL"}})";
  ValueList contacts;
  std::int64_t id = 0;
  for (const char* name : {"Ben Okafor", "Lucía Fernández", "أحمد منصور", "Mei Lin", "Jonas Weber"}) {
    ContactModel contact{.id = ++id, .contactName = name, .registered = id % 2 == 1};
    contact.contactEmail = "person" + std::to_string(id) + "@example.org";
    contacts.push_back(contact.toJson());
  }
  answers["/users/me/contacts"] = toJsonText(ValueMap{{"contacts", contacts}});
  // The answers must be in place before this load and the home page ask for them.
  spawn(serverConfigProvider()->load());
  return fullHomePage();
}

void open(GtkWidget* window) {
  driver::settle();
  driver::click(driver::find(window, "schedule"));
  driver::settle();
}

void type(GtkWidget* window, const char* field, const char* text) {
  GtkWidget* entry = driver::find(window, field);
  gtk_widget_grab_focus(entry);
  gtk_entry_set_text(GTK_ENTRY(entry), text);
  driver::settle();
}

void press(GtkWidget* window, const char* id) {
  // The second settling lets the form react to the click before the caller looks for the next
  // widget.
  gtk_widget_grab_focus(driver::find(window, id));  // brings it into view
  driver::settle();
  driver::click(driver::find(window, id));
  driver::settle();
}

void openEdit(GtkWidget* window) {
  driver::settle();
  const auto& meetings = *meetingListNotifierProvider()->state().meetings;
  // The sample meetings must include design-review, and the settling above gives the list time to
  // load.
  openEditMeeting(window, *std::ranges::find(meetings, "design-review", &MeetingModel::meetingUuid));
  driver::settle();
}

void chooseUnit(GtkWidget* window, const char* unit) {
  press(window, "repeat-unit");
  // The unit is found by its visible text, so callers pass it in the current language. They press
  // repeats first, because the field for the unit has to be there.
  driver::click(gtk_test_find_label(window, unit));
  driver::settle();
}

}  // namespace

std::vector<Screen> scheduleScreens() {
  return {
      {"schedule", page, open},
      {"schedule-page",
       [] {
         const ui::El below = page();
         // Here the form is a page of its own, pushed over the home page, and not opened by the
         // button.
         appRouterProvider()->push("/meetings/create");
         return below;
       }},
      {"schedule-faults", page,
       [](GtkWidget* window) {
         open(window);
         press(window, "save-meeting");
       }},
      {"schedule-invite", page,
       [](GtkWidget* window) {
         open(window);
         // Two whole addresses and the start of a third, so the field is shown in the middle of
         // typing.
         type(window, "field-invite", "ann@example.org, joe@example.org, o");
       }},
      {"schedule-monthly", page,
       [](GtkWidget* window) {
         open(window);
         press(window, "repeats");
         chooseUnit(window, texts.meeting_repeatMonthly);
         // Takes the focus from the unit and brings the invite field into view.
         gtk_widget_grab_focus(driver::find(window, "field-invite"));
         driver::settle();
       }},
      {"schedule-weekly", page,
       [](GtkWidget* window) {
         open(window);
         press(window, "repeats");
         chooseUnit(window, texts.meeting_repeatWeekly);
       }},
      {"schedule-units", page,
       [](GtkWidget* window) {
         open(window);
         press(window, "repeats");
         // Leaves the list of units open with nothing chosen, unlike chooseUnit().
         press(window, "repeat-unit");
       }},
      {"schedule-media", page,
       [](GtkWidget* window) {
         open(window);
         // The tabs are counted from this field, so a new field after it changes the counts below.
         gtk_widget_grab_focus(driver::find(window, "field-passcode"));
         const int options = isWideLayout() ? 4 : 3;  // the chat has none in a narrow window
         for (int i = 0; i < options; ++i) driver::press(window, GDK_KEY_Tab);
       }},
      {"schedule-options", page,
       [](GtkWidget* window) {
         open(window);
         gtk_widget_grab_focus(driver::find(window, "field-passcode"));
         driver::settle();
       }},
      {"schedule-edit", page, openEdit},
      {"schedule-people", page,
       [](GtkWidget* window) {
         openEdit(window);
         press(window, "add-participants");
       }},
      {"schedule-discard", page,
       [](GtkWidget* window) {
         open(window);
         // The title gives the form something to lose before Escape is pressed.
         gtk_entry_set_text(GTK_ENTRY(driver::find(window, "field-title")), "Planning");
         driver::press(window, GDK_KEY_Escape);
       }},
  };
}
