/*
 * Feeds hand-built participants, tokens, camera layers and refusals to functions that derive room
 * facts from them: the order of screen sharers, who is host, who waits, a camera summary, and
 * whether a refusal sends someone out. Only the sharer order carries over between calls, as each
 * result is passed back in.
 */
#include "providers/room/room_state.h"

#include <gtest/gtest.h>

#include "providers/room/camera_send_report.h"
#include "providers/room/room_failure.h"

namespace app {
namespace {

media::ParticipantPtr participant(const std::string& identity, bool sharesScreen, const std::string& metadata = "") {
  media::Participant made{.identity = identity, .metadata = metadata};
  if (sharesScreen) made.publications.push_back({.source = media::Source::screen, .isVideo = true});
  return std::make_shared<const media::Participant>(std::move(made));
}

TEST(RoomState, TheLatestSharedScreenIsShownAndThenTheOneBefore) {
  auto order = screenSharersAmong({participant("a", false), participant("b", true)}, {});
  // b was already in the order, so a joins behind it despite coming first among the participants.
  order = screenSharersAmong({participant("a", true), participant("b", true)}, order);
  EXPECT_EQ(order, (std::vector<std::string>{"b", "a"}));
  order = screenSharersAmong({participant("a", false), participant("b", true)}, order);
  EXPECT_EQ(order, std::vector<std::string>{"b"});
}

TEST(RoomState, KnowsHostsByTokenGrantOrMetadata) {
  RoomState room;
  EXPECT_FALSE(isEffectiveHost(room, {""})) << "not in a meeting";
  room.token = {.accessToken = "t", .wsUrl = "", .roomName = "r", .participantId = "me"};
  // This metadata alone does not make "me" a host, so the next two results turn on whether the
  // list names that participant.
  room.participants = {participant("me", false, R"({"role": "COHOST"})")};
  EXPECT_FALSE(isEffectiveHost(room, {"someone"}));
  EXPECT_TRUE(isEffectiveHost(room, {"me"}));
  room.participants = {participant("me", false, R"({"role" : "cohost"})")};
  EXPECT_TRUE(isEffectiveHost(room, {}));
  // The token's flag is enough by itself: the list and the metadata are both empty here.
  room.token->host = true;
  room.participants = {participant("me", false)};
  EXPECT_TRUE(isEffectiveHost(room, {}));
}

TEST(RoomState, ReportsWhatLeavesOfTheCamera) {
  EXPECT_EQ(describeVideoSend({}), "no layers");
  // A layer without a rid is reported as f, and 29.6 frames are rounded to 30.
  EXPECT_EQ(describeVideoSend({{.width = 1280, .height = 720, .fps = 29.6, .limitedBy = "none"}}),
            "f 1280x720@30 | limited=none");
  // Layers given as q, f, h come out as h, q, f, with the one lacking size and rate shown as off.
  // Two layers report cpu, yet it is listed once.
  EXPECT_EQ(describeVideoSend({{.rid = "q", .width = 320, .height = 180, .fps = 15, .limitedBy = "cpu"},
                               {.rid = "f", .limitedBy = "bandwidth"},
                               {.rid = "h", .width = 640, .height = 360, .fps = 30, .limitedBy = "cpu"}}),
            "h 640x360@30 | q 320x180@15 | f off | limited=cpu,bandwidth");
}

TEST(RoomFailure, WhoIsInsideGoesOnlyIfTheyHaveNoPlaceThere) {
  const ValueMap words{{"message", "You were removed."}};
  // A 403 sends someone away for either of these codes, or when it has no code but carries a
  // message.
  for (const ApiException& refusal : {ApiException{.status = 403, .code = "waiting_room_required"},
                                      ApiException{.status = 403, .code = "removed_from_meeting_by_host"},
                                      ApiException{.status = 403, .fields = words}})
    EXPECT_TRUE(sendsAway(refusal)) << refusal.code;
  // The message alone does not decide: with another code on a 403, or with another status, the
  // person stays. So does a bare 403, which has neither code nor message.
  for (const ApiException& refusal :
       {ApiException{.status = 403, .code = "passcode_required", .fields = words},
        ApiException{.status = 403, .code = "authentication_required", .fields = words},
        ApiException{.status = 409, .code = "already_joined", .fields = words},
        ApiException{.status = 402, .code = "plan_limit", .fields = words},
        ApiException{.status = 401, .fields = words}, ApiException{.status = 404, .fields = words},
        ApiException{.status = 403}})  // from a proxy
    EXPECT_FALSE(sendsAway(refusal)) << refusal.status << refusal.code;
}

TEST(RoomState, WhoWaitsIsMarkedInTheMetadata) {
  // Spaces around the colon and other keys must not hide the flag, and its value counts, not its
  // mere presence.
  EXPECT_TRUE(isWaiting(*participant("a", false, R"({"x":1,"waitingRoom" : true})")));
  EXPECT_FALSE(isWaiting(*participant("a", false, R"({"waitingRoom":false})")));
}

}  // namespace
}  // namespace app
