// The whiteboards that are kept of a meeting, to look at and to save.
#pragma once

#include "providers/meetings/meeting_whiteboards_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

/// One row for each board.
class WhiteboardList : public ui::Component {
 public:
  explicit WhiteboardList(std::string meetingId);
  void show(const std::vector<WhiteboardSummary>& boards);

 private:
  ui::El boardRow(const WhiteboardSummary& board);
  Task<void> view(WhiteboardSummary board, ui::El buttons);
  Task<void> save(WhiteboardSummary board, bool asImage, ui::El buttons);
  Task<void> keep(std::string fileName, std::string bytes);
  Task<std::string> download(std::int64_t id, const char* format, ui::El buttons);

  const std::string meetingId_;
};

/// A card with the boards that belong to no session; nothing if there are none.
class WhiteboardsSection : public ui::Component {
 public:
  explicit WhiteboardsSection(std::string meetingId);

 private:
  const std::shared_ptr<MeetingWhiteboardsNotifier> boards_;
};

/// The boards of one session, as a part of its details.
class SessionWhiteboards : public ui::Component {
 public:
  SessionWhiteboards(std::string meetingId, std::int64_t sessionId);

 private:
  const std::shared_ptr<MeetingWhiteboardsNotifier> boards_;
};

/// "Plan: B" becomes "Plan_ B.png".
std::string whiteboardFileName(const WhiteboardSummary& board, bool asImage);

}  // namespace app
