/*
 * Builds the settings panel, either as a list of pages or as one page with a way back, depending
 * on the start it is given. The table in settingsPages() serves both. Going from one to the other
 * means asking the room's panels to open the settings with another start, whereupon the panel is
 * built anew, so nothing about navigation is kept here. The controls on the pages work directly on
 * providers.
 */
#include "ui/widgets/room/panels/settings_panel.h"

#include "providers/devices/backgrounds_provider.h"
#include "providers/preferences/display_prefs_provider.h"
#include "providers/preferences/screen_share_prefs_provider.h"
#include "providers/room/room_panels.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/panels/recording_page.h"
#include "ui/widgets/settings/background_grid.h"
#include "ui/widgets/settings/device_select.h"
#include "ui/widgets/settings/gallery_page_size.h"
#include "ui/widgets/settings/own_picture.h"
#include "ui/widgets/settings/preference_toggle.h"
#include "ui/widgets/settings/screen_viewing.h"

using namespace ui;

namespace app {

using Kind = Device::Kind;

// The unnamed argument is there because PanelPage::build hands the meeting's id to whichever page
// it builds.
static El videoPage(const std::string&) {
  const El backgrounds =
      column(8, {roomPanelSectionLabel(texts.room_background), make<BackgroundEffectGrid>(3)}).id("backgrounds");
  // Heading and grid share one column, so both disappear together when no backgrounds are offered.
  watch(backgrounds, backgroundsOfferedProvider(), [backgrounds](bool on) { backgrounds.visible(on); });
  return column(16, {limitWidth(360, make<OwnPicture>()), make<DeviceSelect>(Kind::camera, false),
                     make<GalleryPageSizeDropdown>(texts.room_maxTilesPerScreen), backgrounds});
}

// A select and its note are 6 apart, the two pairs 20, which shows which note belongs to which
// device.
static El audioPage(const std::string&) {
  return column(20, {column(6, {make<DeviceSelect>(Kind::speaker), automaticDeviceNote(Kind::speaker)}),
                     column(6, {make<DeviceSelect>(Kind::microphone), automaticDeviceNote(Kind::microphone)})});
}

static El section(const std::string& heading, const std::vector<El>& rows) {
  return column(8, {roomPanelSectionLabel(heading), roomPanelCard(column(14, rows))});
}

static El displayPage(const std::string&) {
  using Prefs = DisplayPrefs;
  using Notifier = DisplayPrefsNotifier;
  // The toggles share this notifier: each names the field it shows and the setter that changes it.
  const auto prefs = displayPrefsProvider();
  const El previews = preferenceToggle(prefs, &Prefs::showChatPreviews, &Notifier::setShowChatPreviews,
                                       texts.room_showChatPreviews, texts.room_showChatPreviewsDesc);
  // The first toggle sets showReactions; the other three pass that same field as their last
  // argument.
  const std::vector<El> reactions = {
      preferenceToggle(prefs, &Prefs::showReactions, &Notifier::setShowReactions, texts.room_showReactions,
                       texts.room_showReactionsDesc),
      preferenceToggle(prefs, &Prefs::reactionsAboveToolbar, &Notifier::setReactionsAboveToolbar,
                       texts.room_reactionsAboveToolbar, texts.room_reactionsAboveToolbarDesc, &Prefs::showReactions),
      preferenceToggle(prefs, &Prefs::animateEmojis, &Notifier::setAnimateEmojis, texts.room_animateEmojis,
                       texts.room_animateEmojisDesc, &Prefs::showReactions),
      preferenceToggle(prefs, &Prefs::handRaiseChime, &Notifier::setHandRaiseChime, texts.room_handRaiseChime,
                       texts.room_handRaiseChimeDesc, &Prefs::showReactions)};
  // Shared because the tabs' closures need it long after this function has returned. It starts at
  // 0, so a newly built page opens on the chat tab.
  const auto chosen = std::make_shared<ValueNotifier<int>>(0);
  const El tabs = row(0).css("panel-tabs").role(ATK_ROLE_PAGE_TAB_LIST);
  const El pages = gtk_stack_new();  // as high as the highest page, or the tabs would jump in a sheet
  gtk_box_set_homogeneous(tabs.as<GtkBox>(), TRUE);
  // It may capture by reference, as it is called only within this function. The closures inside it
  // outlive the call and so copy what they need.
  const auto add = [&](int index, const char* id, const std::string& name, const std::vector<El>& rows) {
    const El tab = pressable(paragraph(name).centered(), name, "panel-tab", [=] { chosen->set(index); });
    const El content = column(14, rows);
    tabs.add(tab.role(ATK_ROLE_PAGE_TAB).id(id));
    // GtkStack doesn't switch to a child that is hidden or not yet added, so this has to come
    // before the watch below.
    pages.add(content.visible(true));
    // Each tab looks after itself. Pressing the second sets chosen to 1: the first sees 1 instead
    // of 0 and is unchecked, the second is checked and brings its content to the front.
    watch(tab, chosen, [=](int now) {
      setChecked(tab, now == index);
      if (now == index) gtk_stack_set_visible_child(pages.as<GtkStack>(), content);
    });
  };
  // The index must differ from tab to tab, and one of them must be 0, or no tab would be checked
  // at first.
  add(0, "tab-chat", texts.room_chat, {previews});
  add(1, "tab-reaction", texts.room_displayTabReaction, reactions);
  return column(16, {tabs, pages});
}

static El sharingPage(const std::string&) {
  const El windows = preferenceToggle(screenSharePrefsProvider(), &ScreenSharePrefs::preferWindowShare,
                                      &ScreenSharePrefsNotifier::setPreferWindowShare, texts.room_ssPreferWindow,
                                      texts.room_ssPreferWindowDesc);
  return column(20, {section(texts.room_ssWhenOthersShare, screenViewingSettings(texts.room_ssWindowSize)),
                     section(texts.room_ssWhenIShare, {windows})});
}

// Hides the widget as long as the user may not record. The answer depends on both the meeting's
// recording and the local one, so both are watched.
static void showIfMayRecord(El widget, const std::string& meetingId) {
  const auto recording = meetingRecordingProvider(meetingId);
  const auto own = localRecordingControllerProvider();
  // Takes any arguments because the two notifiers report values of different types; it reads both
  // states afresh instead.
  const auto refresh = [=](auto&&...) {
    widget.visible(recordingLook(recording->state(), own->state()).control != RecordControl::hidden);
  };
  watch(widget, recording, refresh);
  watch(widget, own, refresh);
}

// `start` is matched against RoomPanelPlace::start and is also the id of the entry in the list.
// `build` is a plain function pointer, so a lambda put here can't capture anything.
struct PanelPage {
  const char* start;
  std::string title;
  El (*build)(const std::string& meetingId);
};
// Made anew for each panel, so the titles are those that texts holds at that time. The order here
// is the order of the list.
static std::vector<PanelPage> settingsPages() {
  return {{"video", texts.room_videoAndEffects, videoPage},
          {"audio", texts.room_audio, audioPage},
          {"display", texts.room_displayAndControls, displayPage},
          {"recording", texts.room_recording, [](auto& meetingId) { return make<RecordingPage>(meetingId); }},
          {"sharing", texts.room_settingsScreenSharing, sharingPage}};
}

El settingsPanel(const RoomPanelPlace& place) {
  // Returns an action with its own copy of the meeting's id, since `place` is only a reference.
  // The page is kept as a bare pointer, which holds because the starts are string literals.
  const auto go = [id = place.meetingId](const char* page) {
    return [id, page] { roomPanelsProvider(id)->openBeside(RoomPanel::settings, page); };
  };
  const El list = column(0).css("settings-pages");
  for (const auto& [start, title, build] : settingsPages()) {
    // With "audio" the first round still adds an entry for "video" to the list, the second matches
    // and returns the page, and the list is dropped. A start that matches no page, such as "",
    // ends with the list.
    if (place.start == start) {
      return make<RoomSidePanel>(RoomSidePanel::Parts{.title = title,
                                                      .onClose = place.close,
                                                      .onBack = go(""),
                                                      .body = scroll(build(place.meetingId).css("panel-body"))})
          .id("settings");
    }
    const El line = row(8, {text(title).expand(), icon("chevron_right", 18)});
    const El entry = pressable(line, title, "settings-page", go(start)).id(start);
    // Goes by the same rule as the recording page, which leads back to this list once the control
    // is hidden. Without it the entry would open a page that leaves again at once.
    if (title == texts.room_recording) showIfMayRecord(entry, place.meetingId);
    list.add(entry);
  }
  return make<RoomSidePanel>(
             RoomSidePanel::Parts{.title = texts.room_settings, .onClose = place.close, .body = scroll(list)})
      .id("settings");
}

}  // namespace app
