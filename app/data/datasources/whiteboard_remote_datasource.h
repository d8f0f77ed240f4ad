// The boards of a meeting, as the service keeps them. While people draw, the realtime channel
// carries what they do.
#pragma once

#include "core/network/api_client.h"
#include "data/models/in_meeting_models.h"

namespace app {

/// A board that was kept.
struct WhiteboardSummary {
  RECORD(WhiteboardSummary);
  FIELD(std::int64_t, id, 0);
  FIELD(std::optional<std::string>, boardUuid);
  FIELD(std::optional<std::string>, title);
  FIELD(std::int64_t, opCount, 0);                ///< how many marks are on it
  FIELD(std::optional<std::int64_t>, sessionId);  ///< none: of the meeting itself
  FIELD(bool, hasImage, false);
  LENIENT_FIELD(std::optional<Time>, createdAt);
  LENIENT_FIELD(std::optional<Time>, updatedAt);
};

/// A board as it is kept.
struct WhiteboardSnapshot {
  std::string board;  ///< {v, epoch, ops} as JSON
  int opCount = 0;
  std::string title, png;  ///< both may be empty
};

class WhiteboardRemoteDatasource : public Lifetime {
 public:
  explicit WhiteboardRemoteDatasource(std::shared_ptr<ApiClient> client = apiClientProvider())
      : client_(std::move(client)) {}

  Task<Result<std::vector<WhiteboardSummary>>> listBoards(std::string meetingId);
  /// {v, epoch, ops}; empty if nothing was drawn yet, or what is stored is no board.
  Task<Result<Value>> fetchLiveBoard(MeetingPass pass, std::string boardUuid);
  Task<Result<>> uploadSnapshot(MeetingPass pass, std::string boardUuid, WhiteboardSnapshot snapshot);
  /// `format`: "png" or "json".
  Task<Result<std::string>> downloadBoard(std::string meetingId, std::int64_t boardId, std::string format);

 private:
  const std::shared_ptr<ApiClient> client_;
};

inline Provider<WhiteboardRemoteDatasource> whiteboardRemoteDatasourceProvider{Keep::always};

}  // namespace app
