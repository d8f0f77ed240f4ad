#include "providers/room/participant_actions.h"

#include <gtest/gtest.h>

namespace app {
namespace {

using enum ParticipantAction;
using Actions = std::vector<ParticipantAction>;
using media::Source;

media::Participant person(const std::string& identity, const std::string& metadata = "", bool muted = false) {
  media::Participant made{.identity = identity, .metadata = metadata};
  made.publications = {{.source = Source::microphone, .muted = muted},
                       {.source = Source::camera, .isVideo = true, .muted = muted}};
  return made;
}

const media::Participant kHost = person("1-m", R"({"role":"host"})"), kCoHost = person("2-m", R"({"role": "cohost"})"),
                         kUser = person("3-m", "", true), kGuest = person("guest-ab12"), kStranger = person("ab-5");

ParticipantActionFacts facts(bool isHost, bool isCoHost = false) {
  ParticipantActionFacts known{.planHasCoHosts = true, .planHasLocalRecording = true, .hasBackgrounds = true};
  known.room.token.emplace();
  known.room.token->participantId = "me";
  known.room.token->host = isHost;
  if (isCoHost) known.coHosts = {"me"};
  media::Participant self{.identity = "me", .isLocal = true};
  known.room.participants = {std::make_shared<const media::Participant>(self)};
  known.meeting.emplace();
  return known;
}

Actions offered(const media::Participant& target, const ParticipantActionFacts& known) {
  Actions all;
  for (const auto& group : participantActions(target, known))
    for (const auto& each : group) all.push_back(each.action);
  return all;
}

TEST(ParticipantActions, DependOnTheRolesOfBoth) {
  const auto participant = facts(false), coHost = facts(false, true), host = facts(true);
  EXPECT_EQ(offered(kUser, participant), (Actions{chat, pin}));
  EXPECT_EQ(offered(kStranger, participant), Actions{pin});

  EXPECT_EQ(offered(kUser, coHost), (Actions{askToUnmute, askToStartVideo, chat, pin, allowLocalRecording, remove}));
  EXPECT_EQ(offered(kHost, coHost), (Actions{mute, stopVideo, chat, pin, remove}));

  EXPECT_EQ(offered(kGuest, host), (Actions{mute, stopVideo, chat, pin, makeCoHost, allowLocalRecording, remove}));
  EXPECT_EQ(offered(kCoHost, host), (Actions{mute, stopVideo, chat, pin, revokeCoHost, allowLocalRecording, remove}));

  auto phone = person("sip-1", R"({"chatId":"p:1"})", true);
  phone.isPhone = true;
  EXPECT_EQ(offered(phone, host), (Actions{unmute, chat, pin, remove}));
}

TEST(ParticipantActions, FollowWhatTheMeetingAndThePlanAllow) {
  auto known = facts(false);
  known.meeting->chatPermission = "HOSTS_ONLY";
  EXPECT_EQ(offered(kUser, known), Actions{pin});
  EXPECT_EQ(offered(kCoHost, known), (Actions{chat, pin}));

  known = facts(true);
  known.planHasCoHosts = known.planHasLocalRecording = false;
  EXPECT_EQ(offered(kGuest, known), (Actions{mute, stopVideo, chat, pin, remove}));
  EXPECT_EQ(offered(kCoHost, known), (Actions{mute, stopVideo, chat, pin, revokeCoHost, remove}))
      << "what was given can be taken";

  auto listener = kUser;
  listener.permissions = {.publish = true, .sources = {Source::camera}};
  EXPECT_FALSE(microphoneAction(listener, known)->enabled);
  EXPECT_TRUE(cameraAction(listener, known)->enabled);
}

TEST(ParticipantActions, OnesOwnAreTheSameForEverybodyButTheName) {
  auto known = facts(false);
  auto self = *known.room.participants[0];
  EXPECT_EQ(offered(self, known),
            (Actions{unmuteMyAudio, startMyVideo, blurBackground, openVideoEffects, pin, hideSelfView, rename}));
  known.isSignedIn = true;
  EXPECT_EQ(offered(self, known), (Actions{unmuteMyAudio, startMyVideo, blurBackground, openVideoEffects, pin,
                                           hideSelfView, changePicture, rename}));
  known.isSignedIn = false;
  known.meeting->allowParticipantRename = false;
  known.hasBackgrounds = false;
  known.isBlurred = true;
  known.room.microphoneWanted = true;
  known.prefs.pinnedIdentities = {"me"};
  EXPECT_EQ(offered(self, known),
            (Actions{muteMyAudio, startMyVideo, removeBlur, openVideoEffects, unpin, hideSelfView}));

  self.permissions.publish = false;
  known.room.microphoneWanted = false;
  known.room.participants = {std::make_shared<const media::Participant>(self)};
  EXPECT_EQ(microphoneAction(self, known), (OfferedAction{unmuteMyAudio, false}));
}

TEST(ParticipantActions, NeedAnIdThatTheServiceKnows) {
  EXPECT_EQ(chatIdOf(kGuest), "g:ab12");
  EXPECT_EQ(chatIdOf(kUser), "u:3");
  EXPECT_EQ(chatIdOf(person("3-m", R"({"chatId" : "u:9"})")), "u:9");
  for (const char* identity : {"-5", "ab-5", "guest-", "7"}) EXPECT_EQ(chatIdOf(person(identity)), std::nullopt);
}

}  // namespace
}  // namespace app
