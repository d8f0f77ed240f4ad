// The room engine against the practice server and a second real client.
#include "rooms/room_engine.h"

#include <fcntl.h>
#include <libsoup/soup.h>
#include <unistd.h>

#include <filesystem>
#include <random>
#include <thread>

#include "data/repositories/livekit_repository.h"
#include "data/repositories/meeting_repository.h"
#include "providers/auth/auth_provider.h"
#include "providers/room/participant_requests_provider.h"
#include "providers/room/room_reconnect_controller.h"

using namespace std::chrono_literals;

namespace app {
namespace {

/// Always there. Who was in the test before may still be, too.
const std::string kPracticeParticipant = "guest-practice-1";

bool seemsOn(const Other& to, const std::string& identity, Source source) {
  const auto* sent = to.find(identity, source);
  return sent && !sent->muted;
}

TEST_F(RoomEngine, JoinsWithWhatTheUserWants) {
  wish(true, true);
  Other ben("ben-ben-ben");
  join();
  ASSERT_EQ(room->state().phase, Phase::connected) << refusal();
  EXPECT_TRUE(waitFor([&] { return room->state().isCameraEnabled() && room->state().isMicrophoneEnabled(); }));
  EXPECT_TRUE(ben.hears(identity()));
  EXPECT_TRUE(waitFor([&] { return ben.find(identity(), Source::camera) != nullptr; }));
}

TEST_F(RoomEngine, ReceivesSoundAndScreensAndTheCamerasThatAreSeen) {
  join();
  const auto someone = [&] { return room->state().find(kPracticeParticipant); };
  ASSERT_TRUE(someone());
  const auto arrived = [&](Source source) {
    const auto* sent = someone()->find(source);
    return sent && sent->arrived();
  };
  server->act("member/share", {{"user", someone()->identity}});
  EXPECT_TRUE(waitFor([&] { return arrived(Source::microphone) && arrived(Source::screen); }));
  EXPECT_FALSE(arrived(Source::camera));
  room->updateVideoSubscriptions({someone()->sid});
  EXPECT_TRUE(waitFor([&] { return arrived(Source::camera); }));
  room->updateRecordedVideo({someone()->identity});
  room->updateVideoSubscriptions({});
  letPass(300ms);
  EXPECT_TRUE(arrived(Source::camera));
  room->updateRecordedVideo({});
  EXPECT_TRUE(waitFor([&] { return !arrived(Source::camera); }));
}

TEST_F(RoomEngine, OnAThinLineOneStaysAndSeesWhosePictureStandsStill) {
  join();
  const auto isWaiting = [this] { return room->state().find(kPracticeParticipant)->find(Source::camera)->waiting; };
  const auto makeThin = [this](bool on) { server->act("member/thin-line", {{"user", identity()}, {"on", on}}); };
  ASSERT_TRUE(seesAndHears(kPracticeParticipant));
  EXPECT_FALSE(isWaiting());
  makeThin(true);
  EXPECT_TRUE(waitFor(isWaiting, 10s));
  makeThin(false);
  EXPECT_TRUE(waitFor([&] { return !isWaiting(); }));
  makeThin(true);
  server->act("member/drop", {{"user", identity()}, {"slow", 33}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  ASSERT_FALSE(waitFor([&] { return room->state().phase != Phase::reconnecting; }, 32s)) << refusal();
  EXPECT_TRUE(comesBack() && seesAndHears(kPracticeParticipant));
}

TEST_F(RoomEngine, WithoutDevicesOneIsThereAllTheSame) {
  lists->cameras->set({});
  lists->microphones->set({});
  wish(true, true);
  join();
  EXPECT_EQ(room->state().phase, Phase::connected);
  EXPECT_TRUE(waitFor([&] { return !room->state().cameraWanted && !room->state().microphoneWanted; }));
  EXPECT_THROW(await(local->setMicrophoneEnabled(true)), media::DeviceError);
}

TEST_F(RoomEngine, MutedStaysMutedWhateverHappensToTheConnection) {
  wish(false, true);
  Other ben("ben-ben-ben");
  join();
  ASSERT_TRUE(sends(false, true));
  const auto me = identity();
  EXPECT_TRUE(ben.hears(me));
  await(local->setMicrophoneEnabled(false));
  EXPECT_TRUE(waitFor([&] { return ben.hearsNothingFrom(me); }));  // once what was on its way is there

  const auto people = room->state().participants.size();
  server->act("member/drop", {{"user", me}, {"forget", true}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  EXPECT_EQ(room->state().participants.size(), people);
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }));
  EXPECT_TRUE(ben.hearsNothingFrom(me));
  EXPECT_TRUE(ben.seesMuted(me, true));

  // What is changed meanwhile holds afterwards.
  server->act("member/drop", {{"user", me}, {"forget", true}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  await(local->setMicrophoneEnabled(true));
  EXPECT_TRUE(room->state().isMicrophoneEnabledForDisplay());
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }));
  EXPECT_TRUE(ben.hears(me));

  // Also what the server didn't hear, because the connection was dying.
  server->act("member/drop", {{"user", me}, {"unnoticed", 1}});
  await(local->setMicrophoneEnabled(false));
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }));
  EXPECT_TRUE(waitFor([&] { return !seemsOn(ben, me, Source::microphone); }));
  await(local->setMicrophoneEnabled(true));
  EXPECT_TRUE(ben.seesMuted(me, false));

  server->act("member/mute", {{"user", me}});
  EXPECT_TRUE(ben.seesMuted(me, true));
  EXPECT_FALSE(waitFor([&] { return !ben.find(me, Source::microphone)->muted; }, 500ms)) << "the host was contradicted";
  EXPECT_TRUE(sends(false, false));
  EXPECT_FALSE(local->microphone.isOn());
}

TEST_F(RoomEngine, WhatIsOffNeverSeemsOnAfterAReconnection) {
  wish(true, true);
  Other ben("ben-ben-ben");
  join();
  const auto me = identity();
  ASSERT_TRUE(ben.sees(me) && ben.hears(me));
  const auto eitherSeemsOn = [&] { return seemsOn(ben, me, Source::camera) || seemsOn(ben, me, Source::microphone); };
  wish(false, false);
  ASSERT_TRUE(waitFor([&] { return !eitherSeemsOn(); }));
  server->act("member/drop", {{"user", me}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }));
  EXPECT_FALSE(waitFor(eitherSeemsOn, 1500ms));
  wish(true, true);
  EXPECT_TRUE(ben.sees(me) && ben.hears(me));
}

TEST_F(RoomEngine, BothSidesSeeAndHearEachOtherAgainAfterAWhileWithoutNetwork) {
  wish(true, true);
  join();
  ASSERT_TRUE(sends(true, true));
  Other ben("ben-ben-ben");
  ASSERT_TRUE(seesAndHears(kPracticeParticipant));
  for (const int seconds : {4, 14}) {  // the server waits for ten before it forgets somebody
    server->act("member/drop", {{"user", identity()}, {"seconds", seconds}});
    ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; })) << seconds;
    letPass(std::chrono::seconds(seconds));
    ASSERT_TRUE(comesBack()) << seconds;
    EXPECT_TRUE(seesAndHears(kPracticeParticipant)) << seconds;
    EXPECT_TRUE(ben.hears(identity())) << seconds;
  }
}

// The media client comes back by its first token, which knows nothing of what has happened since.
TEST_F(RoomEngine, ComesBackWithTheNameTheRoleAndTheRightsOfNow) {
  wish(false, true);
  Other ben("ben-ben-ben");
  join();
  ASSERT_TRUE(sends(false, true));
  const auto me = identity();
  const auto isCoHostTo = [&](const std::vector<media::ParticipantPtr>& people) {
    return std::ranges::any_of(people, [&](const auto& who) { return who->identity == me && isCoHost(*who); });
  };
  const auto changeWhileAway = [&](const char* what, ValueMap change) {
    server->act("member/drop", {{"user", me}, {"forget", true}, {"seconds", 1}});
    server->act(what, std::move(change));
    ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  };
  for (const bool on : {true, false}) {
    changeWhileAway("member/co-host", {{"user", me}, {"on", on}});
    EXPECT_TRUE(waitFor([&] {
      return room->state().phase == Phase::connected && isCoHostTo(room->state().participants) == on &&
             isCoHostTo(ben.room->participants()) == on && ben.find(me, Source::microphone);
    })) << on;
  }
  const auto isCalled = [&](const char* name) {
    return waitFor([&] {
      return room->state().phase == Phase::connected && room->state().self()->name == name &&
             std::ranges::any_of(ben.room->participants(), [&](const auto& who) { return who->name == name; });
    });
  };
  server->act("member/co-host", {{"user", "ben-ben-ben"}});
  const MeetingPass host{.meetingId = "stand-up", .chatToken = *ben.seat.chatToken};
  ASSERT_TRUE(await(MeetingRepository().renameParticipant(host, me, "Anna Lee")));
  ASSERT_TRUE(isCalled("Anna Lee"));
  changeWhileAway("meeting/policy", {{"participantScreenShareOn", false}});
  EXPECT_TRUE(waitFor([&] { return !room->state().mayPublish(Source::screen); }));
  EXPECT_TRUE(isCalled("Anna Lee"));
  server->act("meeting/policy", {{"participantScreenShareOn", true}});
  server->act("member/co-host", {{"user", "ben-ben-ben"}, {"on", false}});
  EXPECT_TRUE(ben.hears(me));
}

// That token also opens the room to who has no place in the meeting any more.
TEST_F(RoomEngine, StaysOutIfItWasRemovedOrTheMeetingEndedMeanwhile) {
  const auto comesBackAfter = [&](const char* meeting, const char* what) {
    server->act("member/drop", {{"meeting", meeting}, {"user", identity()}, {"forget", true}, {"seconds", 1}});
    server->act(what, {{"meeting", meeting}, {"user", identity()}});
    return waitFor([&] { return room->state().phase == Phase::reconnecting; }) &&
           waitFor([&] { return room->state().phase != Phase::reconnecting; });
  };
  const auto guest = storageServiceProvider()->getOrCreateGuestParticipantId();
  await(meetingRepositoryProvider()->requestWaitingRoomEntry("interview", "Anna", guest));
  server->act("waiting-room/decide", {{"meeting", "interview"}});
  join("interview");
  ASSERT_TRUE(comesBackAfter("interview", "member/remove"));
  EXPECT_TRUE(waitFor([&] { return refusal() == "waiting_room_required"; })) << refusal();

  server->act("meeting/start", {{"meeting", "weekly"}});
  join("weekly");
  const auto asked = [] { return server->count("GET /meetings/public/{m}"); };
  const auto before = asked();
  ASSERT_TRUE(comesBackAfter("weekly", "meeting/expire-link"));  // which is only about coming anew
  EXPECT_TRUE(waitFor([&] { return asked() > before; }));
  EXPECT_FALSE(waitFor([&] { return room->state().phase != Phase::connected; }, 500ms)) << refusal();
  ASSERT_TRUE(comesBackAfter("weekly", "meeting/end"));
  EXPECT_TRUE(waitFor([&] { return refusal() == "meeting_ended_by_host"; })) << refusal();
}

// With a media server that was away, everybody asks at the same time.
TEST_F(RoomEngine, AsksTheServiceOnceWhenItComesBack) {
  join();
  ASSERT_TRUE(waitFor([&] { return room->state().participants.size() > 1; }));
  const auto asked = [] { return server->count("POST /meetings/{m}/livekit/token"); };
  const std::pair<const char*, ValueMap> breaks[] = {{"member/drop", {{"user", identity()}, {"seconds", 1}}},
                                                     {"media/restart", {{"seconds", 2}}}};
  for (const auto& [what, how] : breaks) {
    const auto before = asked();
    server->act(what, how);
    ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; })) << what;
    ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; })) << what;
    letPass(3s);  // until the server has told of us, too
    EXPECT_EQ(asked(), before + 1) << what;
  }
}

// On a thin line nothing comes any sooner by that, and those who are heard would be lost.
TEST_F(RoomEngine, ConnectsAnewWhenAPictureDoesNotComeOnAGoodLine) {
  join();
  const auto someone = room->state().find(kPracticeParticipant);
  ASSERT_TRUE(someone);
  bool isReady = false;
  const auto sign = room->onData("reaction", [&](const media::DataPacket&) { isReady = true; });
  server->act("member/starve", {{"user", identity()}});
  server->act("member/react", {{"user", someone->identity}});  // done in this order
  ASSERT_TRUE(waitFor([&] { return isReady; }));
  server->act("member/thin-line", {{"user", identity()}});
  room->updateVideoSubscriptions({someone->sid});
  EXPECT_FALSE(waitFor([&] { return room->state().phase == Phase::reconnecting; }, 21s));
  server->act("member/thin-line", {{"user", identity()}, {"on", false}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }, 10s));
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }));
  EXPECT_TRUE(seesAndHears(someone->identity));
}

TEST_F(RoomEngine, PacketsPassBothWaysAfterEveryTrouble) {
  std::vector<std::string> drawn, reactions, newcomers;
  const auto hear = [this](const char* topic, std::vector<std::string>& to) {
    return room->onData(topic, [&](const media::DataPacket& packet) { to.push_back(packet.sender + packet.data); });
  };
  const auto first = hear("wb", drawn), second = hear("wb", drawn), other = hear("reaction", reactions);
  const auto greeting = room->onNewcomer([&](const media::Participant& who) {
    if (who.identity != kPracticeParticipant) newcomers.push_back(who.name);
  });
  join();
  Other ben("ben-ben-ben"), cleo("cleo-cleo");
  EXPECT_TRUE(waitFor([&] { return newcomers == std::vector<std::string>{"ben-ben-ben", "cleo-cleo"}; }))
      << testing::PrintToString(newcomers);
  const auto pass = [&](const std::string& when) {
    drawn.clear(), reactions.clear(), ben.received.clear(), cleo.received.clear();
    ben.room->send("wb", when, true);
    ben.room->send("other", when, true);
    const std::string line = ben.seat.participantId.value() + when;
    EXPECT_TRUE(waitFor([&] { return drawn == std::vector{line, line}; })) << when;
    EXPECT_TRUE(reactions.empty());
    room->sendData("wb", std::string(media::kLargestPacket, 'x'), true);
    room->sendData("request", when, true, {ben.seat.participantId.value()});
    ASSERT_TRUE(waitFor([&] { return ben.received.size() == 2 && cleo.received.size() == 3; })) << when;
    EXPECT_EQ(ben.received.back().sender, identity());
    EXPECT_EQ(ben.received.back().data, when);
    EXPECT_TRUE(std::ranges::none_of(cleo.received, [](const auto& packet) { return packet.topic == "request"; }));
  };
  pass("at first");
  const auto breakAndPass = [&](const std::string& when, ValueMap how) {
    how["user"] = identity();
    server->act("member/drop", how);
    ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; })) << when;
    ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; })) << when;
    pass(when);
  };
  breakAndPass("resumed", {});
  breakAndPass("begun anew", {{"forget", true}});
  EXPECT_EQ(newcomers.size(), 2u) << testing::PrintToString(newcomers);
}

TEST_F(RoomEngine, AsksAgainWhatWasAskedOverADeadConnection) {
  join();
  const Other ben("ben-ben-ben");
  ASSERT_TRUE(waitFor([&] { return room->state().find(*ben.seat.participantId) != nullptr; }));
  const auto requests = participantRequestsProvider();
  server->act("member/drop", {{"user", identity()}, {"seconds", 5}, {"unnoticed", 3}});
  EXPECT_TRUE(requests->askToUnmute(ben.seat.participantId.value()));
  EXPECT_TRUE(waitFor([&] { return !ben.received.empty(); }, 30s));
}

TEST_F(RoomEngine, AsksEachOneToStartTheirVideo) {
  join();
  const Other ben("ben-ben-ben"), cleo("cleo-cleo");
  ASSERT_TRUE(waitFor([&] { return room->state().find(*cleo.seat.participantId) != nullptr; }));
  EXPECT_TRUE(participantRequestsProvider()->askAllToStartVideo());
  room->sendData("last", "", true);
  ASSERT_TRUE(waitFor([&] { return ben.received.size() == 2 && cleo.received.size() == 2; }));
  for (const auto* other : {&ben, &cleo}) {
    EXPECT_TRUE(other->received[0].data.contains(R"("k":"video")")) << other->received[0].data;
    EXPECT_EQ(other->received[1].topic, "last");
  }
  EXPECT_NE(ben.received[0].data, cleo.received[0].data) << "one packet for all";
}

TEST_F(RoomEngine, ObeysItsRightsAndShowsTheLatestScreen) {
  wish(true, true);
  join();
  ASSERT_TRUE(sends(true, true));
  await(room->startScreenShare(media::surfaces().at(0)));
  EXPECT_TRUE(waitFor([&] { return room->state().currentScreenSharer() == identity(); }));
  const auto layers = [&](Source source) { return await(room->state().room->sendStats(source)).layers.size(); };
  EXPECT_TRUE(waitFor([&] { return layers(Source::camera) == 3 && layers(Source::screen) == 2; }));
  server->act("member/share", {{"user", kPracticeParticipant}});
  EXPECT_TRUE(waitFor([&] { return room->state().currentScreenSharer() == kPracticeParticipant; }));
  server->act("member/share", {{"user", kPracticeParticipant}, {"on", false}});
  EXPECT_TRUE(waitFor([&] { return room->state().currentScreenSharer() == identity(); }));

  server->act("member/rights", {{"user", identity()}, {"sources", "microphone"}});
  EXPECT_TRUE(sends(false, true));
  EXPECT_FALSE(local->camera.isOn());
  EXPECT_TRUE(waitFor([&] { return !room->state().isScreenShareEnabled(); }));

  // Whoever is stopped by the host notices.
  server->act("member/rights", {{"user", identity()}, {"sources", "microphone,screen_share"}});
  ASSERT_TRUE(waitFor([&] { return room->state().self()->permissions.allows(Source::screen); }));
  await(room->startScreenShare(media::surfaces().at(0)));
  ASSERT_TRUE(waitFor([&] { return room->state().isScreenShareEnabled(); }));
  server->act("member/share", {{"user", identity()}, {"on", false}});
  EXPECT_TRUE(waitFor([&] { return !room->state().isScreenShareEnabled(); }));

  // Rights that are given back are rights again.
  Other ben("ben-ben-ben");
  server->act("member/rights", {{"user", identity()}, {"sources", "camera"}});
  EXPECT_TRUE(sends(false, false));
  EXPECT_FALSE(local->microphone.isOn());
  server->act("member/rights", {{"user", identity()}, {"sources", "microphone,camera,screen_share"}});
  ASSERT_TRUE(waitFor([&] { return room->state().self()->permissions.allows(Source::microphone); }));
  EXPECT_TRUE(ben.hearsNothingFrom(identity()));
  letPass(1s);  // nobody who has seen it go off turns it on again sooner
  await(local->setMicrophoneEnabled(true));
  await(local->setCameraEnabled(true));
  EXPECT_TRUE(sends(true, true));
  EXPECT_TRUE(ben.hears(identity()));
  EXPECT_TRUE(ben.sees(identity()));
}

TEST_F(RoomEngine, GoesOnWithAnotherMicrophoneAndComesBack) {
  auto headset = kMicrophone;
  headset.id = "headset", headset.name = "USB Headset";
  lists->microphones->set({kMicrophone, headset});
  wish(false, true);
  join();
  await(local->switchMicrophoneDevice("headset"));
  EXPECT_EQ(local->state().microphone, headset);
  lists->microphones->set({kMicrophone});
  const auto notice = deviceGoneProvider()->state();
  ASSERT_TRUE(notice);
  EXPECT_EQ(notice->label, "USB Headset");
  EXPECT_EQ(notice->replacementLabel, "Microphone");
  Other ben("ben-ben-ben");
  EXPECT_TRUE(ben.hears(identity()));
  lists->microphones->set({kMicrophone, headset});
  EXPECT_EQ(local->state().microphone, headset);

  auto broken = kMicrophone;
  broken.id = "broken", broken.elements = "pulsesrc server=none";
  lists->microphones->set({kMicrophone, headset, broken});
  EXPECT_THROW(await(local->switchMicrophoneDevice("broken")), media::DeviceError);
  EXPECT_EQ(local->state().microphone, headset);
  EXPECT_TRUE(ben.hears(identity()));
}

// A device as the sound server or the driver may offer it: there, and dead.
Device silent(Device device, const std::string& id) {
  device.id = device.name = id;
  device.elements += " ! valve drop=true";
  return device;
}
Device broken(Device device, const std::string& id) {
  device.id = device.name = id;
  device.elements = "filesrc location=/nowhere";
  return device;
}

TEST_F(RoomEngine, WhatIsChosenLastHoldsWhileTheOneBeforeHangs) {
  auto other = kMicrophone;
  other.id = "other";
  auto webcam = kCamera;
  webcam.id = "webcam";
  lists->microphones->set({kMicrophone, silent(kMicrophone, "silent"), other});
  lists->cameras->set({kCamera, silent(kCamera, "silent"), webcam});
  wish(true, true);
  Other ben("ben-ben-ben");
  join();
  ASSERT_TRUE(sends(true, true));
  for (const auto pause : {0ms, 1000ms}) {
    const auto isQuick = [&] {
      const auto microphone = start(local->switchMicrophoneDevice("silent"));
      const auto camera = start(local->switchCameraDevice("silent"));
      letPass(pause);
      const auto began = g_get_monotonic_time();
      await(local->switchMicrophoneDevice("other"));
      await(local->switchCameraDevice("webcam"));
      const auto time = g_get_monotonic_time() - began;
      await(microphone), await(camera);
      return time < 2'000'000;
    };
    EXPECT_TRUE(waitFor(isQuick));  // a busy machine takes its time, but not each time
    EXPECT_EQ(local->state().microphone, other);
    EXPECT_EQ(local->state().camera, webcam);
    EXPECT_TRUE(sends(true, true));
    EXPECT_TRUE(ben.hears(identity()));
    EXPECT_TRUE(ben.sees(identity()));
  }
}

TEST_F(RoomEngine, SaysSoWhenTheMicrophoneDoesNotGetToTheOthers) {
  micRepairFailedProvider()->set(0);
  join();
  server->act("media/silence", {{"seconds", 17}});
  await(local->setMicrophoneEnabled(true));
  EXPECT_TRUE(waitFor([&] { return micRepairFailedProvider()->state() == 1; }, 16s));
  EXPECT_TRUE(comesBack([&] { return room->state().isMicrophoneEnabled(); }));
  EXPECT_EQ(micRepairFailedProvider()->state(), 1);
}

TEST_F(RoomEngine, AHeadsetThatFailsOnceIsTriedAgain) {
  const auto driver = std::filesystem::temp_directory_path() / ("headset-" + std::to_string(getpid()));
  auto headset = kMicrophone;
  headset.id = headset.name = "headset";
  headset.elements = "filesrc blocksize=960 location=" + driver.string() +
                     " ! rawaudioparse sample-rate=48000 num-channels=1 ! identity sync=true";
  const auto isUsed = [&](const Device& microphone) {
    return local->state().microphone == microphone && !local->state().microphonePending;
  };
  std::filesystem::create_symlink("/dev/urandom", driver);
  lists->microphones->set({kMicrophone, headset});
  wish(false, true);
  Other ben("ben-ben-ben");
  join();
  await(local->switchMicrophoneDevice("headset"));
  lists->microphones->set({kMicrophone});
  EXPECT_TRUE(waitFor([&] { return isUsed(kMicrophone); }));

  std::filesystem::remove(driver);
  lists->microphones->set({kMicrophone, headset});
  EXPECT_TRUE(waitFor([&] { return isUsed(kMicrophone); })) << "what is heard is not what is shown";
  EXPECT_TRUE(ben.hears(identity()));
  EXPECT_THROW(await(local->switchMicrophoneDevice("headset")), media::DeviceError);
  EXPECT_TRUE(waitFor([&] { return isUsed(kMicrophone); }));
  std::filesystem::create_symlink("/dev/urandom", driver);
  EXPECT_TRUE(waitFor([&] { return isUsed(headset); }));  // after ten seconds
  EXPECT_TRUE(ben.hears(identity()));
  std::filesystem::remove(driver);
}

TEST_F(RoomEngine, GoesOnWithTheDefaultMicrophoneOrSaysThatThereIsNone) {
  lists->microphones->set({kMicrophone, broken(kMicrophone, "chosen")});
  lists->cameras->set({broken(kCamera, "dead")});
  preMeetingPreferencesProvider()->update([](auto& wishes) { wishes.micDeviceId = "chosen"; });
  wish(true, true);
  join();
  EXPECT_TRUE(sends(false, true));
  ASSERT_TRUE(waitFor([] { return deviceFailedProvider()->state().has_value(); }));
  EXPECT_EQ(deviceFailedProvider()->state()->kind, Device::Kind::camera);
  await(room->disconnect());
  deviceFailedProvider()->set({});

  lists->microphones->set({broken(kMicrophone, "one"), broken(kMicrophone, "two")});
  wish(false, true);
  join();
  EXPECT_TRUE(waitFor([] { return deviceFailedProvider()->state().has_value(); }));
  EXPECT_EQ(deviceFailedProvider()->state()->kind, Device::Kind::microphone);
  EXPECT_FALSE(preMeetingPreferencesProvider()->state().micEnabled);
}

TEST_F(RoomEngine, StartsAMicrophoneAnewThatGoesSilentWithoutTelling) {
  int ends[2];
  ASSERT_EQ(pipe2(ends, O_CLOEXEC | O_NONBLOCK), 0);
  auto broken = kMicrophone;
  broken.id = "broken";
  broken.elements =
      "fdsrc blocksize=960 fd=" + std::to_string(ends[0]) + " ! rawaudioparse sample-rate=48000 num-channels=1";
  lists->microphones->set({broken});
  std::atomic<bool> works = true;
  std::jthread driver([&](std::stop_token stop) {
    for (media::Piece piece; !stop.stop_requested(); std::this_thread::sleep_for(10ms)) {
      for (size_t i = 0; i < piece.size(); ++i) piece[i] = i % 40 < 20 ? 9000 : -9000;
      if (works) (void)!write(ends[1], piece.data(), sizeof piece);
    }
  });
  wish(false, true);
  Other ben("ben-ben-ben");
  join();
  ASSERT_TRUE(ben.hears(identity()));
  works = false;
  EXPECT_TRUE(waitFor([&] { return !local->microphone.isOn(); }));
  works = true;
  EXPECT_TRUE(waitFor([&] { return local->microphone.isOn(); }));
  EXPECT_TRUE(ben.hears(identity()));

  works = false;
  EXPECT_TRUE(waitFor([&] { return micRepairFailedProvider()->state() == 1; }, 25s));
  EXPECT_FALSE(preMeetingPreferencesProvider()->state().micEnabled);
  await(room->disconnect());
  letPass(300ms);
  close(ends[0]), close(ends[1]);
}

TEST_F(RoomEngine, GoesOnWithAnotherCameraIfThereIsOne) {
  auto webcam = kCamera;
  webcam.id = "webcam", webcam.name = "USB Webcam";
  lists->cameras->set({kCamera, webcam});
  const auto capturing = local->capture();
  std::atomic<int> pictures = 0;
  const auto tap = local->camera.track()->tap([&](const media::FramePtr&) { ++pictures; });
  await(local->setCameraEnabled(true));
  await(local->switchCameraDevice("webcam"));
  lists->cameras->set({kCamera});
  EXPECT_EQ(deviceGoneProvider()->state()->replacementLabel, "Camera");
  EXPECT_TRUE(waitFor([&] { return !local->state().cameraPending; }));
  pictures = 0;
  EXPECT_TRUE(waitFor([&] { return pictures > 5; }));
  lists->cameras->set({});
  EXPECT_FALSE(deviceGoneProvider()->state()->replacementLabel);
  EXPECT_TRUE(waitFor([&] { return !preMeetingPreferencesProvider()->state().cameraEnabled; }));
  EXPECT_FALSE(local->camera.isOn());
}

TEST_F(RoomEngine, ACameraGetsThreeSecondsForItsFirstPicture) {
  // Its pictures come so many nanoseconds late: by the clock, however slowly they are made.
  const auto slow = [](const char* id, const char* time) {
    auto camera = kCamera;
    camera.id = id;
    camera.elements += std::string(" ! clocksync ts-offset=") + time;
    return camera;
  };
  lists->cameras->set({slow("late", "2500000000"), slow("too late", "3500000000")});
  join();
  std::atomic<int> width = 0;
  const auto tap = local->camera.track()->tap([&](const media::FramePtr& frame) { width = frame->width; });
  await(local->setCameraEnabled(true));
  // A busy machine needs time of its own to open it, but not each time.
  EXPECT_TRUE(waitFor([&] { return width == 1280 || (await(local->switchCameraDevice("late")), false); })) << width;
  const auto sizes = [&] { return await(room->state().room->sendStats(media::Source::camera)).layers.size(); };
  ASSERT_TRUE(sends(true, false));
  EXPECT_TRUE(waitFor([&] { return sizes() == 3; }));
  await(local->switchCameraDevice("too late"));
  EXPECT_EQ(width, 640);
  EXPECT_TRUE(waitFor([&] { return room->state().isCameraEnabled() && sizes() == 2; })) << "sent as if it were large";
}

TEST_F(RoomEngine, LeavingEndsAJoinAndFreesTheDevices) {
  wish(true, true);
  const auto joining = start(room->connect({.meetingUuid = "stand-up", .participantName = "Anna"}));
  ASSERT_TRUE(waitFor([&] { return local->camera.isOn(); }));
  const auto began = g_get_monotonic_time();
  await(room->disconnect());
  EXPECT_LT(g_get_monotonic_time() - began, 2'300'000);
  EXPECT_FALSE(local->camera.isOn());
  EXPECT_FALSE(local->microphone.isOn());
  await(joining);
  EXPECT_EQ(room->state().phase, Phase::disconnected);
  letPass(1s);
  const auto me = "guest-" + storageServiceProvider()->getOrCreateGuestParticipantId();
  EXPECT_FALSE(std::ranges::count(Other("ben-ben-ben").room->participants(), me, &media::Participant::identity));
}

TEST_F(RoomEngine, SaysWhyItCannotJoinOrStay) {
  const std::pair<const char*, const char*> refusals[] = {{"budget", "passcode_required"},
                                                          {"interview", "waiting_room_required"},
                                                          {"design-review", "meeting_not_started"}};
  for (const auto& [meeting, code] : refusals) {
    join(meeting);
    EXPECT_EQ(refusal(), code) << meeting;
    EXPECT_EQ(room->state().phase, Phase::error);
  }
  join("budget");
  await(room->retryJoinWithPasscode("246810"));
  EXPECT_EQ(room->state().phase, Phase::connected);
  server->act("member/remove", {{"meeting", "budget"}, {"user", identity()}});
  EXPECT_TRUE(waitFor([&] { return refusal() == "removed_from_meeting_by_host"; })) << refusal();

  server->act("meeting/start", {{"meeting", "design-review"}});
  join("design-review");
  server->act("meeting/end", {{"meeting", "design-review"}});
  EXPECT_TRUE(waitFor([&] { return refusal() == "meeting_ended_by_host"; })) << refusal();

  // Who guesses has to wait, also with the right one then.
  join("budget");
  for (int i = 0; i < 10 && refusal() != "passcode_locked_out"; ++i) await(room->retryJoinWithPasscode("wrong"));
  await(room->retryJoinWithPasscode("246810"));
  EXPECT_EQ(refusal(), "passcode_locked_out");
}

TEST_F(RoomEngine, EverybodySeesANewNameAndItStays) {
  Other ben("ben-ben-ben");
  join();
  const auto nameOfMe = [&] {
    for (const auto& who : ben.room->participants())
      if (who->identity == identity()) return who->name;
    return std::string();
  };
  const auto nameInChat = [&] {
    const Value meetings = server->look("meetings");
    for (const Value& meeting : *meetings.get<ValueList>("meetings"))
      for (const Value& who : *meeting.get<ValueList>("present"))
        if (*who.get<std::string>("identity") == identity()) return *who.get<std::string>("name");
    return std::string();
  };
  ASSERT_TRUE(waitFor([&] { return nameOfMe() == "Anna"; }));
  EXPECT_FALSE(await(room->updateDisplayName("  ")));
  ASSERT_TRUE(await(room->updateDisplayName(" Anna Maria ")));
  EXPECT_TRUE(waitFor([&] { return nameOfMe() == "Anna Maria"; }));
  EXPECT_TRUE(waitFor([&] { return room->state().self()->name == "Anna Maria"; }));
  const auto inThai = [](int letters) {
    std::string name;
    while (letters-- > 0) name += "นี่";  // nine bytes; the media server takes 256
    return name;
  };
  EXPECT_TRUE(await(room->updateDisplayName(inThai(33))));
  EXPECT_TRUE(waitFor([&] { return nameOfMe() == inThai(28); })) << nameOfMe();
  ASSERT_TRUE(await(room->updateDisplayName("Anna Maria")));
  server->act("member/drop", {{"user", identity()}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }));
  EXPECT_EQ(nameInChat(), "Anna Maria");
  await(room->disconnect());
  EXPECT_FALSE(await(room->updateDisplayName("Nobody")));
  await(room->reconnectToLastMeeting());
  EXPECT_TRUE(waitFor([&] { return nameOfMe() == "Anna Maria"; }));
}

TEST_F(RoomEngine, SharesWhatWasAskedForLast) {
  Other ben("ben-ben-ben");
  join();
  const auto isShared = [&] { return ben.find(identity(), Source::screen) != nullptr; };
  const auto screen = media::surfaces().at(0);
  const auto starting = start(room->startScreenShare(screen));
  waitFor([&] { return room->state().isScreenShareEnabled(); }, std::chrono::milliseconds(60));
  await(room->stopScreenShare());
  await(starting);
  letPass(500ms);
  EXPECT_FALSE(isShared());
  EXPECT_FALSE(room->state().isScreenShareEnabled());

  const auto one = start(room->startScreenShare(screen)), other = start(room->startScreenShare(screen));
  await(one), await(other);
  EXPECT_TRUE(waitFor(isShared));
  await(room->stopScreenShare());
  EXPECT_TRUE(waitFor([&] { return !isShared(); }));
}

TEST_F(RoomEngine, KeepsTheMiniWindowOutOfASharedScreenFromTheChoiceOn) {
  join();
  EXPECT_TRUE(room->allowsAutoPip());
  const auto picking = start(room->startPickedScreenShare(0));  // the desktop asks, which takes the focus
  EXPECT_FALSE(room->allowsAutoPip());
  await(room->stopScreenShare());
  EXPECT_TRUE(room->allowsAutoPip());
  const auto starting = start(room->startScreenShare(media::surfaces().at(0)));
  EXPECT_FALSE(room->allowsAutoPip());
  await(starting);
  EXPECT_FALSE(room->allowsAutoPip());
  await(room->stopScreenShare());
}

TEST_F(RoomEngine, OnlyOnePersonSharesAtATime) {
  join();
  ASSERT_TRUE(waitFor([&] { return room->state().participants.size() > 1; }));
  const auto screen = media::surfaces().at(0);
  server->act("member/share", {{"user", kPracticeParticipant}});  // while the user was still choosing
  ASSERT_TRUE(waitFor([&] { return room->state().otherScreenSharer() != nullptr; }));
  const auto other = await(room->startScreenShare(screen));
  ASSERT_TRUE(other);
  EXPECT_EQ(other->identity, kPracticeParticipant);
  EXPECT_FALSE(room->state().isScreenShareEnabled());
  EXPECT_FALSE(await(room->startScreenShare(screen, kPracticeParticipant)));
  EXPECT_TRUE(room->state().isScreenShareEnabled());
  EXPECT_FALSE(await(room->startScreenShare(screen))) << "another screen in place of the own one";
}

TEST_F(RoomEngine, GoesOnSharingAfterALostConnectionUnlessSomebodyTookOver) {
  Other ben("ben-ben-ben");
  join();
  const std::string me = identity();
  const auto isShared = [&] { return ben.find(me, Source::screen) != nullptr; };
  const auto getLost = [&] {
    ASSERT_TRUE(waitFor(isShared));
    server->act("member/lose", {{"user", me}});
    ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::error && !isShared(); }));
  };
  ASSERT_FALSE(await(room->startScreenShare(media::surfaces().at(0)))) << "somebody else shares";
  getLost();
  await(room->reconnectToLastMeeting());
  getLost();
  server->act("member/share", {{"user", kPracticeParticipant}});
  ASSERT_TRUE(waitFor([&] { return ben.find(kPracticeParticipant, Source::screen) != nullptr; }));
  await(room->reconnectToLastMeeting());
  ASSERT_TRUE(waitFor([&] { return room->state().otherScreenSharer() != nullptr; }));
  letPass(500ms);
  EXPECT_FALSE(isShared());
}

TEST_F(RoomEngine, ARoomThatWasLeftDoesNotHoldUpTheNext) {
  join();
  server->act("media/silence", {{"seconds", 3}});
  wish(true, true);  // and no answer comes to what is sent now
  letPass(500ms);
  await(room->disconnect());
  join();
  EXPECT_TRUE(sends(true, true));
}

TEST_F(RoomEngine, TheSameAccountIsInAMeetingOnlyOnce) {
  ::Device device(server->api());
  device.signIn("anna");
  std::optional<media::Room::End> ended;
  const auto letIn = [&](bool takeover) {
    const LiveKitTokenRequest request{.deviceId = "another", .takeover = takeover};
    return await(LiveKitRepository(device.client).generateToken("stand-up", request)).value();
  };
  const auto joinThere = [&](bool takeover) {
    const auto seat = letIn(takeover);
    auto there = media::Room::create({.ended = [&](media::Room::End why) { ended = why; }});
    await(there->connect(seat.wsUrl, seat.accessToken, 60s));
    return there;
  };
  const auto there = joinThere(false);

  await(authNotifierProvider()->login("anna", "practice"));
  ASSERT_TRUE(authNotifierProvider()->state().user());
  join();
  ASSERT_EQ(refusal(), "already_joined");
  const auto& fields = room->state().failure->fields;
  EXPECT_EQ(*fields.get<std::string>("deviceLabel"), "linux");
  EXPECT_FALSE(fields.get<std::string>("joinedAt")->empty());
  await(room->retryJoinWithTakeover());
  EXPECT_EQ(room->state().phase, Phase::connected);
  EXPECT_TRUE(waitFor([&] { return ended == media::Room::End::joinedElsewhere; }));
  const auto again = joinThere(true);
  EXPECT_TRUE(waitFor([&] { return refusal() == "duplicate_meeting_session"; })) << refusal();

  // Also if this device was away just then, however shortly: the media server would let it back in, and throw out the
  // other.
  for (const int seconds : {0, 1}) {
    await(room->retryJoinWithTakeover());
    ASSERT_EQ(room->state().phase, Phase::connected);
    letIn(true);
    server->act("member/drop", {{"user", identity()}, {"seconds", seconds}});
    server->act("rest/silence", {{"seconds", 2}});  // the answer comes late
    EXPECT_TRUE(waitFor([&] { return refusal() == "duplicate_meeting_session"; })) << refusal();
  }
}

TEST_F(RoomEngine, ATokenAskedForEarlyServesOneJoin) {
  const auto asked = [] { return server->count("POST /meetings/{m}/livekit/token"); };
  const auto before = asked();
  room->prewarm({.meetingUuid = "stand-up", .participantName = "Anna"});
  join();
  EXPECT_EQ(asked(), before + 1);
  await(room->disconnect());
  join();
  EXPECT_EQ(asked(), before + 2);
  // To take somebody's place is another question.
  await(room->disconnect());
  room->prewarm({.meetingUuid = "stand-up", .participantName = "Anna"});
  await(room->retryJoinWithTakeover());
  EXPECT_EQ(asked(), before + 4);
}

TEST_F(RoomEngine, FindsTheWayToTheMediaServerBeforeTheJoin) {
  SoupServer* media = soup_server_new(nullptr, nullptr);
  bool wasAsked = false;
  const auto note = +[](SoupServer*, SoupServerMessage* message, const char*, GHashTable*, gpointer asked) {
    *static_cast<bool*>(asked) = true;
    soup_server_message_set_status(message, 200, nullptr);
  };
  soup_server_add_handler(media, nullptr, note, &wasAsked, nullptr);
  soup_server_listen_local(media, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
  GSList* places = soup_server_get_uris(media);
  const std::string address = "ws://127.0.0.1:" + std::to_string(g_uri_get_port(static_cast<GUri*>(places->data)));
  g_slist_free_full(places, reinterpret_cast<GDestroyNotify>(g_uri_unref));
  const ValueMap token{{"accessToken", "x"}, {"roomName", "x"}, {"wsUrl", address}};
  server->act("rest/fail", {{"call", "POST /meetings/{m}/livekit/token"}, {"status", 200}, {"token", token}});
  room->prewarm({.meetingUuid = "stand-up", .participantName = "Anna"});
  EXPECT_TRUE(waitFor([&] { return wasAsked; }));
  g_object_unref(media);
}

TEST_F(RoomEngine, NobodyEntersWithWhatAnotherUserAskedFor) {
  const auto asked = [] { return server->count("POST /meetings/{m}/livekit/token"); };
  const auto before = asked();
  await(authNotifierProvider()->login("anna", "practice"));
  room->prewarm({.meetingUuid = "stand-up"});
  ASSERT_TRUE(waitFor([&] { return asked() > before; }));
  await(authNotifierProvider()->refreshUserProfile());  // by now the answer is there
  await(authNotifierProvider()->logout());
  await(authNotifierProvider()->login("ben", "practice"));
  const auto token = await(liveKitServiceProvider()->fetchToken({.meetingUuid = "stand-up"})).value();
  EXPECT_EQ(token.participantName, "Ben Okafor");
}

TEST_F(RoomEngine, SaysSoWhenTheMediaServerIsSilent) {
  server->act("media/silence", {{"seconds", 13}});
  const auto began = g_get_monotonic_time();
  const auto joining = start(room->connect({.meetingUuid = "stand-up", .participantName = "Anna"}));
  EXPECT_TRUE(waitFor([&] { return refusal() == "meeting_connect_failed"; })) << refusal();
  EXPECT_LT(g_get_monotonic_time() - began, 13'000'000);
  waitFor([&] { return g_get_monotonic_time() - began > 13'500'000; }, 10s);
}

TEST_F(RoomEngine, ComesBackAfterTheServerWasAwayForLong) {
  wish(false, true);
  join();
  ASSERT_TRUE(sends(false, true));
  server->act("media/restart", {{"seconds", 90}});  // until the media client has given up
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  await(local->setMicrophoneEnabled(false));
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::error; }, 60s));
  EXPECT_FALSE(room->state().isMicrophoneEnabledForDisplay());

  // As the page does.
  const auto controller = std::make_shared<RoomReconnectController>();
  controller->start();
  EXPECT_EQ(controller->state().phase, RoomReconnectStatus::Phase::reconnecting);
  server->act("media/restart");  // it is back
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }, 60s));
  EXPECT_TRUE(waitFor([&] { return controller->state().phase == RoomReconnectStatus::Phase::idle; }));
  EXPECT_FALSE(local->microphone.isOn());
}

// After 3.2, 5.1 and 8 seconds, and a little more, so that not all come back at once.
TEST_F(RoomEngine, TriesMoreAndMoreSeldomAndGivesUpInTheEnd) {
  join();
  await(room->disconnect());
  server->act("media/restart", {{"seconds", 13}});
  RoomReconnectController controller(std::chrono::seconds(12));
  std::vector<double> attempts;
  const auto began = g_get_monotonic_time();
  const auto counting = controller.listen([&](const RoomReconnectStatus& now) {
    if (now.attempt > std::ssize(attempts)) attempts.push_back((g_get_monotonic_time() - began) / 1e6);
  });
  controller.start();
  EXPECT_TRUE(waitFor([&] { return controller.state().phase == RoomReconnectStatus::Phase::exhausted; }));
  ASSERT_EQ(attempts.size(), 3u);
  EXPECT_GT(attempts[1] - attempts[0], 3.2);
  EXPECT_GT(attempts[2] - attempts[1], 5.1);
  letPass(2s);
}

// The one piece after turning off leads from the last sample to silence, and says nothing.
bool onlyFades(const media::Piece& piece) {
  return std::ranges::is_sorted(piece, std::greater{}, [](int sample) { return std::abs(sample); });
}

// Devices that one can see being open: a camera that reads one file, a microphone that reads
// another.
constexpr char kZero[] = "/dev/zero", kNoise[] = "/dev/urandom";
const Device kFilmed{.kind = Device::Kind::camera,
                     .id = "camera",
                     .name = "Camera",
                     .elements =
                         "filesrc location=/dev/zero ! rawvideoparse width=1280 height=720 format=i420 "
                         "framerate=30/1 ! identity sync=true"};
const Device kHeard{.kind = Device::Kind::microphone,
                    .id = "microphone",
                    .name = "Microphone",
                    .elements =
                        "filesrc location=/dev/urandom blocksize=960 ! rawaudioparse sample-rate=48000 "
                        "num-channels=1 ! identity sync=true"};

TEST_F(RoomEngine, OpensADeviceThatAnotherProgramIsJustLettingGo) {
  const auto lent = [&](Device device, const std::string& from, const std::string& name) {
    device.elements.replace(device.elements.find(from), from.size(), folder / name);
    return device;
  };
  lists->cameras->set({lent(kFilmed, kZero, "film")});
  lists->microphones->set({lent(kHeard, kNoise, "noise")});
  const auto capturing = local->capture();
  const auto seeing = start(local->setCameraEnabled(true)), hearing = start(local->setMicrophoneEnabled(true));
  letPass(200ms);
  std::filesystem::create_symlink(kZero, folder / "film");
  std::filesystem::create_symlink(kNoise, folder / "noise");
  await(seeing), await(hearing);
  EXPECT_TRUE(local->camera.isOn() && local->microphone.isOn());
}

int timesOpen(const char* file) {
  int count = 0;
  for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
    std::error_code gone;
    count += std::filesystem::read_symlink(entry, gone) == file;
  }
  return count;
}

// Another walk: --gtest_random_seed=N
TEST_F(RoomEngine, NothingLeavesWhatIsOffThroughTenThousandOperations) {
  const int zero = timesOpen(kZero), noise = timesOpen(kNoise);
  auto camera = kFilmed, microphone = kHeard;
  lists->cameras->set({camera});
  lists->microphones->set({microphone});
  camera.id = microphone.id = "other";
  std::atomic<bool> maySee = false, mayHear = false, fading = false;
  std::atomic<int> seen = 0, heard = 0, leaked = 0;
  const auto see = [&](const media::FramePtr&) { ++(maySee ? seen : leaked); };
  const auto blurred = local->camera.track()->processed("blurred");
  const auto effect = local->camera.track()->tap([&](const media::FramePtr& frame) { blurred->push(frame); });
  const auto look = local->camera.track()->tap(see), lookAtEffect = blurred->tap(see);
  const auto listen = local->microphone.track()->tap([&](const media::Piece& piece) {
    if (std::ranges::all_of(piece, [](int sample) { return sample == 0; })) return;
    if (mayHear)
      ++heard;
    else if (!fading.exchange(false) || !onlyFades(piece))
      ++leaked;
  });
  // Before anything that may turn them on, and after everything that turns them off.
  const auto expect = [&] {
    maySee = preMeetingPreferencesProvider()->state().cameraEnabled;
    const bool on = preMeetingPreferencesProvider()->state().micEnabled;
    if (on) fading = true;
    mayHear = on;
  };
  const auto go = [](Task<void> task) {
    spawn([](Task<void> kept) -> Task<void> {
      try {
        co_await kept;
      } catch (const std::exception&) {  // in the wrong moment, much may fail
      }
    }(std::move(task)));
  };
  join();
  std::mt19937 random(testing::UnitTest::GetInstance()->random_seed());
  const auto any = [&](int count) { return std::uniform_int_distribution(0, count - 1)(random); };
  for (int i = 0; i < 10'000; ++i) {
    const int operation = any(1000);
    if (operation < 150)
      maySee = true, go(local->setCameraEnabled(true));
    else if (operation < 300)
      go(local->setCameraEnabled(false));
    else if (operation < 450)
      mayHear = true, go(local->setMicrophoneEnabled(true));
    else if (operation < 600)
      go(local->setMicrophoneEnabled(false));
    else if (operation < 650)
      go(local->switchCameraDevice(any(2) ? "other" : "camera"));
    else if (operation < 700)
      go(local->switchMicrophoneDevice(any(2) ? "other" : "microphone"));
    else if (operation < 730)
      lists->microphones->set(any(2) ? DeviceList{kHeard} : DeviceList{kHeard, microphone});
    else if (operation < 760)
      lists->cameras->set(any(2) ? DeviceList{kFilmed} : DeviceList{kFilmed, camera});
    else if (operation < 765)
      micModeProvider()->set(any(2) ? MicMode::noiseRemoval : MicMode::originalSound);
    else if (operation < 770)
      local->reopenSound();
    else if (operation < 773)
      go(room->disconnect());
    else if (operation < 780)
      go(room->reconnectToLastMeeting());
    else if (operation < 783 && room->state().isLive())
      server->act("member/drop", {{"user", identity()}, {"forget", true}});
    else if (operation < 786 && room->state().isLive())
      server->act("member/mute", {{"user", identity()}});
    else if (operation < 788 && room->state().isLive())
      server->act("member/remove", {{"user", identity()}});
    else
      letPass(std::chrono::milliseconds(any(6)));
    expect();
    while (g_main_context_iteration(nullptr, FALSE)) expect();
  }
  EXPECT_GT(seen, 20);
  EXPECT_GT(heard, 20);
  EXPECT_EQ(leaked, 0);
  await(room->disconnect());
  EXPECT_TRUE(waitFor([&] { return timesOpen(kZero) == zero && timesOpen(kNoise) == noise; }))
      << "a device is still open";
}

}  // namespace
}  // namespace app
