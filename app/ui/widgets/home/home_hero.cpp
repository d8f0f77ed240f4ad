/*
 * Shows the time and the date at the end of the banner, written anew by show() as followMinutes()
 * calls it.
 */
#include "ui/widgets/home/home_hero.h"

#include "l10n/dates.h"
#include "ui/widgets/common/follow_minutes.h"

using namespace ui;

namespace app {

HomeHero::HomeHero() : time_(text("", "hero-time")), dayPeriod_(text("", "hero-period")), date_(text("", "hero-date")) {
  const El clock = row(8, {time_.align(kFill, GTK_ALIGN_BASELINE), dayPeriod_.align(kFill, GTK_ALIGN_BASELINE)});
  const El corner = column(0, {row(0, {clock}).align(kEnd), date_.align(kEnd)}).align(kEnd, kCenter).expand();
  setRoot(row(0, {corner}).css("home-hero"));
  followMinutes(root(), [this](auto now) { show(now); });
}

void HomeHero::show(std::chrono::system_clock::time_point now) {
  const std::string clock = localPattern("jm");
  // The locale decides: a pattern like "h:mm a" gives "3:05" with "PM" in a label of its own, one
  // like "HH:mm" gives "15:05" and hides that label.
  const bool hasPeriod = clock.contains('a');
  time_.text(formatDate(now, hasPeriod ? "h:mm" : clock));
  dayPeriod_.visible(hasPeriod).text(formatDate(now, "a"));
  date_.text(formatDate(now, localPattern("yMMMMEEEEd")));
}

}  // namespace app
