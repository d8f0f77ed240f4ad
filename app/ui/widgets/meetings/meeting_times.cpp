/*
 * Turns the start and end of meetings into the texts that lists and cards show. The small
 * functions for a day or a time take their patterns from the language, and the longer texts are
 * joined from them with comma(). Functions with a `now` compare against that moment, so a caller
 * that wants the words to stay true must call again as time passes.
 */
#include "ui/widgets/meetings/meeting_times.h"

#include <fmt/format.h>

#include <cstdlib>

#include "core/utils/date_time_utils.h"
#include "l10n/dates.h"
#include "l10n/texts.h"
#include "l10n/time_zones.h"

namespace app {

using namespace std::chrono;

const char* comma() { return std::string_view(texts.localeName) == "ar" ? "، " : ", "; }

std::string clockTime(Time time) {
  std::string shown = formatDate(time, localPattern("jm", "hh:mm a"));
  if (const auto space = shown.find(' '); space != shown.npos) shown.replace(space, 1, "\u00A0");  // never two lines
  return shown;
}

std::string dayText(Time time) { return formatDate(time, localPattern("yMMMd", "d MMM y")); }

std::string dayOrToday(Time time, Time now) {
  return DateTimeUtils::isToday(time, now) ? texts.homeToday : dayText(time);
}

std::string dayAndTime(Time time, const char* between) { return dayText(time) + between + clockTime(time); }

std::string clockTimes(Time start, std::optional<Time> end) {
  return clockTime(start) + (end ? " - " + clockTime(*end) : "");
}

/// For after a day: a line may break before the times, but not between them.
static std::string joinedTimes(Time start, std::optional<Time> end) {
  // A line may break after a hyphen even when a no-break space follows, so the word joiner U+2060
  // stands between the two.
  return clockTime(start) + (end ? "\u00A0-\u2060\u00A0" + clockTime(*end) : "");
}

std::string comingTime(const MeetingModel& meeting, Time now) {
  const Time start = meeting.listingStart();
  return dayOrToday(start, now) + comma() + joinedTimes(start, meeting.effectiveEnd());
}

std::string dayAndTimes(const MeetingModel& meeting) {
  const Time start = meeting.listingStart();
  return dayText(start) + comma() + joinedTimes(start, meeting.effectiveEnd());
}

std::string pastTime(const MeetingModel& meeting) {
  const Time start = meeting.listingStart();
  // Without a known end, both the end and the length are left out.
  const auto end = meeting.effectiveEnd();
  const std::string length = end ? comma() + lengthInMinutes(start, *end) : "";
  return dayAndTimes(meeting) + length;
}

std::string startsIn(const MeetingModel& meeting, Time now) {
  // duration_cast cuts towards zero: 59 min 59 s gives 59 minutes, 90 minutes give 1 hour, 47
  // hours give 1 day. A start that has passed gives 0 or less, and so the empty text.
  const auto left = duration_cast<minutes>(meeting.listingStart() - now);
  if (left < 1min) return "";
  if (left < 1h) return texts.meetings_startsIn(left.count());
  if (left < 24h) return texts.meetings_startsInHours(duration_cast<hours>(left).count());
  return texts.meetings_startsInDays(duration_cast<days>(left).count());
}

std::string lengthInMinutes(Time start, Time end) {
  return texts.home_minutesShort(duration_cast<minutes>(end - start).count());
}

std::string gmtOffset(Time time) {
  // The sign is written apart from the hours because -30 minutes has 0 hours and would lose it; it
  // becomes GMT-0:30. 330 gives GMT+5:30, and 120 gives GMT+2 without minutes. The offset is that
  // of the given time, which summer time can make different from today's.
  const auto offset = TimeZone::ofDevice().offsetAt(time).count(), size = std::abs(offset);
  const std::string rest = size % 60 ? fmt::format(":{:02}", size % 60) : "";
  return fmt::format("GMT{}{}{}", offset < 0 ? '-' : '+', size / 60, rest);
}

}  // namespace app
