// The past sessions of a meeting, each with what was recorded and said.
#pragma once

#include <set>

#include "providers/meetings/past_sessions_provider.h"
#include "toolkit/widgets/long_list.h"
#include "ui/widgets/common/common.h"

namespace app {

class PastSessionsCard : public ui::Component {
 public:
  PastSessionsCard(const std::string& meetingId, bool isHost);

 private:
  void refresh();
  void showSessions(const std::vector<PastSession>& sessions);
  ui::El sessionRow(const PastSession& session);
  ui::El details(const PastSession& session);
  ui::El chatRow(const PastSession& session);
  Task<void> exportChat(std::optional<std::int64_t> sessionId);

  const std::string meetingId_;
  const bool isHost_;
  const std::shared_ptr<PastSessionsNotifier> past_;
  bool showsAll_ = false;
  bool openedOnly_ = false;  // the tile of a single session was opened by itself
  std::set<std::int64_t> opened_;
  const ui::El title_, viewAll_, table_, reason_, failure_;
  ui::LongList* const rows_ = new ui::LongList;
};

}  // namespace app
