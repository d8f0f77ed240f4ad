/*
 * Turns a matched route into something to look at, by looking its name up in one of two constant
 * tables: one builds whole pages, the other opens dialogs. The entries are plain functions without
 * captures, so no widget exists until a route is opened, and all they know comes from the route's
 * parameters and query, the extra values sent along, or global providers. The two lookups differ
 * for unknown names: a page falls back to a placeholder, a dialog doesn't. A name in either table
 * must match the route's name exactly.
 */
#include "ui/pages.h"

#include <map>

#include "providers/app_router.h"
#include "ui/pages/auth/accept_invite_page.h"
#include "ui/pages/auth/decline_invite_page.h"
#include "ui/pages/auth/forgot_password_page.h"
#include "ui/pages/auth/landing_page.h"
#include "ui/pages/auth/login_page.h"
#include "ui/pages/auth/register_page.h"
#include "ui/pages/auth/reset_password_page.h"
#include "ui/pages/contacts/contacts_page.h"
#include "ui/pages/download/download_page.h"
#include "ui/pages/home/home_page.h"
#include "ui/pages/hosts/hosts_page.h"
#include "ui/pages/lobby/pre_meeting_page.h"
#include "ui/pages/meetings/dashboard_page.h"
#include "ui/pages/meetings/join_meeting_page.h"
#include "ui/pages/meetings/meeting_chat_history_page.h"
#include "ui/pages/meetings/meeting_details_page.h"
#include "ui/pages/meetings/personal_room_page.h"
#include "ui/pages/meetings/recent_meetings_page.h"
#include "ui/pages/meetings/schedule_page.h"
#include "ui/pages/meetings/waiting_room_page.h"
#include "ui/pages/profile/change_password_page.h"
#include "ui/pages/profile/delete_account_page.h"
#include "ui/pages/profile/edit_profile_page.h"
#include "ui/pages/profile/profile_page.h"
#include "ui/pages/reports/reports_page.h"
#include "ui/pages/room/meeting_room_page.h"
#include "ui/pages/settings/narrow_pages.h"
#include "ui/pages/settings/settings_page.h"
#include "ui/pages/splash/splash_page.h"
#include "ui/pages/sso/sso_landing_page.h"

namespace app {

namespace {

using ui::make;
using Builder = ui::El (*)(const RouteMatch& route, const PageExtra& extra);
using Dialog = void (*)(GtkWidget* context, const RouteMatch& route, const PageExtra& extra);

/// None if a new meeting is planned.
std::optional<MeetingModel> meetingToEdit(const PageExtra& extra) {
  // The meeting travels as JSON and is parsed on each call, so the page or dialog gets a model of
  // its own instead of a pointer into `extra`.
  const Value* meeting = extra.at("meeting");
  return meeting ? std::optional(MeetingModel::fromJson(*meeting).value()) : std::nullopt;
}

// Used by both the page and the dialog, so that the same route leads to the same chat in either.
// The id comes from the path; the session is optional: id "a1" with sessionId 7 gives {"a1", 7},
// without it {"a1", nullopt}.
PastChat pastChat(const RouteMatch& route, const PageExtra& extra) {
  const auto* session = extra.get<std::int64_t>("sessionId");
  return {route.parameter("id"), session ? std::optional(*session) : std::nullopt};
}

// An absent title becomes an empty string, so callers needn't tell the two apart.
std::string titleIn(const PageExtra& extra) {
  const auto* title = extra.get<std::string>("title");
  return title ? *title : "";
}

// Routes that are missing here have no page yet: their title stands in its place.
const std::map<std::string, Builder> kPages = {
    {"home", [](auto&, auto&) { return make<HomePage>(); }},
    {"dashboard", [](auto&, auto&) { return make<DashboardPage>(); }},
    {"personalRoom", [](auto&, auto&) { return personalRoomPage(); }},
    {"recentMeetings", [](auto&, auto&) { return make<RecentMeetingsPage>(); }},
    {"reports", [](auto&, auto&) { return make<ReportsPage>(); }},
    {"hostManagement", [](auto&, auto&) { return make<HostsPage>(); }},
    {"meetingDetails",
     [](auto& route, auto&) {
       // The page is handed its way out as a callback, with /meetings as the place to go. The
       // router is asked for only when the callback runs, not while the page is built. The dialog
       // further down needs no such callback.
       return make<MeetingDetailsPage>(route.parameter("id"), MeetingDetailsPage::Mode::page,
                                       [] { appRouterProvider()->popOrGo("/meetings"); });
     }},
    {"guestJoin", [](auto&, auto& extra) { return make<JoinMeetingPage>(JoinRequest::from(extra)); }},
    {"joinMeeting", [](auto& route, auto&) { return make<JoinMeetingPage>(JoinRequest::from(route)); }},
    {"preMeeting",
     [](auto& route, auto& extra) {
       // Only the exact value "1" counts as starting. With "true", or without the parameter, the
       // page gets false. `extra` is passed on whole, for the page to read.
       return make<PreMeetingPage>(route.parameter("id"), route.query("starting") == "1", extra);
     }},
    {"createMeeting",
     [](auto&, auto& extra) {
       // One entry serves both planning and editing: a "meeting" in `extra` decides which. The way
       // out names /home here, unlike the details page.
       return make<SchedulePage>(meetingToEdit(extra), [] { appRouterProvider()->popOrGo("/home"); });
     }},
    {"meetingChatHistory",
     [](auto& route, auto& extra) { return make<MeetingChatHistoryPage>(pastChat(route, extra), titleIn(extra)); }},
    {"waitingRoom", [](auto& route, auto& extra) { return make<WaitingRoomPage>(route.parameter("id"), extra); }},
    {"download", [](auto&, auto&) { return make<DownloadPage>(); }},
    {"splash", [](auto&, auto&) { return make<SplashPage>(); }},
    {"landing", [](auto&, auto&) { return landingPage(); }},
    {"login", [](auto&, auto&) { return make<LoginPage>(); }},
    {"register", [](auto&, auto&) { return make<RegisterPage>(); }},
    {"forgotPassword", [](auto&, auto&) { return make<ForgotPasswordPage>(); }},
    {"resetPassword", [](auto& route, auto&) { return make<ResetPasswordPage>(route.query("token")); }},
    {"acceptInvite", [](auto& route, auto&) { return make<AcceptInvitePage>(route.query("token")); }},
    {"declineInvite", [](auto& route, auto&) { return make<DeclineInvitePage>(route.query("token")); }},
    {"settings", [](auto& route, auto&) { return make<SettingsPage>(settingsTab(route.query("tab"))); }},
    {"settingsGeneral", [](auto&, auto&) { return settingsGeneralPage(); }},
    {"settingsAudioVideo", [](auto&, auto&) { return settingsAudioVideoPage(); }},
    {"notifications", [](auto&, auto&) { return notificationSettingsPage(); }},
    {"appearance", [](auto&, auto&) { return appearancePage(); }},
    {"profile", [](auto&, auto&) { return make<ProfilePage>(); }},
    {"contacts", [](auto&, auto&) { return make<ContactsPage>(); }},
    {"editProfile", [](auto&, auto&) { return make<EditProfilePage>(); }},
    {"deleteAccount", [](auto&, auto&) { return make<DeleteAccountPage>(); }},
    {"changePassword", [](auto&, auto&) { return make<ChangePasswordPage>(); }},
    {"sso", [](auto& route, auto&) { return make<SsoLandingPage>(route.query("ticket")); }},
    {"meetingRoom", [](auto& route, auto& extra) { return make<MeetingRoomPage>(route.parameter("id"), extra); }},
};

// Each name here is also in kPages, so these routes can be opened either way. When adding one,
// give both entries the same arguments from `route` and `extra`, or page and dialog will show
// different things. `context` is the widget that the dialog belongs to.
const std::map<std::string, Dialog> kDialogs = {
    {"createMeeting",
     [](auto* context, auto&, auto& extra) { SchedulePage::showAsDialog(context, meetingToEdit(extra)); }},
    {"meetingDetails",
     [](auto* context, auto& route, auto&) { MeetingDetailsPage::showAsDialog(context, route.parameter("id")); }},
    {"meetingChatHistory",
     [](auto* context, auto& route, auto& extra) {
       // Without a title in `extra` the dialog still opens, with an empty one.
       MeetingChatHistoryPage::showAsDialog(context, pastChat(route, extra), titleIn(extra));
     }},
    {"editProfile", [](auto* context, auto&, auto&) { openAccountDialog<EditProfilePage>(context); }},
    {"changePassword", [](auto* context, auto&, auto&) { openAccountDialog<ChangePasswordPage>(context); }},
};

}  // namespace

/// So that nobody is left in a place without a way back.
static ui::El missingPage(const Route& route) {
  // The route's name is all that is known about it, so that is the headline.
  const ui::El content = ui::column(24, {ui::text(route.name, "headline").align(ui::kCenter)});
  // Only routes without a branch get the button. It takes the focus, so that the keyboard alone is
  // enough to leave.
  if (!route.branch) {
    content.add(ui::button(texts.commonGoBack, "outlined", [] { appRouterProvider()->popOrGo("/home"); })
                    .id("back")
                    .align(ui::kCenter)
                    .focus());
  }
  return ui::column(0, {content.align(ui::kCenter, ui::kCenter).expand(true, true)}).css("page");
}

ui::El buildPage(const OpenPage& page) {
  // Searched with find instead of at, since a name without an entry is expected here and leads to
  // the placeholder. A known page is built anew on each call; nothing is cached at this point.
  const auto found = kPages.find(page.route.name());
  return found == kPages.end() ? missingPage(*page.route.route) : found->second(page.route, page.extra);
}

void showAsDialog(GtkWidget* context, const RouteMatch& route, const PageExtra& extra) {
  // Throws std::out_of_range if the route has no dialog: "login", for example, has a page but no
  // entry in kDialogs. Callers have to know beforehand that the route can be a dialog.
  kDialogs.at(route.name())(context, route, extra);
}

}  // namespace app
