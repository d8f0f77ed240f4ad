/*
 * Builds a modal list with a row for each zone handed in; pressing a row closes the modal with
 * that row's own copy of the zone. The row that equals the chosen zone is marked and gets the
 * focus.
 */
#include "ui/widgets/meetings/schedule/time_zone_picker.h"

#include "l10n/texts.h"
#include "ui/widgets/common/anchored_menu.h"
#include "ui/widgets/common/app_modal.h"

using namespace ui;

namespace app {

constexpr int kWidth = 360, kHeight = 420;

Future<std::optional<TimeZone>> showTimeZonePicker(GtkWidget* context, std::vector<TimeZone> choices,
                                                   const TimeZone& chosen, TimeZone::Time time) {
  return showAppModal<TimeZone>(context, [&](Close<TimeZone> close) {
    const El list = column(0);
    El current = nullptr;
    for (const TimeZone& zone : choices) {
      const El item =
          detail::menuRow(timeZoneLabel(zone, time), "", {.selected = zone == chosen}, [close, zone] { close(zone); });
      // Stays null if the chosen zone isn't among the choices; the modal is then given no row to
      // focus.
      if (zone == chosen) current = item;
      list.add(item);
    }
    return appModal({.title = texts.meeting_timeZone, .content = scroll(list).size(kWidth, kHeight), .focus = current});
  });
}

}  // namespace app
