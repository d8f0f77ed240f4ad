// One meeting: when, where and with whom, what took place, and what one can do about it.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/plan_limits_provider.h"
#include "providers/server_config_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingDetailsPage : public ui::Component {
 public:
  static void showAsDialog(GtkWidget* context, const std::string& meetingId);
  enum class Mode { modal, page, pane };  // pane: in the place of a list, with more room
  /// `close` removes the page.
  MeetingDetailsPage(const std::string& meetingId, Mode mode, std::function<void()> close);

  /// What the page shows of the meeting now.
  struct Shown {
    MeetingModel meeting;
    bool isHost = false, isOver = false;
    std::vector<std::string> dialInNumbers;
    std::int64_t invited = 0;
    bool isWide = true, hasWaitingRooms = true;
    bool operator==(const Shown&) const = default;
  };

  // What its buttons do.
  void join();
  Task<void> start();
  Task<void> stop();
  void edit();
  Task<void> remove();
  Task<void> share();
  void copyInvitation();
  void showQr();
  Task<void> renewPin();
  void copy(const std::string& text, const char* message);

 private:
  ui::El heading();
  ui::El failure();
  ui::El content();
  void refresh();
  Task<void> reload(bool isAsked = false);  ///< `isAsked`: the user asked for it, and is told if it fails
  void enter(bool starting);
  const MeetingModel& meeting() const { return *details_->state().meeting; }

  const std::string meetingId_;
  const Mode mode_;
  const std::function<void()> close_;
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  bool hasSessions_ = false;
  const PlanGatePtr waitingRooms_ = waitingRoomUiEnabledProvider();
  const std::shared_ptr<ServerConfigNotifier> server_ = serverConfigProvider();
  const ui::El edit_, top_, sessions_, boards_, bottom_, loading_, reason_, failure_, content_;
};

}  // namespace app
