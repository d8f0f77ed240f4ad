// Recording a meeting of the practice server, with the program's own recorder.
#include "host/local_recording.h"

#include "data/repositories/livekit_repository.h"
#include "data/repositories/meeting_repository.h"
#include "host/recorded_file.h"
#include "providers/room/local_recording_provider.h"
#include "rooms/room_engine.h"

using namespace std::chrono_literals;

namespace app {
namespace {

using Status = LocalRecordingStatus;

// Joins a meeting with permission to record, and connects the controller to the program's recorder
// through a messenger. begin() starts a recording, recorders() asks the service who is recording,
// and endedFile() waits for a recording that ended without stop().
class LocalRecording : public RoomEngine {
 protected:
  void SetUp() override {
    replaced.push_back(hostServicesProvider.replace([this] { return messenger; }));
    // Trying to reconnect is limited to five seconds, so that a test can see it given up.
    replaced.push_back(
        roomReconnectControllerProvider.replace([] { return std::make_shared<RoomReconnectController>(5s); }));
    RoomEngine::SetUp();
    recording = localRecordingControllerProvider();
    // The scene is asked for anew through this function, so people who come later are in it too.
    filming = recording->film([this] {
      const auto& people = room->state().participants;
      return RecordingSceneInput{.participants = people, .visible = people};
    });
    join();
    ASSERT_TRUE(room->state().isLive());
    allow();
  }
  void TearDown() override {
    // Stopped first, while the room and the messenger are still there; only then are the scene and
    // the controller let go. Tests that have already stopped it come through here as well.
    await(recording->stop());
    filming = {};
    recording.reset();
    RoomEngine::TearDown();
  }

  void allow() { server->act("member/may-record", {{"user", identity()}}); }
  /// Whom the others see recording.
  std::vector<std::string> recorders() const {
    // Uses the token that begin() took from the room, so begin() has to come first. It stays
    // usable for this question after the recording has ended.
    const auto state =
        await(meetingRepositoryProvider()->localRecordingState({.meetingId = "stand-up", .chatToken = chatToken}));
    std::vector<std::string> identities;
    for (const auto& recorder : state.value().recording) identities.push_back(recorder.livekitIdentity);
    return identities;
  }
  Result<> begin(const std::string& title = "Stand-up") {
    chatToken = room->state().token->chatToken.value_or("");
    auto begun = await(recording->start("stand-up", title));
    if (!begun) g_message("not recording: %s", begun.error().message.c_str());
    return begun;
  }
  /// The file of a recording that ended without a control, once the user can be told.
  std::string endedFile() const {
    const auto& ended = endedRecordingProvider()->state();
    // The state is held by reference, so the wait sees it change. Empty if nothing has ended
    // within 20 seconds.
    return waitFor([&] { return ended.has_value(); }, 20s) ? ended->path : "";
  }
  bool isIdle() const {
    return waitFor([&] { return recording->state() == Status::idle; });
  }

  // Held by pointer because the host's recorder, made from it below, takes a shared one.
  std::shared_ptr<Messenger> messenger = std::make_shared<Messenger>();
  std::optional<zunaro::LocalRecording> host{std::in_place, messenger};
  std::shared_ptr<LocalRecordingController> recording;
  Subscription filming;
  std::string chatToken;
};

TEST_F(LocalRecording, ShowsEverybodyAndSaysHowLongItIs) {
  // The size is checked before the second person is looked at. With that camera there, the file
  // has somebody else to show.
  ASSERT_TRUE(waitFor([&] {
    const auto& people = room->state().participants;
    return people.size() > 1 && people[1]->find(Source::camera);
  }));
  const auto now = [] { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()); };
  // The clock is read on both sides of each step, since nobody knows when within it the recorder
  // really starts or pauses.
  const auto asked = now();
  ASSERT_TRUE(begin());
  const auto began = now();
  EXPECT_EQ(recording->state(), Status::recording);
  EXPECT_EQ(recorders(), std::vector{identity()});
  letPass(3s);
  const auto pausing = now();
  EXPECT_TRUE(await(recording->pause()));
  const auto paused = now();
  EXPECT_EQ(recording->state(), Status::paused);
  letPass(2s);
  const auto resuming = now();
  EXPECT_TRUE(await(recording->resume()));
  const auto path = await(recording->stop());
  ASSERT_TRUE(path) << path.error().message;
  // On a busy machine, each step takes a while.
  const double length = std::stod(recorded::probe(*path, "v:0", "format=duration"));
  // It surely ran from began to pausing, and at most from asked to paused and from resuming to the
  // end. With asked 0, began 1, pausing 4, paused 4.5, resuming 6.5 and the end at 7.5, the length
  // must lie between 2.7 and 5.8; with the pause recorded too it would be longer.
  EXPECT_GT(length, (pausing - began).count() - 0.3);
  EXPECT_LT(length, (paused - asked + now() - resuming).count() + 0.3);
  EXPECT_TRUE(waitFor([&] { return recorders().empty(); }));

  // Nobody's camera is on screen here; in the file there are people all the same.
  const auto people = room->state().participants.size();
  ASSERT_GE(people, 2u);
  // Where a person is to be found depends on how many there are, so the height of the point looked
  // at does too.
  const auto colours = recorded::middles(*path, 960, people <= 2 ? 360 : 180);
  ASSERT_GT(colours.size(), 30u);
  const auto last = colours.back();
  // In a grey point all three parts are equal; a difference between them shows that there is a
  // colour.
  EXPECT_FALSE(last.r == last.g && last.g == last.b) << int(last.r);
  std::filesystem::remove(*path);
}

TEST_F(LocalRecording, BeginsWithNobodyOfTheLastMeeting) {
  ASSERT_TRUE(begin());
  letPass(1s);
  std::filesystem::remove(*await(recording->stop()));
  // Takes the place of the scene from SetUp(), so the second recording has nobody to show.
  filming = recording->film([] { return RecordingSceneInput(); });
  ASSERT_TRUE(begin());
  letPass(1s);
  const auto path = await(recording->stop());
  ASSERT_TRUE(path) << path.error().message;
  // Holds for each picture from the first on, so nothing left over from the recording before may
  // appear even briefly.
  for (const auto& [r, g, b] : recorded::middles(*path, 960)) EXPECT_NEAR(g, 0x12, 2);
  // ASSERT instead of EXPECT, so that a noisy file stops at its first loud sample and does not
  // report thousands.
  for (const int16_t sample : recorded::sound(*path)) ASSERT_NEAR(sample, 0, 50);
  std::filesystem::remove(*path);
}

TEST_F(LocalRecording, EndsWithTheMeetingAlsoWhileItStarts) {
  ASSERT_TRUE(begin());
  letPass(500ms);
  // There is no stop() here: leaving the meeting has to end the recording and still leave a file
  // with pictures in it.
  await(room->disconnect());
  ASSERT_TRUE(isIdle());
  EXPECT_FALSE(recorded::middles(endedFile()).empty());
  join();
  allow();
  EXPECT_TRUE(recorders().empty());

  const auto starting = start(recording->start("stand-up", "Stand-up"));
  // The state changes before the start has been awaited, so the stop below meets a recording that
  // is only beginning.
  EXPECT_EQ(recording->state(), Status::starting);
  await(recording->stop());
  // How the interrupted start ends is left open; what counts is that it ends and that nobody is
  // listed as recording.
  await(starting);
  EXPECT_TRUE(isIdle());
  EXPECT_TRUE(waitFor([&] { return recorders().empty(); }));
  EXPECT_TRUE(begin());  // nothing is in its way
}

TEST_F(LocalRecording, IsAnnouncedAgainAfterALostConnection) {
  ASSERT_TRUE(begin());
  server->act("member/drop", {{"user", identity()}, {"forget", true}});
  // Both phases are awaited, one after the other. Waiting for connected alone could succeed before
  // the loss has been noticed.
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }));
  // The list comes from the service, so the name is there only if the recording has been announced
  // to it. That may happen a little after the connection is back.
  EXPECT_TRUE(waitFor([&] { return recorders() == std::vector{identity()}; }));
  EXPECT_EQ(recording->state(), Status::recording);
}

TEST_F(LocalRecording, GoesOnUntilNobodyTriesToComeBack) {
  ASSERT_TRUE(begin());
  server->act("member/lose", {{"user", identity()}});
  // Unlike a dropped line, this loss is not repaired by the room itself: it ends in an error, and
  // the controller has to be started.
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::error; }));
  roomReconnectControllerProvider()->start();  // as the page does
  letPass(500ms);
  EXPECT_EQ(recording->state(), Status::recording);
  ASSERT_TRUE(waitFor([&] { return room->state().isLive(); }));
  EXPECT_TRUE(waitFor([&] { return recorders() == std::vector{identity()}; }));

  server->act("member/lose", {{"user", identity()}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::error; }));
  // Six seconds of silence outlast the five that SetUp() allows, so this attempt must fail, and
  // that is what ends the recording.
  server->act("rest/silence", {{"seconds", 6}});
  roomReconnectControllerProvider()->start();
  EXPECT_FALSE(recorded::middles(endedFile()).empty());
  EXPECT_EQ(roomReconnectControllerProvider()->state().phase, RoomReconnectStatus::Phase::exhausted);
  EXPECT_EQ(recording->state(), Status::idle);
}

TEST_F(LocalRecording, EndsAtOnceWhenTheMeetingIsOpenedElsewhere) {
  ASSERT_TRUE(begin());
  // The same guest asks for a seat from another device and takes the meeting over, which puts this
  // one out.
  const LiveKitTokenRequest request{.participantName = "Anna",
                                    .guestParticipantId = storageServiceProvider()->getOrCreateGuestParticipantId(),
                                    .deviceId = "another",
                                    .takeover = true};
  const auto seat = await(LiveKitRepository().generateToken("stand-up", request, "")).value();
  const auto there = media::Room::create({});
  await(there->connect(seat.wsUrl, seat.accessToken, 60s));
  ASSERT_TRUE(waitFor([&] { return refusal() == "duplicate_meeting_session"; })) << refusal();
  EXPECT_TRUE(isIdle());
  EXPECT_FALSE(endedFile().empty());
}

TEST_F(LocalRecording, MayEndByItselfWhileItIsAnnouncedAgain) {
  const recorded::Ffmpeg ffmpeg;
  // Set before begin() and removed right after it, so that this recording alone uses the given
  // program, which the test can then send signals to.
  setenv("QARN_FFMPEG", ffmpeg.path.c_str(), true);
  ASSERT_TRUE(begin());
  unsetenv("QARN_FFMPEG");
  server->act("member/drop", {{"user", identity()}, {"forget", true}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::reconnecting; }));
  // The service does not answer for three seconds, so the new announcement is still open when the
  // recorder is killed below.
  server->act("rest/silence", {{"seconds", 3}});
  ASSERT_TRUE(waitFor([&] { return room->state().phase == Phase::connected; }));
  ASSERT_TRUE(ffmpeg.signal(SIGKILL));
  ASSERT_TRUE(isIdle());
  // Waits until the silence is over. The late announcement may get through by then, and must not
  // leave the user listed as recording.
  letPass(3s);
  EXPECT_TRUE(waitFor([&] { return recorders().empty(); }));
}

TEST_F(LocalRecording, EverybodyKnowsWhenTheDiskIsFull) {
  // The shell limits the size of files the program may write. With the signal XFSZ ignored, a
  // write beyond the limit fails with an error, as on a full disk, and does not kill the program.
  const recorded::Ffmpeg ffmpeg("trap '' XFSZ; ulimit -f 400");
  setenv("QARN_FFMPEG", ffmpeg.path.c_str(), true);
  ASSERT_TRUE(begin());
  unsetenv("QARN_FFMPEG");
  // Comes first because it waits for the recording to end; the next line reads that state without
  // checking that there is one.
  const std::string file = endedFile();
  EXPECT_EQ(endedRecordingProvider()->state()->why, EndedRecording::Why::failed);
  EXPECT_EQ(recording->state(), Status::idle);
  EXPECT_TRUE(waitFor([&] { return recorders().empty(); }));
  EXPECT_FALSE(recorded::middles(file).empty());
  std::filesystem::remove(file);
}

TEST_F(LocalRecording, ARefusalLeavesNothing) {
  // Takes back the permission that SetUp() has given.
  server->act("member/may-record", {{"user", identity()}, {"on", false}});
  const auto begun = begin();
  ASSERT_FALSE(begun);
  EXPECT_EQ(begun.error().message, "The host has not allowed you to record.");
  EXPECT_EQ(recording->state(), Status::idle);
  // The user is not in this meeting, so it cannot be recorded from here.
  EXPECT_FALSE(await(recording->start("another meeting", "")));
}

TEST_F(LocalRecording, TakesEveryTitle) {
  std::string bengali;
  // The letter takes three bytes in UTF-8, so the title has 765. A file name on the usual Linux
  // file systems may have 255, so the title cannot go into it whole.
  for (int i = 0; i < 255; ++i) bengali += "ক";
  ASSERT_TRUE(begin(bengali));
  letPass(500ms);
  const auto path = await(recording->stop());
  ASSERT_TRUE(path) << path.error().message;
  EXPECT_TRUE(std::filesystem::exists(*path));

  const auto nameOf = [](const char* title) {
    const auto name = LocalRecordingController::suggestedFileName(title);
    // Cuts off the time at the end, which differs from run to run but has a fixed length.
    return name.substr(0, name.size() - std::string(" 2025-03-04 09.05.07").size());
  };
  // Nothing usable is left of this title, so a general name takes its place.
  EXPECT_EQ(nameOf("::"), "Meeting");
  // The slash becomes a space. The three signs after "plan" together become one, which with the
  // space already there makes two. The two spaces before "plan" stay, and the line break at the
  // end goes.
  EXPECT_EQ(nameOf("../a  plan?*: now\n"), ".. a  plan  now");
}

}  // namespace
}  // namespace app
