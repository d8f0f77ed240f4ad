/*
 * Builds the meeting's header with its clock, badges and back button, and the banners for being
 * offline and for the meeting's end. The header's parts are made once and then only moved, when
 * the layout turns wide or narrow, or filled from a Shown value. show stores that value and
 * refresh writes all of it to the widgets.
 */
#include "ui/widgets/room/room_header.h"

#include <fmt/format.h>

#include "providers/app_router.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/controls/audio_output_button.h"
#include "ui/widgets/room/stage/page_dots.h"

using namespace ui;

namespace app {

using Quality = media::ConnectionQuality;

namespace {

struct QualityLook {
  const char *icon, *css, *name;
};
// Poor and lost look the same and differ only in their name. The css names must be among those
// that refresh goes through, or an old class would stay on the icon.
QualityLook lookOf(Quality quality) {
  switch (quality) {
    case Quality::excellent:
      return {"signal_cellular_alt", "good", texts.room_networkExcellent};
    case Quality::good:
      return {"signal_cellular_alt_2_bar", "moderate", texts.room_networkGood};
    case Quality::poor:
      return {"signal_cellular_alt_1_bar", "bad", texts.room_networkPoor};
    case Quality::lost:
      return {"signal_cellular_alt_1_bar", "bad", texts.room_networkLost};
    case Quality::unknown:
      break;
  }
  return {"signal_cellular_nodata", "unknown", texts.room_networkUnknown};
}

}  // namespace

std::string formatDuration(std::chrono::seconds duration) {
  // 3725 seconds give 01:02:05. A negative duration counts as 0, and hours go on past two digits:
  // 360000 seconds give 100:00:00.
  const auto seconds = std::max<long long>(0, duration.count());
  return fmt::format("{:02}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

RoomHeader::RoomHeader(El leave) {
  speakerName_ = text("");
  gtk_label_set_max_width_chars(speakerName_.as<GtkLabel>(), 24);
  speaker_ =
      row(6, {icon("graphic_eq", 12), speakerName_}).css("speaker-pill").align(kStart, kCenter).id("active-speaker");
  reconnecting_ = reconnectingBadge();
  recording_ = recordingBadge();
  time_ = text("", "meeting-time").id("meeting-time");
  networkIcon_ = icon("", 16);
  networkName_ = text("").id("network");
  network_ = row(8, {networkIcon_, networkName_}).css("network-badge").align(kEnd, kCenter);

  const El clock = row(12, {recording_, time_}).align(kCenter, kCenter), clockPlace = row(0), leavePlace = row(0);
  const El back = iconButton("arrow_back", texts.commonGoBack, "bar-button", [] {
    // The exit coordinator comes first, and the page is popped only if it returns false.
    if (!roomExitCoordinatorProvider()->goesBack()) appRouterProvider()->pop();
  });
  const El top = row(0, {back.align(kStart, kCenter).id("back"), make<AudioOutputButton>().align(kStart, kCenter)});
  const El middle = row(0);
  // GTK keeps a center widget in the middle whatever the widths at the sides. This box is empty
  // until the narrow layout moves the clock into it.
  gtk_box_set_center_widget(top.as<GtkBox>(), middle);
  gtk_box_pack_end(top.as<GtkBox>(), leavePlace, FALSE, FALSE, 0);
  const El dots = row(0, {make<PageDots>()}), line = row(12, {reconnecting_, speaker_}).css("room-header");
  gtk_box_set_center_widget(line.as<GtkBox>(), dots);
  // What is packed first stands outermost, so the network badge is at the very end and the clock
  // before it.
  for (const El part : {network_, clockPlace}) gtk_box_pack_end(line.as<GtkBox>(), part, FALSE, FALSE, 0);
  setRoot(column(0, {top.css("room-top-bar"), line}).expand(true, false));
  // Captures by value, because the callback runs again long after the constructor's local handles
  // are gone.
  followLayout(root(), [=](bool wide) {
    moveTo(wide ? clockPlace : middle, {clock});
    if (!wide) moveTo(leavePlace, {leave});
    top.visible(!wide);
    dots.visible(!wide);
    line.css("narrow", !wide);
  });
  // The widgets get their first contents here: show would return early for a value equal to the
  // initial one.
  refresh();
}

void RoomHeader::show(Shown next) {
  if (next == shown_) return;
  shown_ = std::move(next);
  refresh();
}

void RoomHeader::refresh() {
  speaker_.visible(!shown_.speaker.empty());
  speakerName_.text(shown_.speaker);
  reconnecting_.visible(shown_.reconnecting);
  recording_.visible(shown_.recording);
  time_.visible(!shown_.time.empty()).text(shown_.time);
  const auto look = lookOf(shown_.quality);
  networkIcon_.icon(look.icon);
  // Sets the one class that fits and takes away the other three. strcmp is needed because equal
  // literals need not share an address.
  for (const char* css : {"good", "moderate", "bad", "unknown"}) networkIcon_.css(css, !strcmp(css, look.css));
  networkName_.text(look.name);
}

El recordingBadge() {
  // Each call makes a new badge, as a GTK widget can have only one parent.
  return row(6, {row(0).css("red-dot").align(kCenter, kCenter), text(texts.room_recordingIndicator)})
      .css("recording-badge")
      .align(kEnd, kCenter)
      .id("recording-badge");
}

El reconnectingBadge() {
  return row(8, {spinner(14), text(texts.room_reconnectingEllipsis)})
      .css("reconnecting")
      .align(kStart, kCenter)
      .role(ATK_ROLE_NOTIFICATION)
      .id("reconnecting");
}

El offlineBanner() {
  return row(0, {row(8, {icon("wifi_off", 16), text(texts.room_youAreOffline)}).align(kCenter).expand()})
      .css("offline-banner")
      .role(ATK_ROLE_NOTIFICATION)
      .id("offline");
}

EndingCountdownBanner::EndingCountdownBanner() {
  text_ = paragraph("").centered().id("ending-text");
  setRoot(row(0, {row(8, {icon("timer", 18), text_}).align(kCenter).expand()}).css("ending-banner").id("ending"));
}

void EndingCountdownBanner::show(std::optional<int> secondsLeft, const std::string& reason) {
  // Shown for the last minute only: 75 seconds hide it, 60 read 1:00 and 9 read 0:09. Without a
  // number it is hidden and the old text stays.
  root().visible(secondsLeft && *secondsLeft <= 60);
  if (!secondsLeft) return;
  std::string message = texts.room_endingCountdown(fmt::format("{}:{:02}", *secondsLeft / 60, *secondsLeft % 60));
  // Reasons other than these leave the countdown without an explanation.
  if (reason == "HOST_ALONE") message += std::string(" · ") + texts.room_endingReasonHostAlone;
  if (reason == "DURATION" || reason == "DURATION_EXPIRED")
    message += std::string(" · ") + texts.room_endingReasonDuration;
  text_.text(message);
}

}  // namespace app
