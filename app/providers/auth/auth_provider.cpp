/*
 * Moves the sign-in state along as sessions are restored, opened, changed and ended. A sign-in
 * request passes through signIn, which first waits for the restored session, and its result
 * normally goes to showSignedIn, which picks the next state. Profile answers pass through
 * updateUser, which changes the state only while somebody is signed in. A stored sign-out mark
 * links logout with the next start, where restoreSession looks for it before it reads the cached
 * user.
 */
#include "providers/auth/auth_provider.h"

#include "core/utils/date_time_utils.h"
#include "core/utils/text.h"
#include "data/repositories/auth_repository.h"
#include "l10n/texts.h"
#include "services/api_error_text.h"
#include "services/auth/desktop_google_auth.h"
#include "toolkit/async/keep_running.h"

namespace app {

namespace {

constexpr const char* kLastRefresh = "last_token_refresh_date";
constexpr const char* kSignedOut = "signed_out";

}  // namespace

AuthNotifier::AuthNotifier() : repository_(authRepositoryProvider()) {
  expiry_ = sessionExpiredProvider()->listen([this](bool expired) {
    if (!expired) return;
    set({AuthState::Unauthenticated{}});
    // Lowered again, so that the next expiry is a change once more. A call with false ends at the
    // check above.
    sessionExpiredProvider()->set(false);
  });
}

/// The secret store may be out of order just now. What it keeps then must not sign anybody in at the next start.
Task<void> AuthNotifier::forgetSession() {
  // Written before the wait and removed only once logout reports success. If the program ends in
  // between, the mark is still there and restoreSession repeats the clearing.
  storage_->setString(kSignedOut, "true");
  if (co_await repository_->logout()) storage_->remove(kSignedOut);
}

Task<std::optional<UserModel>> AuthNotifier::currentUser() {
  // Without a call of restore there is nothing to wait for, and the present state is the answer.
  if (restored_) co_await *restored_;
  const UserModel* user = state().user();
  co_return user ? std::optional(*user) : std::nullopt;
}

Task<void> AuthNotifier::restoreSession() {
  set({AuthState::Loading{}});
  if (storage_->getString(kSignedOut)) co_await forgetSession();
  const auto user = co_await repository_->getCachedUser();
  if (!user) {
    set({AuthState::Unauthenticated{}});
    co_return;
  }
  set({AuthState::Authenticated{*user}});
  // Neither task is awaited: the cached user is already shown, and sign-ins that wait for
  // restored_ don't wait for these requests as well.
  std::ignore = start(refreshTokenDaily());
  std::ignore = start(refreshUserProfile());
}

/// Keeps the session alive for people who use the client every day.
Task<void> AuthNotifier::refreshTokenDaily() {
  const std::string today = DateTimeUtils::today();
  if (storage_->getString(kLastRefresh) == today) co_return;
  // The date is stored only after a success, so a failed refresh is tried again at the next
  // restore, even on the same day.
  if (co_await session_->refresh()) storage_->setString(kLastRefresh, today);
}

Task<Result<UserModel>> AuthNotifier::signIn(Task<Result<UserModel>> request) {
  // Loading carries no user, so it is set only if nobody is signed in. Otherwise the present user
  // stays in the state while the request runs.
  if (!co_await currentUser()) set({AuthState::Loading{}});
  co_return co_await request;
}

void AuthNotifier::showSignedIn(const Result<UserModel>& user) {
  // A failure keeps the former user only if the session still has one, too. Otherwise it falls
  // through to the error state.
  if (!user && state().user() && session_->hasUser()) return;  // the former user is still signed in
  // If the mark stayed, the next start would forget the session that has just been opened.
  if (user) storage_->remove(kSignedOut);
  if (state().user()) set({AuthState::Unauthenticated{}});  // ends everything that belonged to the former user
  set(user ? AuthState{AuthState::Authenticated{*user}} : AuthState{AuthState::Error{apiErrorText(user.error())}});
}

// For a successful sign-in, `keep` has three cases: missing leaves the saved login alone, true
// stores name and password, false overwrites both with empty texts.
Task<std::string> AuthNotifier::login(std::string username, std::string password, std::optional<bool> keep) {
  const auto user = co_await signIn(repository_->login(username, password));
  // An unverified address is no error state: the caller gets the name back, which tells it to ask
  // for the code.
  if (!user && user.error().isEmailNotVerified()) {
    set({AuthState::Unauthenticated{}});
    co_return username;
  }
  // Before the state changes, which takes the sign-in page away.
  if (user && keep) co_await remember(*keep ? username : "", *keep ? password : "");
  showSignedIn(user);
  co_return "";
}

/// Whether the sign-in page fills in this user's name and password. It may be somebody else's.
bool AuthNotifier::remembers(const UserModel* user) const {
  // An empty saved name, as remember("", "") leaves it, matches nobody. Case is ignored: a saved
  // "Ann" fits the username "ann".
  const std::string name = lowerCase(storage_->getSavedLoginUsername().value_or(""));
  return user && !name.empty() && (name == lowerCase(user->username) || name == lowerCase(user->email));
}

Task<void> AuthNotifier::remember(std::string username, std::string password) {
  storage_->saveLoginUsername(username);
  // A password that can't be stored is only logged, so that it doesn't break off the sign-in or
  // password change that is waiting here.
  try {
    co_await storage_->saveLoginPassword(password);
  } catch (const std::exception& failure) {
    g_warning("The password is not remembered: %s", failure.what());
  }
}

Task<Result<>> AuthNotifier::loginWithSsoTicket(std::string ticket) {
  const auto user = co_await signIn(repository_->loginWithSsoTicket(ticket));
  showSignedIn(user);
  co_return done(user);
}

Task<bool> AuthNotifier::loginWithGoogle() {
  const auto browser = desktopGoogleAuthProvider();
  const auto code = co_await browser->authorize();
  // There are three outcomes: an error, a success without a code, which leaves the state as it is,
  // and a code to exchange for a user.
  if (!code) {
    set({AuthState::Error{apiErrorText(code.error())}});
  } else if (*code) {
    const auto& [given, verifier, redirectUri] = **code;
    auto user = co_await signIn(repository_->loginWithGoogleDesktopCode(given, verifier, redirectUri));
    if (!user) user.error().message = apiErrorText(user.error(), texts.authGoogleSignInFailed);
    showSignedIn(user);
  }
  co_return state().user() != nullptr;
}

Task<void> AuthNotifier::logout() {
  set({AuthState::Unauthenticated{}});
  // Comes after the state change, so that the user is signed out here without waiting for the
  // repository.
  co_await forgetSession();
}

auto AuthNotifier::registerUser(RegisterRequest request) -> Task<std::optional<Registration>> {
  set({AuthState::Loading{}});
  const auto reply = co_await repository_->registerUser(std::move(request));
  if (!reply) {
    set({AuthState::Error{apiErrorText(reply.error())}});
    co_return std::nullopt;
  }
  set({AuthState::Unauthenticated{}});
  co_return Registration{.message = reply->message.value_or(texts.authRegistered),
                         .addressToVerify = reply->verificationEmailSent.value_or("")};
}

void AuthNotifier::clearError() {
  if (!state().error().empty()) set({AuthState::Unauthenticated{}});
}

Task<Result<>> AuthNotifier::changePassword(ChangePasswordRequest request) {
  // Holds this notifier across the waits below, since its members are used after each of them.
  const auto self = shared_from_this();
  const KeepRunning untilChanged;
  ownSessionEndsProvider()->set(true);  // the server ends this device's old session too
  const auto changed = co_await repository_->changePassword(request);
  ownSessionEndsProvider()->set(false);
  // The saved login may belong to another user, whose password must not be overwritten with this
  // one.
  if (changed && remembers(state().user())) {
    co_await remember(*storage_->getSavedLoginUsername(), request.newPassword);
  }
  // The state is read afresh, as it may have changed during the waits. Setting the flag here also
  // ends mustSetPassword in guardStateOf without another request. A requested name " ann " becomes
  // "ann"; a blank one keeps the old name.
  if (const UserModel* user = state().user(); changed && user && !user->passwordLoginEnabled) {
    UserModel updated = *user;
    updated.passwordLoginEnabled = true;
    if (const auto name = trimmed(request.username.value_or("")); !name.empty()) updated.username = name;
    set({AuthState::Authenticated{std::move(updated)}});
  }
  co_return changed;
}

/// A late answer must not sign anybody in again.
Result<> AuthNotifier::updateUser(const Result<UserModel>& user) {
  if (user && state().user()) set({AuthState::Authenticated{*user}});
  return done(user);
}

Task<Result<>> AuthNotifier::uploadAvatar(std::string picture, std::string contentType, std::string fileName) {
  co_return updateUser(
      co_await repository_->uploadAvatar(std::move(picture), std::move(contentType), std::move(fileName)));
}

Task<Result<>> AuthNotifier::updateUserProfile(std::string firstName, std::string lastName) {
  co_return updateUser(co_await repository_->updateUserProfile(std::move(firstName), std::move(lastName)));
}

Task<Result<>> AuthNotifier::refreshUserProfile() { co_return updateUser(co_await repository_->getUserProfile()); }

Task<Result<>> AuthNotifier::deleteAccount() {
  // Determined before the request, because the state may no longer hold this user when the answer
  // arrives.
  const bool remembered = remembers(state().user());
  ownSessionEndsProvider()->set(true);  // nobody has to be told why
  const auto deleted = co_await repository_->deleteAccount();
  if (deleted && remembered) co_await remember("", "");  // before the sign-in page fills it in
  if (deleted) co_await logout();
  // Lowered only after logout has finished, and after a failed deletion as well. While it is set,
  // ProfileSync doesn't ask for the profile.
  ownSessionEndsProvider()->set(false);
  co_return done(deleted);
}

}  // namespace app
