#include "ui/pages/lobby/pre_meeting_page.h"

#include "core/utils/text.h"
#include "core/utils/uri.h"
#include "data/repositories/meeting_repository.h"
#include "providers/app_router.h"
#include "providers/plan_limits_provider.h"
#include "toolkit/widgets/long_text.h"
#include "ui/pages/lobby/lobby_columns.h"
#include "ui/widgets/auth/auth_form_kit.h"
#include "ui/widgets/common/plan_limit_dialog.h"
#include "ui/widgets/room/device_notices.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/settings/device_select.h"
#include "ui/widgets/settings/device_settings_dialog.h"
#include "ui/widgets/shell/brand_picture.h"

using namespace ui;

namespace app {

static std::string refusalText(const std::string& reason) {
  if (reason == "LINK_EXPIRED") return texts.room_linkExpired;
  if (reason == "CANCELLED") return texts.meeting_hasBeenCancelled;
  return reason == "NOT_FOUND" ? texts.meeting_notFoundCheckId : texts.room_cantJoinTitle;
}

/// If the chosen microphone would hear the chosen speakers: a pair that belongs to the same hardware.
static std::optional<std::pair<Device, Device>> audioSplitFix(const DeviceLists& devices, const LocalMediaState& used,
                                                              const PreMeetingPreferences& wishes) {
  const bool bothChosen = wishes.micDeviceId && wishes.audioOutputDeviceId && used.microphone && used.speakers;
  if (!bothChosen || !DeviceService::isLoudspeaker(*used.speakers)) return std::nullopt;
  if (DeviceService::sameAudioHardware(*used.microphone, *used.speakers)) return std::nullopt;
  const auto pair = DeviceService::matchedAudioPair(devices.microphones->state(), devices.speakers->state());
  const bool isInUse = pair && pair->first == *used.microphone && pair->second == *used.speakers;
  return isInUse ? std::nullopt : pair;
}

PreMeetingPage::PreMeetingPage(std::string meetingId, bool starting, PageExtra typed,
                               std::chrono::milliseconds patience)
    : id_(std::move(meetingId)), starting_(starting), meetings_(meetingRepositoryProvider()) {
  if (const auto* known = typed.as<ValueMap>()) typed_ = *known;
  // Nobody is seen or heard by surprise, whatever was on in the last meeting.
  wishes_->update([](auto& wishes) { wishes.cameraEnabled = wishes.micEnabled = false; });
  setRoot(
      column(0, {scroll(loadingStateView(texts.room_preparingDevices, texts.room_checkingDeviceAccess)).css("late")})
          .css("lobby")
          .role(ATK_ROLE_PANEL)
          .label(texts.room_audioVideoSettings));
  // Nor with a background that the plan no longer includes.
  watch(root(), planKeepsSavedBackgroundProvider(), [this](bool keeps) {
    const auto effect = keeps ? backgroundEffectServiceProvider()->loadSavedEffect() : BackgroundEffect();
    wishes_->update([&](auto& wishes) { wishes.backgroundEffect = effect; });
  });
  spawn(prepare(patience));
}

Task<void> PreMeetingPage::prepare(std::chrono::milliseconds patience) {
  co_await leaveOtherRoom();
  const auto reason = start(within(patience, meetings_->checkJoinability(id_)));
  const auto meeting = start(within(patience, meetings_->validateJoinToken(id_)));
  const auto refused = co_await reason;
  if (refused && *refused) co_return showRefusal(**refused);
  const auto found = co_await meeting;
  if (found && *found) meeting_ = **found;
  if (meeting_ && !meeting_->meetingPassword.value_or("").empty())
    typed_.try_emplace("passcode", *meeting_->meetingPassword);  // somebody who may know it needn't type it
  const UserModel* user = authNotifierProvider()->state().user();
  isHost_ = user && meeting_ && meeting_->isHost(user->id);
  co_await devices_->found();
  showLobby();
  prewarm();
}

Task<void> PreMeetingPage::leaveOtherRoom() {
  if (room_->state().isLive() || room_->state().phase == RoomState::Phase::connecting) co_await room_->disconnect();
}

/// Prepares the way into the meeting, if the user can go in at once.
void PreMeetingPage::prewarm() {
  if (!isStarted() || (meeting_->waitingRoomEnabled && !isHost_)) return;
  const auto text = [this](const char* key) -> std::optional<std::string> {
    const auto found = typed_.find(key);
    const auto* value = found == typed_.end() ? nullptr : found->second.as<std::string>();
    return value && !value->empty() ? std::optional(*value) : std::nullopt;
  };
  room_->prewarm({.meetingUuid = id_, .passcode = text("passcode"), .participantName = text("name")});
}

void PreMeetingPage::showRefusal(const std::string& reason) {
  root().clear().add(scroll(errorStateView({.title = texts.room_cantJoinTitle,
                                            .message = refusalText(reason),
                                            .retryLabel = texts.commonGoBack,
                                            .onRetry = [] { appRouterProvider()->popOrGo("/home"); }})));
}

void PreMeetingPage::showLobby() {
  followLayout(root(), [this](bool isWide) { showForm(isWide); });
  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), wishes_, follow);
  watch(root(), media_, follow);
  for (const auto& list : {devices_->cameras, devices_->microphones, devices_->speakers}) watch(root(), list, follow);
  tellAboutDevices(root());
  capturing_ = media_->capture();
}

void PreMeetingPage::showForm(bool isWide) {
  const bool takesKeyboard =
      !preview_ || gtk_container_get_focus_child(root().as<GtkContainer>());  // not from a dialog
  preview_ = new CameraPreview(
      isWide, [this] { spawn(toggleMicrophone()); }, [this] { spawn(toggleCamera()); },
      [this] { openDeviceSettings(); });
  notice_ = El(paragraph("", "lobby-notice")).role(ATK_ROLE_ALERT).id("device-notice").visible(false);
  splitNotice_ = usePair_ = nullptr;
  const bool starts = isHost_ && (starting_ || !isStarted());
  const El cancel = authOutlineButton(texts.commonCancel, [] { appRouterProvider()->popOrGo("/home"); }).id("cancel");
  const std::string name = starts ? texts.meeting_startMeeting : texts.room_join;
  const El enter = authFlatPrimaryButton(name, [this] { return join(); }).id("join");
  if (meeting_ && !trimmed(meeting_->title).empty())
    enter.label(name + ": " + meeting_->title);  // the wide form shows it nowhere
  const El form = isWide ? wideForm(enter, cancel) : narrowForm(enter, cancel);
  root().clear().css("narrow", !isWide).add(scroll(form.css("lobby-content").align(kFill, kCenter)));
  refresh();
  if (takesKeyboard) enter.focus();
}

El PreMeetingPage::wideForm(El enter, El cancel) {
  usePair_ =
      pressable(paragraph(""), "", "link", [this] { return useMatchedAudioPair(); }).id("use-pair").align(kStart);
  splitNotice_ = column(4, {paragraph(texts.room_audioSplitWarning), usePair_}).css("lobby-notice");
  const El card = column(16, {text(texts.room_audioVideoSettings, "strong"), make<DeviceSelect>(Device::Kind::camera),
                              make<DeviceSelect>(Device::Kind::microphone), make<DeviceSelect>(Device::Kind::speaker),
                              splitNotice_, spacer(), halves(12, cancel, enter)})
                      .css("lobby-card");
  const El logo = brandPicture("login_logo.svg", -1, 51).css("lobby-logo").align(kCenter);
  watch(logo, windowSize(), [logo](Size window) { logo.visible(window.height >= 680); });
  return limitWidth(1106, column(20, {logo, notice_, make<LobbyColumns>(preview_->root(), card)}));
}

El PreMeetingPage::narrowForm(El enter, El cancel) {
  const std::string name = meeting_ ? trimmed(meeting_->title) : "";
  const El title = inLines(2, paragraph(name.empty() ? texts.room_chooseAvOption : name, "lobby-title"));
  const El settings = pressable(row(8, {icon("settings", 18), text(texts.room_deviceSettings)}),
                                texts.room_deviceSettings, "lobby-settings", [this] { openDeviceSettings(); });
  const El form = limitWidth(560, column(8, {title, notice_, preview_->root(), preview_->switches(), enter, cancel,
                                             settings.id("open-device-settings").align(kCenter)}));
  const auto fit = [form, preview = preview_](auto&&...) {
    const Size window = windowSize()->state();
    if (gtk_widget_get_mapped(form)) preview->giveWay(measure(form, window.width).height - window.height);
  };
  watch(form, windowSize(), fit);
  on(form, "map", fit);
  on(notice_, "notify::visible", fit);
  return form;
}

void PreMeetingPage::refresh() {
  const PreMeetingPreferences& wishes = wishes_->state();
  const LocalMediaState& used = media_->state();
  preview_->show(wishes, used, !mayUse(&MeetingModel::participantAudioOn), !mayUse(&MeetingModel::participantVideoOn));

  if (wishes.cameraEnabled) cameraFailed_ = false;
  const bool noMicrophone = devices_->microphones->state().empty();
  const std::string notice = !used.camera ? (noMicrophone ? texts.room_noCameraOrMic : texts.room_noCameraAudioOnly)
                                          : (cameraFailed_ ? texts.room_cameraUnavailableAudioOnly : "");
  notice_.text(notice).visible(!notice.empty());
  if (!splitNotice_) return;
  const auto pair = audioSplitFix(*devices_, used, wishes);
  splitNotice_.visible(pair.has_value());
  if (!pair) return;
  usePair_.text(
      texts.room_audioSplitUseMatched(DeviceService::displayLabel(pair->first, devices_->microphones->state()),
                                      DeviceService::displayLabel(pair->second, devices_->speakers->state())));
}

// ---- What the user wants

Task<void> PreMeetingPage::toggleMicrophone() {
  if (!mayUse(&MeetingModel::participantAudioOn)) co_return showAppToast(root(), texts.room_audioDisabledByHost);
  co_await runRoomAction(*this, media_->toggleMicrophone(), texts.room_unableToUpdateMicrophone);
}

Task<void> PreMeetingPage::toggleCamera() {
  if (!mayUse(&MeetingModel::participantVideoOn)) co_return showAppToast(root(), texts.room_videoDisabledByHost);
  if (devices_->cameras->state().empty()) co_return showAppToast(root(), texts.room_cameraUnavailableAudioOnly);
  try {
    co_await media_->toggleCamera();
  } catch (const media::DeviceError&) {
    cameraFailed_ = true;
    refresh();  // the notice says so
  }
}

Task<void> PreMeetingPage::useMatchedAudioPair() {
  const auto pair = audioSplitFix(*devices_, media_->state(), wishes_->state());
  if (!pair) co_return;
  co_await runRoomAction(*this, media_->switchMicrophoneDevice(pair->first.id), texts.room_deviceSwitchFailed);
  co_await media_->switchAudioOutputDevice(pair->second.id);
}

void PreMeetingPage::openDeviceSettings() {
  showDeviceSettings(root(), {.camera = mayUse(&MeetingModel::participantVideoOn),
                              .microphone = mayUse(&MeetingModel::participantAudioOn)});
}

Task<void> PreMeetingPage::join() {
  if (isHost_ && !isStarted()) {
    const auto started = co_await meetings_->startMeeting(id_);
    if (!started) co_return showStartFailure(root(), started.error());
  }
  const bool waits = !isHost_ && (!isStarted() || meeting_->waitingRoomEnabled);
  roomReentryGuardProvider()->allowRejoin(id_);
  appRouterProvider()->go("/room/" + encodeUriComponent(id_) + (waits ? "/waiting" : ""), typed_);
}

}  // namespace app
