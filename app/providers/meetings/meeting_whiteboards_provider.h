// The whiteboards that are kept of a meeting.
#pragma once

#include "data/datasources/whiteboard_remote_datasource.h"

namespace app {

struct MeetingWhiteboards {
  std::vector<WhiteboardSummary> boards;
  bool hasFailed = false;  ///< the latest attempt to read them
  bool operator==(const MeetingWhiteboards&) const = default;
};

/// What is known stays until there is something newer.
class MeetingWhiteboardsNotifier : public StateNotifier<MeetingWhiteboards> {
 public:
  explicit MeetingWhiteboardsNotifier(std::string meetingId) : StateNotifier({}), meetingId_(std::move(meetingId)) {}
  Task<void> refresh();

 private:
  const std::string meetingId_;
  const std::shared_ptr<WhiteboardRemoteDatasource> boards_ = whiteboardRemoteDatasourceProvider();
};
inline Provider<MeetingWhiteboardsNotifier, std::string> meetingWhiteboardsProvider;

}  // namespace app
