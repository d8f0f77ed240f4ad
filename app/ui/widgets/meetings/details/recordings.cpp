/*
 * Shows the recordings of a meeting as lines, and opens them or saves them as files. The buttons
 * of a line and the request for a first recording both end in openRecording, which hands a web
 * address to the browser or, without one, asks for a place and starts a download. That download
 * takes nothing from the page that asked. Its recording's id stands meanwhile in a set shared by
 * the whole app, and each line with buttons watches the set to show a ring in their place.
 */
#include "ui/widgets/meetings/details/recordings.h"

#include <algorithm>
#include <set>

#include "core/utils/hand_over.h"
#include "core/utils/text.h"
#include "data/repositories/meeting_repository.h"
#include "l10n/dates.h"
#include "services/api_error_text.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

namespace {

/// The ids of those that are being saved.
Provider<ValueNotifier<std::set<std::int64_t>>> savingProvider{Keep::always};

// The ending is compared in lower case, so "Talk.MP4" stays as it is, while "Talk" becomes
// "Talk.mp4". If nothing is left of the name, the id stands in: 7 gives "recording-7.mp4".
std::string fileNameOf(const Recording& recording) {
  std::string name = safeFileName(recording.name);
  if (name.empty()) name = "recording-" + std::to_string(recording.id);
  return lowerCase(name).ends_with(".mp4") ? name : name + ".mp4";
}

/// Belongs to nobody, so that it finishes wherever the user goes meanwhile.
Task<void> save(std::string meetingId, Recording recording, std::string file) {
  const auto saving = savingProvider();
  // The window may be gone when the download ends, so it is marked and asked for again before the
  // toast.
  const WidgetMark window(Layers::of(nullptr).root());
  saving->update([&](auto& ids) { ids.insert(recording.id); });
  const auto saved = co_await meetingRepositoryProvider()->downloadRecording(meetingId, recording.id, file);
  // Done for a good and a bad result alike and before the early return, else the lines would go on
  // showing the ring.
  saving->update([&](auto& ids) { ids.erase(recording.id); });
  if (!window.get()) co_return;
  showAppToast(window.get(), saved ? texts.room_localRecordingSaved(file) : texts.meeting_recordingActionFailed);
}

// A missing part leaves no stray dot, because the separator is put only before a part that follows
// another.
std::string aboutRecording(const Recording& recording) {
  std::string about;
  const auto add = [&](const std::optional<std::string>& part) {
    if (part) about += (about.empty() ? "" : " • ") + *part;
  };
  if (const auto& start = recording.startedAt) {
    add(formatDate(*start, localPattern("yMMMd")) + " " + formatDate(*start, localPattern("jm")));
  }
  add(recording.durationLabel());
  add(recording.sizeLabel().transform(leftToRight));
  return about;
}

El recordingLine(Component& page, const std::string& meetingId, const Recording& recording) {
  const El about = text(aboutRecording(recording), "caption");
  const El line = row(8, {icon("videocam", 20).css("secondary"),
                          column(2, {text(recording.name).tooltip(recording.name), about.align(kStart)}).expand()});
  // Without a file there is nothing to press, so such a line ends with its state and does not
  // watch the set.
  if (!recording.available) {
    return line.add(recording.isActive() ? text(texts.room_recordingIndicator, "details-on strong")
                                         : text(texts.meeting_recordingFailed, "recording-failed"));
  }
  // The recording is copied into the action, but the page is held by reference and has to outlive
  // the button.
  const auto button = [&](const char* symbol, const char* name, RecordingUse use) {
    return iconButton(
               symbol, name, "",
               [&page, meetingId, recording, use] { return openRecording(page, meetingId, recording, use); }, 20)
        .label(name + (": " + recording.name))
        .align(kEnd, kCenter);
  };
  const El buttons =
      row(4, {button("play_circle", texts.common_play, RecordingUse::play).id("play-recording"),
              button("download", texts.meeting_recordingDownload, RecordingUse::save).id("save-recording")});
  const El busy = spinner(20).align(kCenter, kCenter);
  // Ring and buttons are both in the line from the start and only trade visibility, so a download
  // begun elsewhere shows here too.
  watch(line, savingProvider(), [=, id = recording.id](const std::set<std::int64_t>& ids) {
    busy.visible(ids.contains(id));
    buttons.visible(!ids.contains(id));
  });
  return line.add({busy, buttons});
}

}  // namespace

Task<void> openRecording(Component& asking, std::string meetingId, Recording recording, RecordingUse use,
                         guint32 pressedAt) {
  // A missing address becomes an empty one and so leads to the file below, even if the user wanted
  // to play.
  const std::string address = (use == RecordingUse::play ? recording.playbackUrl : recording.downloadUrl).value_or("");
  if (address.starts_with("http")) {
    if (!co_await openExternally(address, pressedAt)) showAppToast(asking.root(), texts.meeting_recordingActionFailed);
    co_return;
  }
  const std::string file = co_await chooseWhereToSave(fileNameOf(recording));
  // An empty name ends it without a word. The download is spawned and not awaited, with copies of
  // all it needs.
  if (!file.empty()) spawn(save(meetingId, recording, file));
}

Task<void> saveFirstRecording(Component& asking, std::string meetingId, std::optional<std::int64_t> sessionId) {
  // Read before the first co_await: once the list has arrived, GTK no longer knows the press as
  // its current event.
  const guint32 pressedAt = gtk_get_current_event_time();
  const auto all = co_await meetingRepositoryProvider()->listRecordings(meetingId);
  if (!all) co_return showAppToast(asking.root(), apiErrorText(all.error()));
  const auto isMeant = [&](const Recording& one) { return !sessionId || one.sessionId == sessionId; };
  const auto found = std::ranges::find_if(*all, [&](const auto& one) { return isMeant(one) && one.available; });
  if (found != all->end()) co_return co_await openRecording(asking, meetingId, *found, RecordingUse::save, pressedAt);
  // Tells two cases apart: nothing was recorded of the session, or something was but cannot be
  // had. Two unavailable recordings of session 4 lead to the second text.
  const bool none = std::ranges::none_of(*all, isMeant);
  showAppToast(asking.root(), none ? texts.meeting_sessionNoRecordings : texts.meeting_recordingActionFailed);
}

El recordingList(Component& page, const std::string& meetingId, const std::vector<Recording>& recordings) {
  const El list = El(column(8)).role(ATK_ROLE_LIST).label(texts.meeting_recordings);
  for (const auto& recording : recordings) list.add(recordingLine(page, meetingId, recording));
  return list;
}

}  // namespace app
