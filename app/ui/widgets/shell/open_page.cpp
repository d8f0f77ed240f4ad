/*
 * Turns requests for a page into router locations, with data that doesn't fit into the path passed
 * along as extra. Most go through one helper that chooses between a pushed page and a dialog; the
 * page before a meeting is pushed in either layout.
 */
#include "ui/widgets/shell/open_page.h"

#include "data/models/meeting_model.h"
#include "providers/app_router.h"
#include "providers/chat/chat_history_provider.h"
#include "ui/pages.h"
#include "ui/theme/app_theme.h"

namespace app {

// A narrow layout pushes the location, a wide one shows the same route as a dialog over `context`.
// The match is dereferenced, so the location must belong to a known route.
static void open(GtkWidget* context, const std::string& location, PageExtra extra = {}) {
  if (!isWideLayout()) return appRouterProvider()->push(location, std::move(extra));
  showAsDialog(context, *matchRoute(location), extra);
}

void openPreMeeting(const std::string& meetingId, bool starting, PageExtra typed) {
  const auto router = appRouterProvider();
  // Encoding keeps the id a single path segment: "a/b" becomes "a%2Fb".
  const std::string lobby = "/room/" + encodeUriComponent(meetingId) + "/preview";
  // Compares only the beginning, so a lobby opened with "?starting=1" also counts, and a second
  // request doesn't stack another one.
  if (router->location().starts_with(lobby)) return;
  roomReentryGuardProvider()->allowRejoin(meetingId);
  router->push(lobby + (starting ? "?starting=1" : ""), std::move(typed));
}

void openScheduleMeeting(GtkWidget* context) { open(context, "/meetings/create"); }

void openEditMeeting(GtkWidget* context, const MeetingModel& meeting) {
  open(context, "/meetings/create", ValueMap{{"meeting", meeting.toJson()}});
}

void openMeetingDetails(GtkWidget* context, const std::string& meetingId) {
  open(context, "/meetings/" + encodeUriComponent(meetingId));
}

void openMeetingChatHistory(GtkWidget* context, const PastChat& chat, const std::string& title) {
  ValueMap extra{{"title", title}};
  // Without a session the key is left out altogether, rather than sent empty.
  if (chat.sessionId) extra["sessionId"] = *chat.sessionId;
  open(context, "/meetings/" + encodeUriComponent(chat.meetingId) + "/chat", std::move(extra));
}

void openEditProfile(GtkWidget* context) { open(context, "/profile/edit"); }

void openChangePassword(GtkWidget* context) { open(context, "/profile/change-password"); }

}  // namespace app
