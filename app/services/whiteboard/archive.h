// The whiteboards that the service keeps: for people who come later, and for the day after. Everybody who draws stores
// them, so nobody replaces what is there: each adds what they have.
//
//   archive_->store({pass, boardUuid, title, board});   goes on until the service has it
#pragma once

#include "data/datasources/whiteboard_remote_datasource.h"
#include "data/models/whiteboard_board.h"
#include "toolkit/async/catch_up.h"

namespace app {

class WhiteboardArchive : public Lifetime, public std::enable_shared_from_this<WhiteboardArchive> {
 public:
  struct Copy {
    MeetingPass pass;
    std::string boardUuid, title;
    WbBoard board;
    bool isMerged = false;  ///< with the stored one, as it was a moment ago
  };

  explicit WhiteboardArchive(std::shared_ptr<ApiClient> client = apiClientProvider()) : boards_(std::move(client)) {}

  Task<Result<WbBoard>> load(MeetingPass pass, std::string boardUuid);
  /// Ends once this copy, or a later one of the same board, is stored, was refused, or has failed for ten minutes.
  /// Letting go of the archive meanwhile does no harm.
  Task<void> store(Copy copy);

 private:
  Task<void> storeAll();
  Task<Result<>> add(Copy copy);

  WhiteboardRemoteDatasource boards_;
  std::map<std::string, Copy> waiting_;  // by board
  CatchUp storing_;
};

}  // namespace app
