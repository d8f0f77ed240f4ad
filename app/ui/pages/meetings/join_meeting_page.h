// Joins a meeting by its id or link, with or without an account.
#pragma once

#include <array>

#include "core/router/navigation.h"
#include "data/models/meeting_model.h"
#include "providers/auth/auth_provider.h"
#include "services/storage_service.h"
#include "ui/widgets/auth/auth_form_kit.h"

namespace app {

/// What is known of the meeting before anything is typed.
struct JoinRequest {
  std::string meeting;  ///< an id or a link; empty: the user will fill it in
  std::string passcode;
  bool fromLink = false;
  bool rejoins = false;  ///< the user has left this meeting: only a click enters it again

  static JoinRequest from(const RouteMatch& link);
  static JoinRequest from(const PageExtra& extra);  ///< {"prefillId": ..., "prefillPassword": ...}
};

class JoinMeetingPage : public ui::Component {
 public:
  explicit JoinMeetingPage(JoinRequest request);

 private:
  bool isGuest() const { return !auth_->state().user(); }
  bool isHostOf(const MeetingModel& meeting) const;
  bool isHost() const { return meeting_ && isHostOf(*meeting_); }
  bool lacksName();

  Task<void> begin();
  Task<void> scanCode();
  Task<void> submit();
  Task<bool> findMeeting();
  Task<void> startMeeting();
  Task<void> joinMeeting();
  std::array<std::string, 3> filledIn();
  void joinLater();
  Task<void> lookAgain();
  void openLobby();
  void signInToStart();

  void setBusy(bool busy);
  void showError(const std::string& message);
  void refresh();

  const JoinRequest request_;
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  const std::shared_ptr<StorageService> storage_ = storageServiceProvider();
  std::optional<MeetingModel> meeting_;  // once it has been found
  std::optional<bool> begunAsGuest_;
  bool asksForPasscode_ = !request_.fromLink;
  Timer again_;
  std::array<std::string, 3> sent_;  // what was filled in when the meeting was last looked for

  AuthForm form_{[this] { return submit(); }, AuthForm::Enter::sends};
  const ui::El error_ = authErrorBanner();
  ui::El name_, passcode_, banner_, button_, hostSignIn_, signIn_;
};

}  // namespace app
