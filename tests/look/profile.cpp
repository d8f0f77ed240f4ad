/*
 * Lists the screens for the profile, settings and contacts, each as a name, a function that builds
 * the page and, for some, a step that then works the window. at() makes most of the builders: it
 * fills the sample server's answers, builds the home page and pushes a location on the router. The
 * answers are shared by the whole program, so at() writes them afresh for each screen, and a step
 * that changes one does not affect the next screen made this way.
 */
#include "look/profile.h"

#include "core/utils/json.h"
#include "data/models/contact_model.h"
#include "look/meetings.h"
#include "look/sample_server.h"
#include "providers/app_router.h"
#include "providers/devices/preview_camera_provider.h"
#include "providers/plan_limits_provider.h"
#include "providers/server_config_provider.h"
#include "support/driver.h"
#include "ui/widgets/contacts/add_contact_sheet.h"
#include "ui/widgets/profile/selfie_dialog.h"
#include "ui/widgets/shell/open_page.h"

using namespace app;

namespace {

void answerForAll(const char* contacts) {
  auto& answers = sampleServer().answers;
  answers["/public/config"] = R"({"dialInNumbers": ["+1 555 0100"]})";
  answers["/users/me/settings"] = R"({"retentionDays": 45, "timeZone": "Africa/Lagos", "defaultWaitingRoom": true})";
  answers["/entitlements"] = R"({"limits": {"meeting.duration.minutes.max": {"value": 40}},
      "features": {"feature.cloud_recording": "NONE", "feature.local_recording": "FULL"}})";
  answers["/users/me/contacts"] = contacts;
  answers["/users/search"] = R"({"users": [
      {"id": 2, "email": "ben@example.org", "username": "ben", "firstName": "Ben", "lastName": "Okafor"},
      {"id": 3, "email": "bea.lindqvist@example.org", "username": "bea"}]})";
}

std::string fewContacts() {
  ValueList contacts;
  std::int64_t id = 0;
  for (const char* name : {"Ben Okafor", "Lucía Fernández", "أحمد منصور", "Mei Lin", "Jonas Weber"}) {
    // The fields are set in order, so registered sees the id already raised: 1, 3 and 5 are
    // registered, 2 and 4 are not.
    ContactModel contact{.id = ++id, .contactName = name, .registered = id % 2 == 1};
    contact.contactEmail = "person" + std::to_string(id) + "@example.org";
    contacts.push_back(contact.toJson());
  }
  return toJsonText(ValueMap{{"contacts", contacts}});
}

std::function<ui::El()> at(const char* location, std::string contacts = fewContacts()) {
  // Nothing here runs until the screen is built. The contacts are copied into the function, but
  // location is kept as a pointer and must outlive it, as a string literal does. The answers come
  // first, so that they are there when the page or the load asks.
  return [=] {
    answerForAll(contacts.c_str());
    const ui::El page = fullHomePage();
    spawn(serverConfigProvider()->load());
    appRouterProvider()->push(location);
    return page;
  };
}

void click(GtkWidget* window, const char* id) {
  driver::settle();
  driver::click(driver::find(window, id));
  driver::settle();
}

/// Somebody who has come from a portal.
ui::El firstPassword() {
  const ui::El page = fullHomePage();
  // Copies the signed-in user, who must be there by now, and changes only the copy; the new state
  // set below is what brings the change to the widgets.
  UserModel petra = *authNotifierProvider()->state().user();
  petra.passwordLoginEnabled = false;
  petra.provisionedVia = "PORTAL_SSO";
  authNotifierProvider()->set({AuthState::Authenticated{petra}});
  appRouterProvider()->go("/home");
  return page;
}

}  // namespace

std::vector<Screen> profileScreens() {
  return {
      {"settings", at("/settings")},
      {"settings-audio", at("/settings?tab=audio-video")},
      {"settings-audio-small-plan", at("/settings?tab=audio-video"),
       [](GtkWidget*) {
         // The page was built with the answers from at(), so the plan is changed on the server and
         // then loaded again.
         sampleServer().answers["/entitlements"] = R"({"features": {"feature.virtual_background": "NONE"}})";
         planLimitsProvider()->load();
         driver::settle();
       }},
      {"settings-display", at("/settings?tab=display")},
      {"settings-recording", at("/settings?tab=recording")},
      {"settings-sharing", at("/settings?tab=screen-sharing")},
      {"settings-security", at("/settings?tab=security")},
      {"contacts", at("/profile/contacts")},
      {"contacts-none", at("/profile/contacts", R"({"contacts": []})")},
      {"contacts-edit", at("/profile/contacts"),
       [](GtkWidget* window) {
         // A wide window has a button for this in the page. In a narrow one the sheet is opened
         // directly, after settling, because it needs the first contact of a loaded list.
         if (isWideLayout()) return click(window, "edit-contact");
         driver::settle();
         showAddContactSheet(window, contactsNotifierProvider()->state().value->front());
       }},
      {"contacts-sheet", at("/profile/contacts"), [](GtkWidget* window) { showAddContactSheet(window); }},
      {"contacts-search", at("/profile/contacts"),
       [](GtkWidget* window) {
         // In a narrow window the search field is in the sheet. The sample server finds the same
         // two users whatever is typed.
         if (!isWideLayout()) showAddContactSheet(window);
         driver::settle();
         gtk_entry_set_text(GTK_ENTRY(driver::find(window, "search-users")), "be");
         waitFor([&] { return gtk_test_find_label(window, "Ben Okafor") != nullptr; });
         letPass(std::chrono::milliseconds(700));
       }},
      {"set-password", firstPassword, [](GtkWidget* window) { click(window, "submit"); }},
      {"change-password", at("/home"), [](GtkWidget* window) { openChangePassword(window); }},
      {"change-password-page", at("/profile/change-password")},
      {"edit-profile", at("/home"), [](GtkWidget* window) { openEditProfile(window); }},
      {"edit-profile-page", at("/profile/edit")},
      {"profile", at("/profile")},
      {"profile-general", at("/settings/general")},
      {"profile-language", at("/settings/general"), [](GtkWidget* window) { click(window, "language"); }},
      {"profile-audio", at("/settings/audio-video")},
      {"profile-notifications", at("/profile/notifications")},
      {"profile-appearance", at("/profile/appearance")},
      {"selfie", at("/profile/edit"),
       [](GtkWidget* window) {
         // The dialog's result is ignored; the step ends once the preview camera has given a
         // picture.
         std::ignore = showSelfieDialog(window);
         waitFor([] { return previewCameraProvider()->state().picture != nullptr; });
       }},
      {"delete-account", at("/profile/delete-account")},
  };
}
