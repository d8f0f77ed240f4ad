/*
 * Builds the meeting room, its mini window and its shared video from sample data. Each builder
 * first replaces the providers that the widgets read and then makes the widgets, and that order
 * has to stay. room() and miniRoom() share stateOf() and bodyOf() and keep their replacements
 * until the page is destroyed; uploadBar() and sharedVideo() hold theirs only while they build.
 */
#include "look/room.h"

#include <fstream>

#include "look/sample_server.h"
#include "providers/room/shared_media_provider.h"
#include "ui/widgets/room/controls/leave_button.h"
#include "ui/widgets/room/controls/meeting_controls_bar.h"
#include "ui/widgets/room/panels/room_panel_dock.h"
#include "ui/widgets/room/room_body.h"
#include "ui/widgets/room/room_header.h"
#include "ui/widgets/room/shared_media/upload_bar.h"

using namespace app;

// people(n) takes these from the start, so the count decides what can be seen: a camera that is
// off needs 5, the long name 7, encryption 8 and a waiting camera 9.
static const std::vector<PersonSample> kPeople = {
    {.name = "Amara Okafor", .muted = true},
    {.name = "Lucas Meyer", .speaking = true},
    {.name = "Sofía Herrera"},
    {.name = "Kenji Watanabe", .muted = true},
    {.name = "Ingrid Solberg", .camera = false, .muted = true},
    {.name = "Omar Haddad"},
    {.name = "Bartholomew Featherstonehaugh-Cholmondeley of the Northern Office", .muted = true},
    {.name = "Nadia Petrova", .camera = false, .encrypted = true},
    {.name = "Tomás Silva", .waiting = true},
    {.name = "Grace Lee", .muted = true},
};

std::vector<media::ParticipantPtr> people(int count) {
  std::vector<PersonSample> samples;
  // Names repeat after ten, but meeting() goes on numbering, so ids stay distinct: the eleventh
  // person has the first name again, the identity u10-meeting and the second of the nine faces.
  for (int i = 0; i < count; ++i) samples.push_back(kPeople[i % kPeople.size()]);
  return meeting(samples);
}

// The using-declaration makes set public here, so a sample can put in a whole state without
// joining a meeting.
struct SampleRoom : RoomNotifier {
  using RoomNotifier::set;
};

struct SamplePip : DesktopPip {
  using DesktopPip::set;
};
struct SampleWaiting : WaitingRoomParticipantsNotifier {
  using WaitingRoomParticipantsNotifier::set;
  using WaitingRoomParticipantsNotifier::WaitingRoomParticipantsNotifier;
};

/// The room that all widgets see until the page goes.
static std::shared_ptr<Subscription> replaceRoom(const RoomState& state) {
  const auto notifier = std::make_shared<SampleRoom>();
  notifier->set(state);
  // The factory hands out the one notifier filled above. The subscription sits in a shared pointer
  // so that the page's destroy handler can hold a copy and empty it, which ends the replacement.
  return std::make_shared<Subscription>(roomNotifierProvider.replace([notifier] { return notifier; }));
}

static std::shared_ptr<Subscription> replaceWaiting(const std::vector<std::string>& names) {
  std::vector<WaitingParticipant> waiting;
  // A name that starts with + gets a key with the prefix p:, any other name one with u:.
  for (const auto& name : names)
    waiting.push_back({.participantKey = (name.starts_with("+") ? "p:" : "u:") + name, .participantName = name});
  return std::make_shared<Subscription>(waitingRoomParticipantsNotifierProvider.replace([=](auto& id) {
    const auto notifier = std::make_shared<SampleWaiting>(id);
    notifier->set(waiting);
    return notifier;
  }));
}

static RoomState stateOf(const RoomSample& sample) {
  RoomState state = sample.state;
  state.participants = sample.participants;
  // A sample left at disconnected is shown as connected; connecting, reconnecting and error pass
  // through unchanged.
  if (state.phase == RoomState::Phase::disconnected) state.phase = RoomState::Phase::connected;
  return state;
}

static ui::El bodyOf(const RoomSample& sample) {
  RoomScene scene;
  scene.everybody = scene.participants = sample.participants;
  scene.raisedHands = sample.raisedHands;
  scene.whiteboard = sample.whiteboard;
  scene.sharer = activeScreenSharer(sample.participants, "");
  auto* body = new RoomBody("standup", {.showsPeople = [](auto&&) {}});
  body->show(stateOf(sample), sample.reconnect, scene, sample.speakerView);
  return body->root();
}

ui::El miniRoom(const RoomSample& sample) {
  const auto pip = std::make_shared<SamplePip>();
  pip->set(true);
  const auto mini = std::make_shared<Subscription>(desktopPipProvider.replace([pip] { return pip; }));
  const auto instead = replaceRoom(stateOf(sample));
  const auto list = replaceWaiting(sample.waiting);
  const ui::El page = ui::column(0, {ui::make<PipTitleBar>(recordingBadge().visible(sample.recording)),
                                     ui::make<PipWaitingBanner>("standup"), bodyOf(sample),
                                     ui::make<PipControlStrip>("standup", nullptr)})
                          .css("room");
  ui::on(page, "destroy", [=] { *instead = {}, *mini = {}, *list = {}; });
  return page;
}

ui::El room(const RoomSample& sample) {
  const RoomState state = stateOf(sample);
  const auto instead = replaceRoom(state), waiting = replaceWaiting(sample.waiting);
  const ui::El body = bodyOf(sample);
  const ui::El leave = ui::make<LeaveButton>("standup", nullptr);
  auto* header = new RoomHeader(leave);
  // Without people the header is left unfilled, as while joining. Speaker and time are fixed text,
  // and reconnecting follows the room's phase, not sample.reconnect.
  if (!sample.participants.empty())
    header->show({.speaker = "Lucas Meyer",
                  .time = "00:24:07",
                  .quality = media::ConnectionQuality::excellent,
                  .recording = sample.recording,
                  .reconnecting = state.phase == RoomState::Phase::reconnecting});
  const auto speaker = std::make_shared<ValueNotifier<bool>>(sample.speakerView);
  const ui::El meeting = ui::column(0, {header->root(), body, ui::make<MeetingControlsBar>("standup", speaker, leave)});
  const ui::El page = ui::row(0, {meeting.expand(), ui::make<RoomPanelDock>("standup")}).css("room");
  ui::on(page, "destroy", [=] { *instead = {}, *waiting = {}; });
  return page;
}

struct SampleUpload : SharedMediaUpload {
  using SharedMediaUpload::set;
  using SharedMediaUpload::SharedMediaUpload;
};

ui::El uploadBar(const SharedMediaUploadState& state) {
  // Capturing state by reference is enough because the subscription is local to this function. The
  // bar must therefore get its notifier while it is made below.
  const auto instead = sharedMediaUploadProvider.replace([&](auto& id) {
    const auto notifier = std::make_shared<SampleUpload>(id);
    notifier->set(state);
    return notifier;
  });
  return ui::column(0, {ui::make<UploadBar>("standup")}).css("room");
}

struct SampleMedia : SharedMediaController {
  using SharedMediaController::set;
  using SharedMediaController::SharedMediaController;
};

ui::El sharedVideo() {
  const auto instead = sharedMediaNotifierProvider.replace([&](auto& id) {
    const auto notifier = std::make_shared<SampleMedia>(id);
    notifier->set(
        {.session =
             SharedMediaSession{.provider = "file", .sourceId = "1", .title = "How we got here", .state = "paused"},
         .myChatId = "u:1"});
    return notifier;
  });
  const auto joined = replaceRoom({.phase = RoomState::Phase::connected, .meetingUuid = "standup"});
  auto& answers = sampleServer().answers;
  std::ifstream film(FILM, std::ios::binary);
  // The film is held in memory and served like any other answer. The link below joins address(),
  // which ends in /api, with /film; the server cuts /api off again and finds this entry.
  answers["/film"].assign(std::istreambuf_iterator(film), {});
  answers["/meetings/standup/shared-media/link"] = R"({"url": ")" + sampleServer().address() + R"(/film"})";
  const auto layout = new SharedMediaLayout("standup");
  layout->show({.participants = people(4)});
  return ui::row(0, {layout->root().expand(true, true)}).css("room");
}
