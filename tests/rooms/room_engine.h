// A room engine in a meeting of the practice server, with a test camera and microphone.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>

#include "data/repositories/livekit_repository.h"
#include "providers/room/room_provider.h"
#include "providers/room/room_reconnect_controller.h"
#include "services/reachability_service.h"
#include "support/await.h"
#include "support/device.h"
#include "support/practice_server.h"
#include "support/temp_folder.h"

namespace app {

using media::Source;
using Phase = RoomState::Phase;

inline const Device kCamera{.kind = Device::Kind::camera,
                            .id = "camera",
                            .name = "Camera",
                            .elements = "videotestsrc is-live=true pattern=ball"};
inline const Device kMicrophone{.kind = Device::Kind::microphone,
                                .id = "microphone",
                                .name = "Microphone",
                                .elements = "audiotestsrc is-live=true wave=white-noise samplesperbuffer=480"};

/// Somebody else in the meeting, without an engine, who hears one other.
struct Other {
  explicit Other(const std::string& name) {
    const LiveKitTokenRequest request{.participantName = name, .guestParticipantId = name, .deviceId = name};
    seat = await(LiveKitRepository().generateToken("stand-up", request, "")).value();
    await(room->connect(seat.wsUrl, seat.accessToken));
  }
  const media::Publication* find(const std::string& identity, Source source) const {
    for (const auto& who : room->participants())
      if (who->identity == identity) return who->find(source);
    return nullptr;
  }
  bool arrives(const std::string& identity, Source source) {
    letPass(std::chrono::milliseconds(300));  // what was sent before is still on its way
    return waitFor([&] {
      const auto* sent = find(identity, source);
      if (sent) room->want(sent->sid, true);
      return sent && sent->arrived();
    });
  }
  bool sees(const std::string& identity) {
    if (!arrives(identity, Source::camera)) return false;
    std::atomic<int> pictures = 0;
    const auto tap = find(identity, Source::camera)->video->tap([&](const media::FramePtr&) { ++pictures; });
    return waitFor([&] { return pictures > 5; });
  }
  bool hears(const std::string& identity, std::chrono::milliseconds limit = std::chrono::seconds(20)) {
    if (!arrives(identity, Source::microphone)) return false;
    std::atomic<int> loud = 0;
    const auto tap = find(identity, Source::microphone)->audio->tap([&](const media::Piece& piece) {
      loud += std::ranges::max(piece) > 500;
    });
    return waitFor([&] { return loud > 5; }, limit);
  }
  /// For the next second.
  bool hearsNothingFrom(const std::string& identity) {
    return !find(identity, Source::microphone) || !hears(identity, std::chrono::seconds(1));
  }
  bool seesMuted(const std::string& identity, bool muted) {
    return waitFor([&] {
      const auto* sent = find(identity, Source::microphone);
      return sent && sent->muted == muted;
    });
  }
  LiveKitTokenResponse seat;
  std::vector<media::DataPacket> received;
  std::shared_ptr<media::Room> room =
      media::Room::create({.data = [this](const media::DataPacket& packet) { received.push_back(packet); }});
};

class RoomEngine : public testing::Test {
 protected:
  static void SetUpTestSuite() { server = std::make_unique<PracticeServer>(); }
  static void TearDownTestSuite() { server.reset(); }
  void SetUp() override {
    replaced.push_back(secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); }));
    replaced.push_back(storageServiceProvider.replace(
        [this] { return std::make_shared<StorageService>(folder / "preferences.json"); }));
    replaced.push_back(httpClientProvider.replace(
        [] { return std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = server->api(), .log = false}); }));
    replaced.push_back(
        reachabilityServiceProvider.replace([] { return std::make_shared<ReachabilityService>(server->api()); }));
    lists = deviceListsProvider();
    lists->cameras->set({kCamera});
    lists->microphones->set({kMicrophone});
    micModeProvider()->set(MicMode::originalSound);  // noise must not be suppressed here
    local = localMediaProvider();
    room = roomNotifierProvider();
  }
  void TearDown() override {
    if (const auto other = room->state().otherScreenSharer()) {  // else nobody could share in the next test
      server->act("member/share", {{"user", other->identity}, {"on", false}});
      EXPECT_TRUE(waitFor([&] { return !room->state().otherScreenSharer(); }));  // it takes a moment
    }
    await(room->disconnect());
    room.reset(), local.reset(), lists.reset();
    while (!replaced.empty()) replaced.pop_back();  // each puts back what it found
    releaseKept();
    if (!HasFailure()) return;
    server->tellLastCalls();
    server->act("reset");  // whoever is left over would disturb the next test
  }

  void join(const std::string& meeting = "stand-up") {
    await(room->connect({.meetingUuid = meeting, .participantName = "Anna"}));
  }
  void wish(bool camera, bool microphone) {
    preMeetingPreferencesProvider()->update([&](auto& wishes) {
      wishes.cameraEnabled = camera;
      wishes.micEnabled = microphone;
    });
  }
  bool sends(bool camera, bool microphone) const {
    return waitFor(
        [&] { return room->state().isCameraEnabled() == camera && room->state().isMicrophoneEnabled() == microphone; });
  }
  /// For after a broken connection. What the media client gives up is joined anew: as by the meeting's page, and for as
  /// long.
  bool comesBack(const std::function<bool()>& isReady = [] { return true; }) const {
    const auto controller = roomReconnectControllerProvider();
    const auto isBack = [&] {
      if (room->state().phase == Phase::error) controller->start();
      return room->state().phase == Phase::connected && isReady();
    };
    return waitFor(isBack, std::chrono::minutes(1));
  }
  std::string identity() const { return room->state().token->participantId.value(); }
  /// Whether picture and sound of somebody else come in from now on. Their camera is on screen.
  bool seesAndHears(const std::string& identity, std::chrono::milliseconds limit = std::chrono::seconds(20)) const {
    const auto sent = [&](Source source) {
      const auto who = room->state().find(identity);
      const auto* publication = who ? who->find(source) : nullptr;
      return publication && publication->arrived() ? publication : nullptr;
    };
    const auto show = [&] {
      if (const auto who = room->state().find(identity)) room->updateVideoSubscriptions({who->sid});
      return sent(Source::camera) && sent(Source::microphone);
    };
    if (!waitFor(show, limit)) return false;
    std::atomic<int> pictures = 0, loud = 0;
    const auto seeing = sent(Source::camera)->video->tap([&](const media::FramePtr&) { ++pictures; });
    const auto hearing =
        sent(Source::microphone)->audio->tap([&](const media::Piece& piece) { loud += std::ranges::max(piece) > 100; });
    return waitFor([&] { return pictures > 5 && loud > 5; }, limit);
  }
  std::string refusal() const { return room->state().failure.value_or(ApiException()).code; }

  static inline std::unique_ptr<PracticeServer> server;
  const TempFolder folder;
  std::vector<Subscription> replaced;
  std::shared_ptr<DeviceLists> lists;
  std::shared_ptr<LocalMedia> local;
  std::shared_ptr<RoomNotifier> room;
};

}  // namespace app
