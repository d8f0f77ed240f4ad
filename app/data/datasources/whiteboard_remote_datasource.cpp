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

Task<Result<Value>> WhiteboardRemoteDatasource::fetchLiveBoard(MeetingPass pass, std::string boardUuid) {
  auto reply = co_await client_->get({"/meetings/{}/whiteboards/{}/live", pass.meetingId, boardUuid},
                                     {.chatToken = pass.chatToken});
  const auto* text = reply ? reply->as<std::string>() : nullptr;  // the board may come packed in a text
  if (text) reply = parseJson(*text).value_or(*text);
  // Any guest can store such a one. As a failure, it would keep everybody from ever storing again.
  const bool isSpoiled = reply ? !objectIn(reply) && !reply->as<std::string>() : reply.error().code == "too_large";
  if (isSpoiled) co_return ValueMap();
  if (const auto& object = objectIn(reply); !object) co_return std::unexpected(object.error());
  co_return std::move(reply);  // copying thousands of strokes would take its time
}

Task<Result<>> WhiteboardRemoteDatasource::uploadSnapshot(MeetingPass pass, std::string boardUuid,
                                                          WhiteboardSnapshot snapshot) {
  ApiClient::Options options{.query = {{"opCount", std::to_string(snapshot.opCount)}}, .chatToken = pass.chatToken};
  if (!snapshot.title.empty()) options.query.emplace_back("title", snapshot.title);
  const auto data = [](std::string bytes) { return std::make_shared<const std::string>(std::move(bytes)); };
  std::vector<HttpPart> parts{{"board", "board.json", "application/json", data(std::move(snapshot.board))}};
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
