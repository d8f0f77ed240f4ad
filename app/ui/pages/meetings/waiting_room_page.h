// Where one waits until the meeting begins, or until its host lets one in.
#pragma once

#include "core/router/navigation.h"
#include "data/repositories/meeting_repository.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Opens the meeting by itself. `typed` is what the user has entered on the way to it.
class WaitingRoomPage : public ui::Component {
 public:
  WaitingRoomPage(std::string meetingId, PageExtra typed, std::chrono::milliseconds interval = std::chrono::seconds(5));
  ~WaitingRoomPage() override;

 private:
  Task<void> wait(std::chrono::milliseconds interval);
  /// Whether there is still something to wait for.
  bool follow(const std::string& readiness);
  void show(const char* icon, const char* title, const char* subtitle, bool waits = true);

  const std::string id_;
  const PageExtra typed_;
  const std::shared_ptr<MeetingRepository> meetings_ = meetingRepositoryProvider();
  const std::optional<std::string> guestId_;
  bool waits_ = true;
  ui::El spinner_, icon_, title_, subtitle_, leave_;
};

}  // namespace app
