/*
 * Lists, loads and stores the whiteboards of a meeting. Lists are read as records, but a live
 * board is downloaded as raw text, so that boardIn can tell a spoilt board from a reply that never
 * came from the service. Live boards and snapshots go by the pass's chat token; listing and
 * downloading need just the meeting id.
 */
#include "data/datasources/whiteboard_remote_datasource.h"

#include "core/utils/json.h"
#include "data/datasources/replies.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(WhiteboardSummary)

Task<Result<std::vector<WhiteboardSummary>>> WhiteboardRemoteDatasource::listBoards(std::string meetingId) {
  const auto reply = co_await client_->get({"/meetings/{}/whiteboards", meetingId});
  co_return recordsIn<WhiteboardSummary>(reply, "whiteboards");
}

/// Any guest can store something that isn't a board. That counts as an empty board: as a failure, it would keep
/// everybody from ever storing again. But a network's own page, or half of a reply, doesn't come from the service, and
/// gives none.
static std::optional<Value> boardIn(const std::string& reply) {
  std::optional<Value> board = parseJson(reply);
  // Text that is neither empty nor JSON is the only case that gives none. An empty reply goes on
  // and ends as an empty board.
  if (!board && !reply.empty() && !isJson(reply)) return std::nullopt;
  // The board may be packed as a string that itself holds JSON: "{\"v\":1}" in quotes is parsed a
  // second time to give the object. If the inner text can't be parsed, the result is an empty
  // board.
  if (const auto* packed = board ? board->as<std::string>() : nullptr) board = parseJson(*packed);
  return board && board->as<ValueMap>() ? std::move(*board) : ValueMap();
}

Task<Result<Value>> WhiteboardRemoteDatasource::fetchLiveBoard(MeetingPass pass, std::string boardUuid) {
  auto reply = co_await client_->download({"/meetings/{}/whiteboards/{}/live", pass.meetingId, boardUuid},
                                          {.chatToken = pass.chatToken});
  // Has to come before the general failure: a board too large to load counts as empty, like one
  // that can't be read.
  if (!reply && reply.error().code == "too_large") co_return ValueMap();
  if (!reply) co_return std::unexpected(std::move(reply.error()));
  // Parsed in the background, as a board can be long; the text moves along with the task.
  auto board = co_await inBackground([text = std::move(*reply)] { return boardIn(text); });
  if (!board) co_return std::unexpected(unreadable());
  co_return std::move(*board);
}

Task<Result<>> WhiteboardRemoteDatasource::uploadSnapshot(MeetingPass pass, std::string boardUuid,
                                                          WhiteboardSnapshot snapshot) {
  ApiClient::Options options{.query = {{"opCount", std::to_string(snapshot.opCount)}}, .chatToken = pass.chatToken};
  if (!snapshot.title.empty()) options.query.emplace_back("title", snapshot.title);
  const auto data = [](std::string bytes) { return std::make_shared<const std::string>(std::move(bytes)); };
  std::vector<HttpPart> parts{{"board", "board.json", "application/json", data(std::move(snapshot.board))}};
  // The image part is left out if there is no picture, while the board itself is always sent.
  if (!snapshot.png.empty()) {
    parts.push_back({"image", "board.png", "image/png", data(std::move(snapshot.png))});
  }
  co_return done(co_await client_->upload({"/meetings/{}/whiteboards/{}/snapshot", pass.meetingId, boardUuid},
                                          std::move(parts), std::move(options)));
}

Task<Result<std::string>> WhiteboardRemoteDatasource::downloadBoard(std::string meetingId, std::int64_t boardId,
                                                                    std::string format) {
  return client_->download({"/meetings/{}/whiteboards/{}/download", meetingId, boardId},
                           {.query = {{"format", format}}});
}

}  // namespace app
