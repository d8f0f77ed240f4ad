/*
 * Takes an id, link or scanned code to the lobby of a meeting. Each attempt goes through submit():
 * findMeeting() checks the form and asks the service, then the meeting is started, joined or
 * waited for, depending on its status and on who the user is. The meeting found last decides what
 * refresh() shows, so it is set before the error text, whose change redraws the form. While the
 * user has to wait, a timer looks again and submits by itself as long as nothing in the form has
 * changed.
 */
#include "ui/pages/meetings/join_meeting_page.h"

#include "core/utils/deep_link_utils.h"
#include "core/utils/digits.h"
#include "core/utils/text.h"
#include "data/repositories/livekit_repository.h"
#include "data/repositories/meeting_repository.h"
#include "providers/app_router.h"
#include "providers/auth/pending_join_provider.h"
#include "providers/devices/pre_meeting_provider.h"
#include "services/api_error_text.h"
#include "toolkit/name.h"
#include "ui/widgets/common/left_to_right.h"
#include "ui/widgets/common/plan_limit_dialog.h"
#include "ui/widgets/meetings/meeting_questions.h"
#include "ui/widgets/meetings/qr_scanner.h"
#include "ui/widgets/meetings/recent_meetings_menu.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

// An empty result means that the value will do. Only a missing id is caught here; whether it
// exists is for findMeeting() to ask.
static std::string wrongId(const std::string& value) {
  return trimmed(value).empty() ? texts.meeting_meetingIdRequired : "";
}

// A passcode in the query comes first; only if it can't be decoded is one looked for in the token
// itself. Without either it stays empty, and the user is asked for it later if the meeting needs
// one.
JoinRequest JoinRequest::from(const RouteMatch& link) {
  const std::string token = link.parameter("token");
  const auto passcode = DeepLinkUtils::decodePasscode(link.query("pwd"));
  return {.meeting = token,
          .passcode = passcode ? *passcode : DeepLinkUtils::extractMeetingPassword(token).value_or(""),
          .fromLink = true,
          .rejoins = link.query("rejoin") == "1"};
}

// A missing key counts as empty. The request isn't marked as coming from a link, so the passcode
// field is there from the start.
JoinRequest JoinRequest::from(const PageExtra& extra) {
  const auto text = [&](const char* key) {
    const auto* found = extra.get<std::string>(key);
    return found ? *found : "";
  };
  return {.meeting = text("prefillId"), .passcode = text("prefillPassword")};
}

JoinMeetingPage::JoinMeetingPage(JoinRequest request) : request_(std::move(request)) {
  const auto wrongName = [this](const std::string& value) -> std::string {
    // Counts characters and not bytes: a single "é" takes two bytes in UTF-8, but is still too
    // short for a name.
    const auto length = g_utf8_strlen(trimmed(plainName(value)).c_str(), -1);
    if (!isGuest() || length > 1) return "";
    return length ? texts.meeting_nameMinChars : texts.meeting_nameRequired;
  };
  // Passes while no meeting is known. As findMeeting() forgets the old meeting before it
  // validates, an empty passcode never stops the search, only the joining after it.
  const auto wrongPasscode = [this](const std::string& value) {
    return meeting_ && meeting_->isPasswordProtected && trimmed(value).empty() ? texts.meeting_passwordRequired : "";
  };
  const El id = form_.field(
      {.id = "meeting", .label = texts.meeting_meetingIdLabel, .hint = texts.meeting_meetingIdHint}, wrongId);
  name_ =
      form_.field({.id = "name", .label = texts.meeting_yourNameLabel, .hint = texts.meeting_yourNameHint}, wrongName);
  passcode_ = form_.passwordField(
      {.id = "passcode", .label = texts.meeting_passwordFieldLabel, .hint = texts.meeting_passwordFieldHint},
      wrongPasscode);
  const El scan = form_.control(
      iconButton("qr_code_2", texts.meeting_scanQrTooltip, "", [this] { return scanCode(); }, 20).id("scan"));
  form_["meeting"].addSuffix(scan);
  readLeftToRight(form_["meeting"].entry());
  make<RecentMeetingsMenu>(form_["meeting"], [this](const RecentMeeting& recent) {
    form_["meeting"].setValue(recent.displayId());
    // A name that the guest has already typed is kept.
    if (trimmed(form_["name"].value()).empty()) form_["name"].setValue(trimmed(recent.guestDisplayName.value_or("")));
  });

  const auto link = [this](Action open) { return form_.control(authLinkButton(texts.authSignIn, std::move(open))); };
  hostSignIn_ = row(
      6, {paragraph(texts.meeting_hostSignInToStart, "secondary"), link([this] { signInToStart(); }).id("host-login")});
  signIn_ = row(6, {text(trimmed(texts.meeting_haveAccount), "secondary"),
                    link([] { appRouterProvider()->push("/login"); }).id("login")});
  const El cancel =
      form_.control(authOutlineButton(texts.commonCancel, [] { appRouterProvider()->popOrGo("/landing"); }));
  button_ = form_.submitButton(authFlatPrimaryButton, texts.commonJoin);

  banner_ = row(8, {icon("error", 20).id("error-icon"), error_.css("auth-error", false).expand()})
                .css("auth-error")
                .visible(false);

  const El form = column(
      0, {id, name_, passcode_, banner_, hostSignIn_.align(kCenter), authTermsLine(texts.meeting_joinTermsPrefix),
          authButtons(cancel.id("cancel"), button_), signIn_.align(kCenter)});
  followLayout(form, [form](bool wide) { gtk_box_set_spacing(form.as<GtkBox>(), wide ? 18 : 10); });
  setRoot(authPageShell(
      {.child = form.css("join-form"), .title = texts.meeting_joinHeading, .maxWidth = 462, .maxWidthOfCard = 420}));
  form_["name"].setValue(storage_->getString(kGuestName).value_or(""));
  form_["passcode"].setValue(request_.passcode);
  // A link is cut down to its id; what can't be read as one is shown as it came, for the user to
  // correct.
  form_["meeting"].setValue(DeepLinkUtils::extractMeetingId(request_.meeting).value_or(request_.meeting));
  // The order matters, as lacksName() moves the focus to the name field itself when it returns
  // true. While the sign-in state is loading it isn't asked, since a user with an account would
  // look like a guest.
  if (request_.meeting.empty())
    form_["meeting"].focus();
  else if (auth_->state().isLoading() || !lacksName())
    button_.focus();  // else the first letters typed would replace the meeting
  watch(root(), auth_, [this](const AuthState& auth) {
    // begunAsGuest_ is empty at first, so the first state that isn't loading always begins. After
    // that only a change between guest and user begins again, for instance when somebody signs in
    // on the page above.
    refresh();
    // This is known only a moment after the client has started, and guests may still sign in.
    if (!auth.isLoading() && std::exchange(begunAsGuest_, isGuest()) != isGuest()) spawn(begin());
  });
}

bool JoinMeetingPage::isHostOf(const MeetingModel& meeting) const {
  const UserModel* user = auth_->state().user();
  return user && meeting.isHost(user->id);
}

/// A guest who has no name yet is asked for it, which is no mistake of theirs.
bool JoinMeetingPage::lacksName() {
  // This is more than a question: if the name is missing, the focus moves to its field.
  const bool lacks = isGuest() && trimmed(form_["name"].value()).empty();
  if (lacks) form_["name"].focus();
  return lacks;
}

/// Somebody who comes by a link needs no click, if nothing is missing.
Task<void> JoinMeetingPage::begin() {
  if (request_.meeting.empty()) co_return;
  // The answer is remembered across the painting. Somebody who was asked for a name and typed a
  // letter meanwhile would otherwise be sent on with an unfinished one.
  const bool asksForName = lacksName();  // the first letters may come before the page is seen
  co_await painted(root());
  if (lacksName() || asksForName) co_return;
  // After leaving a meeting, it is only looked up, so that the button and fields fit it; a click
  // has to do the rest.
  if (!request_.rejoins) co_return co_await submit();
  co_await findMeeting();
  setBusy(false);
}

Task<void> JoinMeetingPage::scanCode() {
  const auto code = co_await scanMeetingCode(root());
  if (!code) co_return;
  // The code goes in as scanned, and findMeeting() takes the id and passcode out of it.
  form_["meeting"].setValue(*code);
  if (!lacksName()) co_await submit();
}

Task<void> JoinMeetingPage::submit() {
  // Stopped first, or a waiting timer could start a second search next to this one.
  again_.stop();
  if (co_await findMeeting()) {
    const bool isRunning = meeting_->meetingStatus == MeetingStatus::started;
    // The host comes first, so a meeting that hasn't begun is started even if others might join
    // before the host. An ended one gets here only for its host, and is started too.
    if (isHost() && !isRunning) {
      co_await startMeeting();
    } else if (isRunning || meeting_->joinBeforeHost) {
      co_await joinMeeting();
    } else {
      joinLater();
    }
  }
  // findMeeting() leaves the form locked in most cases, so it is unlocked here whatever the
  // outcome.
  setBusy(false);
}

// The order is id, name, passcode; lookAgain() relies on the id being first.
std::array<std::string, 3> JoinMeetingPage::filledIn() {
  return {form_["meeting"].value(), form_["name"].value(), form_["passcode"].value()};
}

/// Somebody who has to wait, for the host or for the network, needn't ask again and again.
void JoinMeetingPage::joinLater() {
  again_.start(std::chrono::seconds(5), [this] { spawn(lookAgain()); });
}

Task<void> JoinMeetingPage::lookAgain() {
  // Copied, since another search may replace sent_ while this one waits for its answer.
  const std::string id = sent_[0];
  const auto found = co_await meetingRepositoryProvider()->validateJoinToken(id);
  // The answer is dropped if a new wait or an attempt has begun meanwhile, or if the id in the
  // field is a different one.
  if (again_.running() || form_.isLocked() || form_["meeting"].value() != id) co_return;
  const bool isSeen = gtk_widget_get_mapped(root());  // and not the sign-in page above it
  // A meeting once found is waited for even when a lookup fails. If none was found yet, only
  // status 0 keeps the wait going, as any other failure is an answer.
  const bool waitsForHost = meeting_ && (!found || found->meetingStatus == MeetingStatus::scheduled);
  const bool waits = waitsForHost || (!found && found.error().status == 0);
  if (waits || !isSeen) co_return joinLater();
  // Submits only what the user has already sent once.
  if (filledIn() == sent_) co_return co_await submit();
  if (found) meeting_ = *found;  // the user may still be typing, and presses "Join" when all is there
  showError("");
}

/// Whether there is such a meeting, and one can wait for it to begin.
Task<bool> JoinMeetingPage::findMeeting() {
  // Forgotten before validation, so that neither the passcode check nor the buttons go by the
  // previous meeting.
  meeting_.reset();
  showError("");
  if (!form_.validate()) co_return false;
  setBusy(true);
  const std::string typed = plainDigits(form_["meeting"].value());
  const auto passcode = DeepLinkUtils::extractMeetingPassword(typed);
  // The field now holds the bare id, and a passcode inside the link replaces the one typed. Only
  // then is the form remembered in sent_; taken earlier, it would differ from the fields and
  // lookAgain() would never submit.
  form_["meeting"].setValue(DeepLinkUtils::extractMeetingId(typed).value_or(trimmed(typed)));
  if (passcode) form_["passcode"].setValue(*passcode);
  sent_ = filledIn();

  const auto found = co_await meetingRepositoryProvider()->validateJoinToken(form_["meeting"].value());
  if (!found) {
    const int status = found.error().status;
    const bool isUnknown = status == 400 || status == 404;  // anything else says nothing about the id
    showError(isUnknown ? texts.meeting_notFoundCheckId : apiErrorText(found.error()));
    setBusy(false);
    if (isUnknown) form_["meeting"].focus();
    // Somebody who is rejoining isn't put on the timer, as it would enter the meeting without a
    // click.
    if (status == 0 && !request_.rejoins) joinLater();
    co_return false;
  }
  if (found->meetingStatus == MeetingStatus::cancelled) {
    showError(texts.meeting_hasBeenCancelled);
    co_return false;
  }
  // The host gets past this, because submit() can start the meeting again.
  if (found->meetingStatus == MeetingStatus::ended && !isHostOf(*found)) {
    showError(texts.meeting_ended);
    co_return false;
  }
  // Set before the next lines, as isHost() and the refresh inside showError() both read it.
  meeting_ = *found;
  const bool opens = found->meetingStatus == MeetingStatus::started || found->joinBeforeHost || isHost();
  showError(opens ? "" : texts.meeting_notStartedYet);
  co_return true;
}

Task<void> JoinMeetingPage::startMeeting() {
  if (!co_await confirmEarlyStartIfNeeded(*this, *meeting_)) co_return;
  const auto started = co_await meetingRepositoryProvider()->startMeeting(meeting_->meetingUuid);
  started ? openLobby() : showStartFailure(root(), started.error());
}

Task<void> JoinMeetingPage::joinMeeting() {
  std::string passcode = trimmed(form_["passcode"].value());
  if (meeting_->isPasswordProtected && passcode.empty()) {
    setBusy(false);
    // Somebody who typed the id has had the field in view, so the error shows at once. With a link
    // the first pass only moves the focus, and a second empty try shows the error.
    if (std::exchange(asksForPasscode_, true))
      form_.validate();
    else
      form_["passcode"].focus();  // somebody who came by a link sees it only now, and has made no mistake
    co_return;
  }
  if (meeting_->isPasswordProtected) {
    auto check = co_await liveKitRepositoryProvider()->verifyPasscode(meeting_->meetingUuid, passcode);
    // First as it was typed: the host may have written it so.
    if (check == PasscodeCheck::incorrect && plainDigits(passcode) != passcode) {
      // The second form is written to the field too, because openLobby() reads the passcode from
      // there and must hand on the one that was accepted.
      form_["passcode"].setValue(passcode = plainDigits(passcode));
      check = co_await liveKitRepositoryProvider()->verifyPasscode(meeting_->meetingUuid, passcode);
    }
    if (check != PasscodeCheck::ok) {
      const bool lockedOut = check == PasscodeCheck::lockedOut;
      showError(lockedOut ? texts.meeting_passwordLockedOut : texts.meeting_passwordIncorrect);
      setBusy(false);
      form_["passcode"].focus();
      co_return;
    }
  }
  // The constructor fills this name in the next time.
  if (isGuest()) storage_->setString(kGuestName, trimmed(form_["name"].value()));
  openLobby();
}

// The passcode is handed on only if the meeting has one, and the name only for a guest; otherwise
// they are empty, whatever the hidden fields still contain.
void JoinMeetingPage::openLobby() {
  const bool isProtected = meeting_->isPasswordProtected;
  openPreMeeting(meeting_->meetingUuid, false,
                 ValueMap{{"passcode", isProtected ? trimmed(form_["passcode"].value()) : ""},
                          {"name", isGuest() ? trimmed(form_["name"].value()) : ""}});
}

void JoinMeetingPage::signInToStart() {
  // Needs a found meeting. That holds because refresh() shows this link only while there is one,
  // and findMeeting() refreshes as soon as it forgets it.
  joinAfterSignIn(meeting_->meetingUuid, trimmed(form_["passcode"].value()));
  appRouterProvider()->push("/login");
}

void JoinMeetingPage::setBusy(bool busy) { form_.lock(busy, busy); }

// An empty message hides the banner. Every call also refreshes the form, so a change to meeting_
// has to come before it.
void JoinMeetingPage::showError(const std::string& message) {
  showAuthError(error_, message);
  banner_.visible(!message.empty());
  refresh();
}

void JoinMeetingPage::refresh() {
  const bool isRunning = meeting_ && meeting_->meetingStatus == MeetingStatus::started;
  // While the sign-in state is loading nobody counts as a guest, or the name field would flash up
  // for users with an account.
  const bool guest = isGuest() && !auth_->state().isLoading();
  name_.visible(guest);
  // A passcode that is already filled in stays visible even if no meeting is known yet.
  passcode_.visible(asksForPasscode_ || (meeting_ && meeting_->isPasswordProtected) ||
                    !trimmed(form_["passcode"].value()).empty());
  hostSignIn_.visible(guest && meeting_ && !isRunning);
  signIn_.visible(guest);
  button_.text(isHost() && !isRunning ? texts.meeting_startMeeting : texts.commonJoin);
}

}  // namespace app
