// Off wins, whatever else is under way: in the lobby and in the meeting.
#include "first_meeting/client.h"
#include "providers/room/room_provider.h"
#include "services/reachability_service.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using Phase = RoomState::Phase;

/// One of the user's two devices, and its button.
struct Switch {
  // This name does double duty: click() finds the button by it, and a failed check prints it.
  const char* button;
  // Decides which device list, which room flag and which local device the methods below look at.
  Device::Kind kind;
  const char* elements;
  // Pointers to members let one struct read either device's flag, as in state().*wish, without a
  // branch on kind.
  bool PreMeetingPreferences::* wish;
  bool LocalMediaState::* pending;

  // The suffix goes into the id as well as into the elements, so a device plugged in with another
  // suffix counts as another device. set() replaces the whole list, which leaves exactly one
  // device of this kind.
  void plugIn(const std::string& then = "") const {
    list().set({{.kind = kind, .id = then, .elements = elements + then}});
  }
  void pullOut() const { list().set({}); }
  bool isWanted() const { return preMeetingPreferencesProvider()->state().*wish; }
  // What the room says is being sent. isOn() asks the local device instead, and the two can differ
  // while a change is under way.
  bool isSent() const {
    const RoomState& room = roomNotifierProvider()->state();
    return kind == Device::Kind::camera ? room.isCameraEnabled() : room.isMicrophoneEnabled();
  }
  bool isPending() const { return localMediaProvider()->state().*pending; }
  bool isOn() const {
    return kind == Device::Kind::camera ? localMediaProvider()->camera.isOn() : localMediaProvider()->microphone.isOn();
  }
  ValueNotifier<DeviceList>& list() const {
    return *(kind == Device::Kind::camera ? deviceListsProvider()->cameras : deviceListsProvider()->microphones);
  }
};
constexpr Switch kMicrophone{"microphone", Device::Kind::microphone,
                             "audiotestsrc is-live=true wave=silence samplesperbuffer=480",
                             &PreMeetingPreferences::micEnabled, &LocalMediaState::microphonePending};
constexpr Switch kCamera{"camera", Device::Kind::camera, "videotestsrc is-live=true",
                         &PreMeetingPreferences::cameraEnabled, &LocalMediaState::cameraPending};

class Off : public ClientTest {
 protected:
  void SetUp() override {
    kMicrophone.plugIn(), kCamera.plugIn();
    signIn();
  }
  static const RoomState& room() { return roomNotifierProvider()->state(); }
  // Waits for the socket as well as for the user's own participant, so that tests begin with both
  // ways into the meeting open.
  void join() {
    openAt("/room/stand-up");
    ASSERT_TRUE(waitFor([] { return room().self() && webSocketNotifierProvider()->state().isConnected(); }));
  }
  // Opening takes a while, so this waits until the device runs and nothing is pending. A press
  // straight after it then meets a settled device.
  void turnOn(const Switch& device) {
    click(device.button);
    ASSERT_TRUE(waitFor([&] { return device.isOn() && !device.isPending(); })) << device.button;
  }
  /// One press, which has to be enough.
  void turnOff(const Switch& device) {
    // Nothing waits between the press and the checks: both the wish and the device have to be off
    // by the time click() returns.
    click(device.button);
    EXPECT_FALSE(device.isWanted()) << device.button;
    EXPECT_FALSE(device.isOn()) << device.button;
  }
  void takeBackWhatHangs() {
    for (const Switch& device : {kMicrophone, kCamera}) {
      // A closed valve lets no buffer through, so the source can start but never delivers
      // anything. The device thus hangs in opening while the second press comes.
      device.plugIn(" ! valve drop=true");
      click(device.button);
      ASSERT_TRUE(device.isWanted()) << device.button;
      turnOff(device);
    }
  }

  // Being a member, it is in place before SetUp() signs in and lasts as long as the fixture.
  const Subscription reachability_ =
      reachabilityServiceProvider.replace([] { return std::make_shared<ReachabilityService>(server->api()); });
};

TEST_F(Off, WinsOverADeviceThatIsStillBeingOpenedInTheLobby) {
  openAt("/room/stand-up/preview");
  ASSERT_TRUE(reads("Your camera is turned off"));
  takeBackWhatHangs();
}

TEST_F(Off, WinsOverADeviceThatIsStillBeingOpenedInTheMeeting) {
  join();
  takeBackWhatHangs();
}

TEST_F(Off, HoldsWhenTheOnlyMicrophoneComesBack) {
  join();
  turnOn(kMicrophone);
  kMicrophone.pullOut();
  // Without its device the wish stays and is pending. The next press has to withdraw that wish,
  // not just stop a running microphone.
  ASSERT_TRUE(waitFor([] { return kMicrophone.isPending(); }));
  turnOff(kMicrophone);
  kMicrophone.plugIn();
  // Watches for a whole second, as coming on by itself would take time. The press that follows
  // shows that the device that came back does work.
  EXPECT_FALSE(waitFor([] { return kMicrophone.isOn(); }, 1s));
  turnOn(kMicrophone);
}

TEST_F(Off, HoldsForWhoWritesOnInTheChat) {
  join();
  turnOn(kMicrophone);
  click("chat");
  // The focus has to be in the field before the microphone is pressed. If that press took the
  // focus along, Return would press the button again and turn the microphone on.
  ASSERT_TRUE(waitFor([&] { return find("chat-field") && gtk_widget_is_focus(find("chat-field")); }));
  turnOff(kMicrophone);
  driver::press(window, GDK_KEY_Return);
  EXPECT_FALSE(waitFor([] { return kMicrophone.isWanted(); }, 1s));
}

TEST_F(Off, IsWhatTheHostSaysAlsoWhileTheMediaServerIsAway) {
  join();
  const std::pair<const char*, ValueMap> troubles[] = {{"member/drop", {{"seconds", 3}}}, {"member/lose", {}}};
  for (const auto& [trouble, how] : troubles) {
    turnOn(kMicrophone);
    ASSERT_TRUE(waitFor([] { return room().isMicrophoneEnabled(); })) << trouble;
    server->act(trouble, how);
    // Only once the room has noticed the trouble is the mute sent, so that it falls into the gap
    // and not before it.
    ASSERT_TRUE(waitFor([] { return room().phase != Phase::connected; })) << trouble;
    server->act("member/mute");
    ASSERT_TRUE(waitFor([] { return !kMicrophone.isWanted(); })) << trouble;
    ASSERT_TRUE(waitFor([] { return room().phase == Phase::connected; }, 60s)) << trouble;
    // Coming back must not restore the microphone from before the gap.
    EXPECT_FALSE(kMicrophone.isOn()) << trouble;
  }
}

/// Who presses in this moment still saw it on.
TEST_F(Off, IsWhatBothMeanWhenTheHostIsAMomentFaster) {
  join();
  const std::tuple<Switch, const char*, ValueMap> orders[] = {
      {kMicrophone, "member/mute", {}},
      {kMicrophone, "meeting/mute-all", {}},
      {kCamera, "member/mute", {{"source", "camera"}}},
      {kCamera, "meeting/policy", {{"participantVideoOn", false}}}};
  for (const auto& [device, order, how] : orders) {
    turnOn(device), turnOff(device), turnOn(device);  // the user's own presses count at once
    // The host's order needs something to act on, so the room has to show the device as sent
    // first.
    ASSERT_TRUE(waitFor([&] { return device.isSent(); })) << order;
    server->act(order, how);
    ASSERT_TRUE(waitFor([&] { return !device.isWanted(); })) << order;
    // The wish is already gone here, so a plain toggle would turn the device on again. The press
    // has to count as off.
    turnOff(device);
    // After this pause a press means on again, which the next round's turnOn() relies on.
    letPass(1s);
  }
}

TEST_F(Off, IsWhatTheHostDecidesForAllWhileTheConnectionIsRepaired) {
  join();
  turnOn(kMicrophone), turnOn(kCamera);
  ASSERT_TRUE(waitFor([] { return room().isMicrophoneEnabled() && room().isCameraEnabled(); }));
  // The policy follows the drop at once, so it is decided while the client is away and has to be
  // caught up with after the return.
  server->act("member/drop", {{"seconds", 3}, {"forget", true}});
  server->act("meeting/policy", {{"participantAudioOn", false}, {"participantVideoOn", false}});
  ASSERT_TRUE(waitFor([] { return room().phase != Phase::connected; }));
  ASSERT_TRUE(waitFor([] { return room().phase == Phase::connected; }, 60s));
  EXPECT_TRUE(waitFor([] { return !kMicrophone.isOn() && !kCamera.isOn(); }));
  // Both decisions come in one notice, so neither hides the other.
  EXPECT_TRUE(reads("The host has disabled participant audio. The host has disabled participant video."));
}

}  // namespace
}  // namespace app
