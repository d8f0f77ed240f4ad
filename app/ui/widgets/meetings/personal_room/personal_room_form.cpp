/*
 * Lets users edit their personal room in a form that works on a draft. Opening it fetches the
 * room, builds a PersonalRoomSettings from it and shows the fields; each change goes into the
 * draft through edit(), and watches on the draft show or hide fields and errors. Saving hands the
 * draft over, and on success the caller is told before the form closes. While a save is running
 * the form doesn't close through leave().
 */
#include "ui/widgets/meetings/personal_room/personal_room_form.h"

#include "data/repositories/meeting_repository.h"
#include "providers/meetings/meeting_rights.h"
#include "providers/meetings/personal_room_settings.h"
#include "providers/plan_limits_provider.h"
#include "providers/server_config_provider.h"
#include "services/api_error_text.h"
#include "ui/widgets/common/busy_cover.h"
#include "ui/widgets/common/discard_question.h"
#include "ui/widgets/common/left_to_right.h"
#include "ui/widgets/common/reveal.h"
#include "ui/widgets/meetings/schedule/form_dialog.h"

using namespace ui;

namespace app {

namespace {

using Draft = PersonalRoomDraft;

class PersonalRoomForm : public Component {
 public:
  // `close` removes the form from the screen, and `saved` may be empty. The draft has to exist
  // before fields(), which reads its first values and puts watches on it.
  PersonalRoomForm(const MeetingModel& room, std::function<void(const std::string&)> saved, std::function<void()> close)
      : draft_(std::make_shared<PersonalRoomSettings>(room)), saved_(std::move(saved)), close_(std::move(close)) {
    auto* frame = new FormFrame({.title = texts.pmi_settingsTitle,
                                 .fields = fields(),
                                 .leave = [this] { leave(); },
                                 .save = [this] { return save(); },
                                 .saveId = "save-room",
                                 .back = [this] { return dismiss(); }});
    setRoot(frame->root());
    watch(root(), draft_, &Draft::saving, [frame](bool saving) { frame->setSaving(saving); });
    planLimitsProvider()->load();
  }
  // Closes without a question, but not during a save, whose outcome would then have no form to
  // appear in.
  void leave() {
    if (!draft_->state().saving) close_();
  }
  /// Without a button, by a slip perhaps.
  Task<void> dismiss() {
    // After the question it goes through leave(), which looks at `saving` at that moment and not
    // at the time when the question was asked.
    if (co_await unsaved_.mayBeLost()) leave();
  }

 private:
  El fields() {
    const MeetingModel& room = draft_->state().room;
    auto* topic = new TextField({.id = "field-topic", .label = texts.pmi_topic, .value = room.title});
    // The topic can be read and copied but not changed here, so it has no onChange and never
    // reaches the draft.
    gtk_editable_set_editable(GTK_EDITABLE(topic->entry()), FALSE);
    topic->root().css("fixed");
    const El hint = paragraph(texts.pmi_meetingIdHint + ("\n" + std::string(texts.pmi_meetingIdWarning)), "caption");
    const El id = field("field-room-id", texts.room_meetingId, &Draft::id, &Draft::idError);
    // The hint gives way to the error below the id and comes back when the error is cleared.
    watch(hint, draft_, &Draft::idError, [hint](const std::string& error) { hint.visible(error.empty()); });
    const El passcode = field("field-passcode", texts.pmi_passcode, &Draft::passcode, &Draft::passcodeError);
    // The passcode field is hidden, not removed, when protection is switched off: what was typed
    // stays in the draft and is there again when it is switched on.
    const auto isProtected = [](const Draft& now) { return now.room.isPasswordProtected; };
    watch(passcode, draft_, isProtected, [passcode](bool on) { passcode.visible(on); });

    const std::string video = texts.meeting_video + std::string(" · ");
    const El all = column(
        14,
        {
            topic->root(),
            column(4, {id, hint}),
            toggle(texts.pmi_passcode, &MeetingModel::isPasswordProtected, "passcode-on"),
            passcode,
            planToggle(texts.meeting_waitingRoom, &MeetingModel::waitingRoomEnabled, waitingRoomUiEnabledProvider()),
            planToggle(texts.meeting_dialInEnabled, &MeetingModel::dialInEnabled, planAllowsDialInProvider()),
            toggle(texts.pmi_joinBeforeHost, &MeetingModel::joinBeforeHost),
            toggle(texts.pmi_muteOnEntry, &MeetingModel::muteOnEntry),
            toggle(video + texts.pmi_host, &MeetingModel::hostVideoOn),
            toggle(video + texts.pmi_participant, &MeetingModel::participantVideoOn),
            toggle(texts.pmi_allowRename, &MeetingModel::allowParticipantRename),
            switchRow(
                texts.pmi_participantChat, room.chatPermission != "NO_ONE",
                [](MeetingModel& now, bool on) { now.chatPermission = on ? "EVERYONE" : "NO_ONE"; },
                "participant-chat"),
            toggle(texts.pmi_autoRecord, &MeetingModel::autoRecord),
            recordingLocation(),
            choice<bool>(texts.pmi_screenSharing, {{false, texts.pmi_shareHostOnly}, {true, texts.pmi_shareEveryone}},
                         &MeetingModel::participantScreenShareOn),
        });
    return all.css("schedule-fields compact");
  }

  /// The error disappears with the next letter.
  El field(const char* id, const char* name, std::string Draft::* value, std::string Draft::* error) {
    auto* field = new TextField({.id = id, .label = name, .hint = name, .value = draft_->state().*value});
    readLeftToRight(field->entry());
    field->onChange([=, this] {
      draft_->edit([&](Draft& now) {
        now.*value = field->value();
        (now.*error).clear();
      });
    });
    field->onSubmit([this] { return save(); });
    // An empty message just clears the field. Otherwise the field takes the keyboard and scrolls
    // into view, but a single one may do so: with errors in both, the id is first, and the
    // passcode finds idError filled and stays back.
    watch(field->root(), draft_, error, [=, this](std::string message) {
      field->setError(message);
      const bool isFirst = error == &Draft::idError || draft_->state().idError.empty();
      if (message.empty() || !isFirst) return;
      field->focus();
      spawn(reveal(*field));
    });
    return field->root();
  }

  // `change` gets the draft's room, not the one the form was opened with, and runs inside edit()
  // so that watches on the draft hear of it.
  El switchRow(const std::string& name, bool on, std::function<void(MeetingModel&, bool)> change, const char* id = "") {
    const El control = make<AppSwitch>(
        name, on, [this, change](bool now) { draft_->edit([&](Draft& draft) { change(draft.room, now); }); });
    return row(12, {paragraph(name).expand(), control.id(id).align(kEnd, kCenter)});
  }
  El toggle(const std::string& name, bool MeetingModel::* part, const char* id = "") {
    return switchRow(name, draft_->state().room.*part, [part](MeetingModel& room, bool on) { room.*part = on; }, id);
  }

  // A switch that also depends on the plan and the server's settings. Hiding it doesn't change the
  // value in the draft.
  El planToggle(const char* name, bool MeetingModel::* part, const PlanGatePtr& allowed) {
    const El line = toggle(name, part);
    const auto refresh = [=, this](auto&&...) {
      line.visible(isOffered(part, allowed->state(), &draft_->state().room));
    };
    watch(line, allowed, refresh);
    watch(line, serverConfigProvider(), refresh);
    // isOffered is given the room as well, so the answer is asked for again when this very value
    // changes.
    watch(line, draft_, [part](const Draft& now) { return now.room.*part; }, refresh);
    return line;
  }

  El recordingLocation() {
    const El both =
        choice<std::string>(texts.settings_recordingLocation,
                            {{"CLOUD", texts.settings_recordingCloud}, {"LOCAL", texts.settings_recordingLocal}},
                            &MeetingModel::recordingLocation);
    const auto cloud = canRecordProvider(), local = planAllowsLocalRecordingProvider();
    // A choice makes sense only when both places are open to the user. With one of them missing
    // the row is hidden, and the draft keeps the location it had.
    const auto refresh = [=](bool) { both.visible(cloud->state() && local->state()); };
    watch(both, cloud, refresh);
    watch(both, local, refresh);
    return both;
  }

  // Radio buttons for one member of the room. T is the member's type, such as bool for screen
  // sharing and std::string for the recording location, so the options carry the values that are
  // stored.
  template <class T>
  El choice(const char* name, const std::vector<typename SettingsRadioGroup<T>::Option>& options,
            T MeetingModel::* part) {
    const El group = make<SettingsRadioGroup<T>>(name, options, draft_->state().room.*part, [=, this](const T& value) {
      draft_->edit([&](Draft& now) { now.room.*part = value; });
    });
    return column(8, {text(name, "field-label"), group});
  }

  // A result means failure, and the form stays open with its changes. An empty text is a failure
  // without a toast; no result at all means saved.
  Task<void> save() {
    const auto failure = co_await draft_->save();
    if (failure) {
      if (!failure->empty()) showAppToast(root(), *failure);
      co_return;
    }
    // The changes are saved now, so they are forgotten before the form closes. `saved_` is called
    // before `close_`, while the form is still there, with the id from the draft, which may have
    // just been changed.
    unsaved_.forget();
    showAppToast(root(), texts.pmi_settingsSaved);
    if (saved_) saved_(draft_->roomId());
    close_();
  }

  const std::shared_ptr<PersonalRoomSettings> draft_;
  const std::function<void(const std::string&)> saved_;
  const std::function<void()> close_;
  UnsavedChanges unsaved_{*this, [this] { return draft_->isDirty(); }};
};

}  // namespace

// `roomId` and `saved` are taken by value because a coroutine doesn't keep alive what its
// reference parameters point to. `asking` is such a reference and is used after the wait, so it
// has to last until then.
Task<void> openPersonalRoomSettings(Component& asking, std::string roomId,
                                    std::function<void(const std::string&)> saved) {
  // The cover lies over the window while the room is fetched, and is taken away before either the
  // error or the form appears.
  auto cover = coverWindow(asking.root());
  const auto room = co_await meetingRepositoryProvider()->getMeetingById(std::move(roomId));
  cover.reset();
  if (!room) co_return showAppToast(asking.root(), apiErrorText(room.error()));
  // Taken before the form is made, since the form needs it in its constructor; openForm gets the
  // same one, so both close the same thing.
  const auto close = Layers::of(asking.root()).closeNext();
  auto* form = new PersonalRoomForm(*room, std::move(saved), close);
  openForm(asking.root(), form->root(), [form] { return form->dismiss(); }, close);
}

}  // namespace app
