// Recording by the service, as its controls show it.
#include "providers/room/meeting_recording_provider.h"

#include "rooms/room_engine.h"

using namespace std::chrono_literals;

namespace app {
namespace {

using enum RecordControl;

TEST(RecordControl, FollowsTheMeetingThePlanAndTheHostsPermission) {
  // A host with all that recording in the cloud needs; the cases below differ from this by the
  // flags they name.
  const RecordRights host{.isInside = true,
                          .isHost = true,
                          .planHasCloud = true,
                          .planHasLocal = true,
                          .isLoaded = true,
                          .isStarted = true};
  const auto with = [](RecordRights rights, std::initializer_list<bool RecordRights::*> changes) {
    // Turns each named flag round in a copy of the rights: one that was set is taken away, one
    // that was not is added.
    for (const auto change : changes) rights.*change = !(rights.*change);
    return resolveRecordControl(rights);
  };
  using R = RecordRights;
  EXPECT_EQ(with(host, {}), cloud);
  EXPECT_EQ(with(host, {&R::isInside}), hidden);
  EXPECT_EQ(with(host, {&R::isStarted}), hidden);
  EXPECT_EQ(with(host, {&R::prefersLocal}), local);
  // Recording locally does not need the meeting to be started, while recording in the cloud does.
  EXPECT_EQ(with(host, {&R::prefersLocal, &R::isStarted}), local);
  EXPECT_EQ(with(host, {&R::prefersLocal, &R::isLoaded}), hidden);
  // The preference is only a wish: if the plan has no local recording, the cloud is offered.
  EXPECT_EQ(with(host, {&R::prefersLocal, &R::planHasLocal}), cloud);
  EXPECT_EQ(with(host, {&R::planHasCloud}), local);
  EXPECT_EQ(with(host, {&R::planHasCloud, &R::planHasLocal}), hidden);

  // A plan with cloud recording gives a guest nothing. The permission alone brings the local
  // control, even without planHasLocal.
  const RecordRights guest{.isInside = true, .planHasCloud = true, .isLoaded = true, .isStarted = true};
  EXPECT_EQ(with(guest, {}), hidden);
  EXPECT_EQ(with(guest, {&R::isPermitted}), local);
  EXPECT_EQ(with(guest, {&R::isPermitted, &R::isLoaded}), hidden);
}

// Makes the user a co-host and waits until the room knows it, since the cloud control is not
// offered to a mere guest.
struct CloudRecording : RoomEngine {
  void SetUp() override {
    RoomEngine::SetUp();
    join();
    server->act("member/co-host", {{"user", identity()}});
    EXPECT_TRUE(waitFor([&] { return isEffectiveHost(room->state(), {}); }));
  }
};

TEST_F(CloudRecording, CountsAtOnceAndUntilTheServiceSaysOtherwise) {
  const auto recording = meetingRecordingProvider("stand-up");
  ASSERT_TRUE(waitFor([&] { return recording->state().control == cloud; }));
  // Not awaited, so the next lines see the state between the press and the answer: active for the
  // cloud control, but not yet counted as a recording.
  const auto starting = start(recording->start());
  EXPECT_TRUE(recording->state().isBusy() && recording->state().isCloudActive());
  EXPECT_FALSE(recording->state().isAnyActive());  // it may never begin
  EXPECT_TRUE(await(starting));
  ASSERT_TRUE(waitFor([&] { return recording->state().inCloud; }));
  EXPECT_FALSE(recording->state().isBusy());

  // One call fails: the first stop is refused and the second goes through.
  server->act("rest/fail", {{"call", "POST /meetings/{m}/livekit/recording/stop"}});
  const auto stopping = start(recording->stop());
  // Shown as stopped at once. The refusal then has to bring the recording back, since it is still
  // running.
  EXPECT_FALSE(recording->state().isAnyActive());
  EXPECT_FALSE(await(stopping));
  EXPECT_TRUE(recording->state().isAnyActive());
  EXPECT_TRUE(await(recording->stop()));
  EXPECT_TRUE(waitFor([&] { return !recording->state().isAnyActive() && !recording->state().isBusy(); }));
}

TEST_F(CloudRecording, IsNotAwaitedForEver) {
  // A notifier of its own with a patience of one second, so the test need not sit through the
  // usual one.
  const auto recording = std::make_shared<MeetingRecordingNotifier>("stand-up", 1s);
  // Five seconds of silence are longer than that patience, and also than the four seconds in which
  // giving up is awaited below.
  server->act("rest/silence", {{"seconds", 5}});
  const auto starting = start(recording->start());
  EXPECT_TRUE(recording->state().isCloudActive());
  EXPECT_TRUE(waitFor([&] { return !recording->state().isCloudActive(); }, 4s));
  EXPECT_TRUE(recording->state().neverBegan);
  // Giving up is not final: when the service reports the recording after all, it counts and can be
  // stopped.
  EXPECT_TRUE(waitFor([&] { return recording->state().isAnyActive(); }));  // it was only late
  EXPECT_TRUE(await(recording->stop()));
}

}  // namespace
}  // namespace app
