/*
 * Stands where a player would be and offers the video in the browser at the position it has for
 * all. The position is worked out anew from the session and the clock on each tick, so show() has
 * only to replace the session. The picture comes later from a coroutine, and draw() paints it
 * behind the texts.
 */
#include "ui/widgets/room/shared_media/youtube_external_card.h"

#include "core/utils/date_time_utils.h"
#include "core/utils/hand_over.h"
#include "providers/room/shared_media_provider.h"
#include "services/video_site.h"
#include "toolkit/widgets/long_text.h"

using namespace ui;
using namespace std::chrono_literals;

namespace app {

// No number means that the site refused nothing and the video just didn't start. Any number but
// 100, 101 and 150 gives an empty text, and the constructor then hides the line for the reason.
static std::string reasonFor(std::optional<int> refusal) {
  if (!refusal) return texts.room_sharedMediaDidNotStart;
  if (*refusal == 100) return texts.room_sharedMediaVideoUnavailable;
  return *refusal == 101 || *refusal == 150 ? texts.room_sharedMediaEmbedBlocked : "";
}

YoutubeExternalCard::YoutubeExternalCard(SharedMediaSession session, std::optional<int> refusal,
                                         const std::string& diagnostic)
    : session_(std::move(session)) {
  const std::string title = session_.title.value_or(""), reason = reasonFor(refusal);
  const El name =
      inLines(2, paragraph(title.empty() ? texts.room_sharedMediaBanner : title, "external-title")).centered();
  open_ = button(texts.room_sharedMediaOpenInBrowser, "filled", [this] { return openInBrowser(); });
  const El hint = paragraph(texts.room_sharedMediaOpenHint).centered();
  gtk_label_set_max_width_chars(hint.as<GtkLabel>(), 72);
  const El card =
      column(10, {icon("smart_display", 48), name, position_.align(kCenter),
                  paragraph(reason, "external-reason").centered().visible(!reason.empty()),
                  text(diagnostic, "external-diagnostic").align(kCenter).visible(!refusal && !diagnostic.empty()), hint,
                  open_.align(kCenter).id("open-in-browser")});
  root().css("external-card").add(scroll(card.align(kCenter, kCenter).expand(true, true)));
  gtk_widget_add_events(gtk_widget_get_parent(card),
                        GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK);  // to pass them on
  spawn(loadPicture());
  tick();
}

void YoutubeExternalCard::show(const SharedMediaSession& session) {
  session_ = session;
  tick();
}

std::chrono::seconds YoutubeExternalCard::position() const {
  return std::chrono::round<std::chrono::seconds>(std::chrono::milliseconds(session_.expectedPositionMs(nowMs())));
}

void YoutubeExternalCard::tick() {
  const auto now = position();
  // 599 seconds still get the zero in front, 600 don't.
  position_.text(texts.room_sharedMediaHostAt((now < 10min ? "0" : "") + lengthInDigits(now)));
  ticking_.start(1s, [this] { tick(); });
}

Task<void> YoutubeExternalCard::loadPicture() {
  picture_ = co_await loadNetworkImage(youtubePictureAddress(session_.sourceId));
  // The picture belongs to no widget, so GTK has to be told to draw again; until then draw() has
  // left at its first line.
  gtk_widget_queue_draw(root());
}

void YoutubeExternalCard::draw(cairo_t* cr, Size size) {
  if (!picture_) return;
  // The scaled surface is a temporary. Cairo takes its own reference to it as the source, so it
  // lasts until the painting is done.
  cairo_set_source_surface(cr, coverWith(picture_, size.width, size.height).get(), 0, 0);
  cairo_paint(cr);
  // Black at 68 percent leaves the picture 32 percent of its brightness, under the texts.
  cairo_set_source_rgba(cr, 0, 0, 0, .68);
  cairo_paint(cr);
}

Task<void> YoutubeExternalCard::openInBrowser() {
  // The position is taken at the press, not when the card was made. The label changes only if
  // opening reports success.
  if (co_await openExternally(youtubeWatchAddress(session_.sourceId, position())))
    open_.text(texts.room_sharedMediaReopen);
}

}  // namespace app
