/*
 * Builds the settings in the room's side panel: the list of pages, or the one page that
 * place.start names. Both come from the table in settingsPages(), whose build functions make the
 * widgets and tie them to the providers with watch(), so that a change made elsewhere shows here
 * too. Going to a page and back doesn't swap widgets in here: it asks the panels' provider to open
 * the settings again with another start.
 */
#include "ui/widgets/room/settings_panel.h"

#include "providers/backgrounds_provider.h"
#include "providers/display_prefs_provider.h"
#include "providers/room/room_panels.h"
#include "providers/screen_share_prefs_provider.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/recording_page.h"
#include "ui/widgets/settings/background_grid.h"
#include "ui/widgets/settings/device_select.h"
#include "ui/widgets/settings/gallery_page_size.h"
#include "ui/widgets/settings/own_picture.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

using Kind = Device::Kind;

static El videoPage(const std::string&) {
  const El backgrounds =
      column(8, {roomPanelSectionLabel(texts.room_background), make<BackgroundEffectGrid>(3)}).id("backgrounds");
  // The heading sits in the same column as the grid, so it goes along with it when no backgrounds
  // are offered.
  watch(backgrounds, backgroundsOfferedProvider(), [backgrounds](bool on) { backgrounds.visible(on); });
  return column(16, {limitWidth(360, make<OwnPicture>()), make<DeviceSelect>(Kind::camera, false),
                     make<GalleryPageSizeDropdown>(texts.room_maxTilesPerScreen), backgrounds});
}

static El audioPage(const std::string&) {
  return column(20, {column(6, {make<DeviceSelect>(Kind::speaker), automaticDeviceNote(Kind::speaker)}),
                     column(6, {make<DeviceSelect>(Kind::microphone), automaticDeviceNote(Kind::microphone)})});
}

/// A switch for one of the preferences of this device, wherever it is changed.
template <class Notifier, class Prefs>
static El preference(std::shared_ptr<Notifier> prefs, bool Prefs::* which, void (Notifier::*change)(bool),
                     const char* name, const char* description) {
  // The value goes round in a circle: a click calls the setter, the setter changes the notifier's
  // state, and the watch below puts that state into the switch. `which` and `change` must belong
  // to the same preference, since the compiler takes any pair of fitting types.
  auto* toggle = new SettingsToggleRow(name, description, prefs->state().*which,
                                       [prefs, change](bool on) { (prefs.get()->*change)(on); });
  watch(toggle->root(), prefs, which, [toggle](bool on) { toggle->setValue(on); });
  return toggle->root();
}

static El section(const std::string& heading, const std::vector<El>& rows) {
  return column(8, {roomPanelSectionLabel(heading), roomPanelCard(column(14, rows))});
}

static El displayPage(const std::string&) {
  const auto prefs = displayPrefsProvider();
  const El previews = preference(prefs, &DisplayPrefs::showChatPreviews, &DisplayPrefsNotifier::setShowChatPreviews,
                                 texts.room_showChatPreviews, texts.room_showChatPreviewsDesc);
  const El reactions = preference(prefs, &DisplayPrefs::showReactions, &DisplayPrefsNotifier::setShowReactions,
                                  texts.room_showReactions, texts.room_showReactionsDesc);
  // These depend on the switch for reactions. That one is kept out of this list, or the loop below
  // would disable it as soon as it is off, and nobody could turn it on again here.
  const std::vector<El> details = {
      preference(prefs, &DisplayPrefs::reactionsAboveToolbar, &DisplayPrefsNotifier::setReactionsAboveToolbar,
                 texts.room_reactionsAboveToolbar, texts.room_reactionsAboveToolbarDesc),
      preference(prefs, &DisplayPrefs::animateEmojis, &DisplayPrefsNotifier::setAnimateEmojis, texts.room_animateEmojis,
                 texts.room_animateEmojisDesc),
      preference(prefs, &DisplayPrefs::handRaiseChime, &DisplayPrefsNotifier::setHandRaiseChime,
                 texts.room_handRaiseChime, texts.room_handRaiseChimeDesc)};
  // While reactions are off, these rows are disabled and styled as off, but their stored values
  // stay, so they come back as they were. Each callback holds its own copy of the row, because the
  // loop's variable is gone by the time a later change arrives.
  for (const El detail : details)
    watch(detail, prefs, &DisplayPrefs::showReactions, [detail](bool on) { detail.enabled(on).css("off", !on); });
  std::vector<El> all = {reactions};
  all.insert(all.end(), details.begin(), details.end());
  return column(20, {section(texts.room_chat, {previews}), section(texts.room_displayTabReaction, all)});
}

static El sharingPage(const std::string&) {
  using Notifier = ScreenSharePrefsNotifier;
  const auto prefs = screenSharePrefsProvider();
  // The bool of each choice is the stored preference itself: false keeps the size, true enters
  // fullscreen.
  auto* size = new SettingsRadioGroup<bool>(
      texts.room_ssWindowSize, {{false, texts.room_ssMaintainSize}, {true, texts.room_ssEnterFullscreen}},
      prefs->state().enterFullscreenOnView, [prefs](bool on) { prefs->setEnterFullscreenOnView(on); });
  watch(size->root(), prefs, &ScreenSharePrefs::enterFullscreenOnView, [size](bool on) { size->setValue(on); });
  // ScreenShareView reads this for its video: on, the whole screen is fitted in; off, it covers
  // the space and may lose its edges.
  const El fit = preference(prefs, &ScreenSharePrefs::scaleToFit, &Notifier::setScaleToFit, texts.room_ssScaleToFit,
                            texts.room_ssScaleToFitDesc);
  // This only changes the order in which shareScreen() offers the surfaces, with windows first;
  // screens can still be chosen.
  const El windows = preference(prefs, &ScreenSharePrefs::preferWindowShare, &Notifier::setPreferWindowShare,
                                texts.room_ssPreferWindow, texts.room_ssPreferWindowDesc);
  return column(20,
                {section(texts.room_ssWhenOthersShare, {settingsRadioRow(texts.room_ssWindowSize, size->root()), fit}),
                 section(texts.room_ssWhenIShare, {windows})});
}

static void showIfMayRecord(El widget, const std::string& meetingId) {
  // Whether the entry shows depends on the meeting's recording and on the user's own. Either can
  // change alone, so both watches share one callback, which ignores what it is given and reads
  // both states anew.
  const auto recording = meetingRecordingProvider(meetingId);
  const auto own = localRecordingControllerProvider();
  const auto refresh = [=](auto&&...) {
    widget.visible(recordingLook(recording->state(), own->state()).control != RecordControl::hidden);
  };
  watch(widget, recording, refresh);
  watch(widget, own, refresh);
}

// `start` is the page's key: it is compared with place.start, handed to openBeside() and used as
// the entry's id. It must be a literal or live as long, because the callbacks keep the bare
// pointer after the table is gone.
struct PanelPage {
  const char* start;
  std::string title;
  El (*build)(const std::string& meetingId);
};
// The list shows the pages in this order. A build function must not capture anything, or it
// wouldn't convert to the plain pointer in PanelPage.
static std::vector<PanelPage> settingsPages() {
  return {{"video", texts.room_videoAndEffects, videoPage},
          {"audio", texts.room_audio, audioPage},
          {"display", texts.room_displayAndControls, displayPage},
          {"recording", texts.room_recording, [](auto& meetingId) { return make<RecordingPage>(meetingId); }},
          {"sharing", texts.room_settingsScreenSharing, sharingPage}};
}

El settingsPanel(const RoomPanelPlace& place) {
  // The meeting's id is copied, since the callbacks run long after `place` has gone out of reach.
  const auto go = [id = place.meetingId](const char* page) {
    return [id, page] { roomPanelsProvider(id)->openBeside(RoomPanel::settings, page); };
  };
  const El list = column(0).css("settings-pages");
  for (const auto& [start, title, build] : settingsPages()) {
    // With "audio" the loop stops at the second page and returns it, with a way back. The back
    // button passes an empty start, which is no page's key, so the loop runs to its end and the
    // list is returned.
    if (place.start == start) {
      return make<RoomSidePanel>(RoomSidePanel::Parts{.title = title,
                                                      .onClose = place.close,
                                                      .onBack = go(""),
                                                      .body = scroll(build(place.meetingId).css("panel-body"))})
          .id("settings");
    }
    const El line = row(8, {text(title).expand(), icon("chevron_right", 18)});
    const El entry = pressable(line, title, "settings-page", go(start)).id(start);
    // The entry is recognised by its translated title, so no other page may bear the same one.
    if (title == texts.room_recording) showIfMayRecord(entry, place.meetingId);
    list.add(entry);
  }
  return make<RoomSidePanel>(
             RoomSidePanel::Parts{.title = texts.room_settings, .onClose = place.close, .body = scroll(list)})
      .id("settings");
}

}  // namespace app
