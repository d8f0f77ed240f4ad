/*
 * Carries out what the home page and the meeting lists offer: starting, sharing, scanning and
 * deleting. The three ways to start hand enter() a task that yields a meeting, and it alone deals
 * with the cover, the lobby and the failure message. The actions on the user's own room first go
 * through userWithRoom(), which tells the user itself if there is none, so its callers just stop.
 * Those that wait for the server or a dialog go on using `asking` afterwards, so it has to live
 * until they end.
 */
#include "ui/widgets/home/home_actions.h"

#include "config/brand_config.h"
#include "core/utils/deep_link_utils.h"
#include "data/repositories/meeting_repository.h"
#include "providers/app_router.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "providers/meetings/meeting_share.h"
#include "providers/plan_limits_provider.h"
#include "providers/server_config_provider.h"
#include "services/api_error_text.h"
#include "ui/widgets/common/busy_cover.h"
#include "ui/widgets/common/clipboard.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/plan_limit_dialog.h"
#include "ui/widgets/meetings/qr_scanner.h"
#include "ui/widgets/meetings/share_meeting_dialog.h"
#include "ui/widgets/shell/open_page.h"

namespace app {

namespace {

/// Starts a meeting and opens its lobby. `refusal` puts the reason into words.
Task<void> enter(ui::Component& asking, Task<Result<MeetingModel>> start,
                 std::function<std::string(const std::string& reason)> refusal) {
  // One for the whole program, shared by all the ways to start. It expires with the cover, so
  // there is no flag to reset on each way out. A second press while the first is under way returns
  // before its `start` is awaited.
  static std::weak_ptr<void> underWay;
  if (!underWay.expired()) co_return;
  auto covered = coverWindow(asking.root());
  // Held weakly: a strong reference in a static would keep the window covered for good.
  underWay = covered;
  const auto meeting = co_await start;
  // Uncovers the window before the lobby or the failure message appears, and lets the next start
  // through.
  covered.reset();
  if (meeting) co_return openPreMeeting(meeting->meetingUuid, true);
  // Gets the error itself as well as the words made from it, so that it can tell kinds of failure
  // apart.
  showStartFailure(asking.root(), meeting.error(), refusal(apiErrorText(meeting.error())));
}

// Leaves the reason out; the personal room has a text of its own that includes it.
std::string couldNotStart(const std::string&) { return texts.home_couldNotStartMeeting; }

/// A meeting of an hour, from now on.
Task<Result<MeetingModel>> startNewMeeting() {
  const auto meetings = meetingRepositoryProvider();
  // Awaited first, because the number of places depends on the plan. The time is read after it, so
  // that waiting for the plan doesn't eat into the hour.
  const PlanLimits plan = co_await planLimitsProvider()->current();
  const Time now = std::chrono::system_clock::now();
  const auto created = co_await meetings->createMeeting({.title = texts.home_instantMeetingName,
                                                         .scheduledStartTime = now,
                                                         .scheduledEndTime = now + std::chrono::hours(1),
                                                         .maxParticipants = placesFor(100, plan),
                                                         .instant = true});
  // Nothing exists on the server yet in this case, so there is nothing to take back.
  if (!created) co_return created;
  auto started = co_await meetings->startMeeting(created->meetingUuid);
  // Runs on its own with its result ignored: the caller gets the reason why the start failed at
  // once, whether or not the deletion succeeds.
  if (!started) std::ignore = start(meetings->deleteMeeting(created->meetingUuid));  // nobody has planned it
  co_return started;
}

/// The signed-in user, if they have a room of their own. Else tells them that there is none yet.
std::optional<UserModel> userWithRoom(GtkWidget* context) {
  // Returns a copy, since callers keep the user across a co_await, during which the signed-in
  // state may change. A missing id and an empty one are treated alike, so with a result in hand,
  // callers may read personalMeetingId without checking it.
  const UserModel* user = authNotifierProvider()->state().user();
  if (user && !user->personalMeetingId.value_or("").empty()) return *user;
  showAppToast(context, texts.home_personalRoomUnavailable);
  return std::nullopt;
}

}  // namespace

Task<void> HomeActions::startInstantMeeting(ui::Component& asking) {
  return enter(asking, startNewMeeting(), couldNotStart);
}

Task<void> HomeActions::startPersonalRoom(ui::Component& asking) {
  return enter(asking, meetingRepositoryProvider()->startPersonalMeeting(),
               [](const std::string& reason) { return texts.home_couldNotStartPersonalRoom(reason); });
}

Task<void> HomeActions::startScheduledMeeting(ui::Component& asking, std::string meetingId) {
  return enter(asking, meetingRepositoryProvider()->startMeeting(std::move(meetingId)), couldNotStart);
}

void HomeActions::openRecordings() {
  const auto rooms = meetingRoomsProvider();
  rooms->openTab(MeetingRoomsTab::previous);
  // Replaces both filters as a whole, the one for wide and the one for mobile, so whatever was set
  // in them before is gone and only the recorded meetings are asked for.
  rooms->update([](auto& view) { view.filter = view.mobilePrevious = {.recording = true}; });
  appRouterProvider()->go("/meetings");
}

void HomeActions::showRoomInfo(ui::Component& asking) {
  if (!userWithRoom(asking.root())) return;
  // A narrow window gets a page pushed on top, while a wide one has the room as a tab of the
  // meetings page. The tab is chosen before going there.
  if (!isWideLayout()) return appRouterProvider()->push("/personal-room");
  meetingRoomsProvider()->openTab(MeetingRoomsTab::personalRoom);
  appRouterProvider()->go("/meetings");
}

void HomeActions::copyMeetingId(ui::Component& asking) {
  const auto user = userWithRoom(asking.root());
  if (!user) return;
  // The id as stored, not the formatted one that is displayed.
  copyToClipboard(*user->personalMeetingId);
  showAppToast(asking.root(), texts.meetingIdCopied);
}

Task<void> HomeActions::copyInvitation(ui::Component& asking) {
  const auto user = userWithRoom(asking.root());
  if (!user) co_return;
  const auto room = co_await meetingRepositoryProvider()->getMeetingById(*user->personalMeetingId);
  // If the room can't be fetched, the invitation is still made, from the user alone. That is why
  // the toast reports success either way.
  copyToClipboard(personalRoomInvitation(*user, room ? std::optional(*room) : std::nullopt,
                                         serverConfigProvider()->state().dialInNumbers));
  showAppToast(asking.root(), texts.home_invitationCopied);
}

Task<void> HomeActions::sendInvitation(ui::Component& asking) {
  const auto user = userWithRoom(asking.root());
  if (!user) co_return;
  // Read before the first co_await, because afterwards the press is no longer GTK's current event
  // and its time would be lost.
  const guint32 pressedAt = gtk_get_current_event_time();
  const auto room = co_await meetingRepositoryProvider()->getMeetingById(*user->personalMeetingId);
  co_await shareText(asking, texts.shareInvitationSubject(BrandConfig::current().appName),
                     personalRoomShareText(*user, room ? std::optional(*room) : std::nullopt, {}), pressedAt);
}

Task<void> HomeActions::scanQrCode(ui::Component& asking) {
  const auto code = co_await scanMeetingCode(asking.root());
  if (!code) co_return;
  // A code in which no meeting id is found is passed on whole, so that a bare id works as well as
  // a link. A missing password becomes an empty field.
  appRouterProvider()->push("/guest-join",
                            ValueMap{{"prefillId", DeepLinkUtils::extractMeetingId(*code).value_or(*code)},
                                     {"prefillPassword", DeepLinkUtils::extractMeetingPassword(*code).value_or("")}});
}

Task<void> HomeActions::deleteMeeting(ui::Component& asking, std::string meetingId, std::function<void()> gone) {
  const auto yes = co_await showAppConfirm(asking.root(), {.title = texts.meeting_deleteMeeting,
                                                           .message = texts.meeting_deleteConfirm,
                                                           .confirmLabel = texts.commonDelete,
                                                           .kind = AppModalKind::destructive});
  if (yes != true) co_return;
  const auto deleted = co_await meetingRepositoryProvider()->deleteMeeting(std::move(meetingId));
  // Tells of success and failure alike. `gone` comes last, so `asking` isn't used after it, and it
  // isn't called if the meeting is still there.
  showAppToast(asking.root(), deleted ? texts.meeting_deleted : apiErrorText(deleted.error()));
  if (deleted && gone) gone();
}

}  // namespace app
