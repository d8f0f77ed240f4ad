/*
 * Checks the way between a clock on the wall and a moment in UTC, and how zones are named,
 * labelled and sorted. A zone is given by its name, whose offset changes over the year, or by a
 * bare offset, which stays. So the tests hold one day in January and one in July against it.
 */
#include "l10n/time_zones.h"

#include <gtest/gtest.h>

#include "l10n/dates.h"

namespace app {
namespace {

using namespace std::chrono;

constexpr sys_days kJanuary = 2027y / 1 / 15, kJuly = 2027y / 7 / 1;
const TimeZone kBerlin{"Europe/Berlin"};

WallTime wall(year_month_day day, seconds time) { return local_days(day) + time; }

TEST(TimeZones, AreKnownByTheirRealNamesOnly) {
  for (const char* name : {"UTC", "Europe/Berlin", "Asia/Calcutta"}) EXPECT_TRUE(TimeZone::isKnown(name)) << name;
  // Offsets, paths and made-up places are refused, although some of them look like something a
  // system might accept as a zone.
  for (const char* name : {"", "5", "+05:00", "GMT+5", "Europe/Nowhere", "../etc/passwd", "Ευρώπη"})
    EXPECT_FALSE(TimeZone::isKnown(name)) << name;
}

TEST(TimeZones, HaveTheirClockAlsoByAFormerName) {
  // Eight in the morning UTC and five and a half hours more.
  EXPECT_EQ(formatDate(kJuly + 8h, "HH:mm", "Asia/Calcutta"), "13:30");
}

TEST(TimeZones, ReadTheClockAsItIsOnThatDay) {
  const struct {
    TimeZone zone;
    WallTime shown;
    sys_seconds moment;
    WallTime shownAgain;
  } cases[] = {
      {kBerlin, wall(2027y / 7 / 1, 10h), kJuly + 8h, wall(2027y / 7 / 1, 10h)},
      {kBerlin, wall(2027y / 1 / 15, 10h), kJanuary + 9h, wall(2027y / 1 / 15, 10h)},
      // Put forward at 02:00, back at 03:00.
      {kBerlin, wall(2027y / 3 / 28, 2h + 30min), sys_days(2027y / 3 / 28) + 1h, wall(2027y / 3 / 28, 3h)},
      {kBerlin, wall(2027y / 10 / 31, 2h + 30min), sys_days(2027y / 10 / 31) + 30min,
       wall(2027y / 10 / 31, 2h + 30min)},
      {{"America/New_York"},
       wall(2027y / 11 / 7, 1h + 30min),
       sys_days(2027y / 11 / 7) + 5h + 30min,
       wall(2027y / 11 / 7, 1h + 30min)},
      {{"Asia/Kathmandu"}, wall(2027y / 1 / 1, 0h), sys_days(2026y / 12 / 31) + 18h + 15min, wall(2027y / 1 / 1, 0h)},
      {{.offset = -210min}, wall(2027y / 7 / 1, 22h), kJuly + 25h + 30min, wall(2027y / 7 / 1, 22h)},
  };
  // On 28 March 02:30 is skipped in Berlin, so it becomes the moment of the change, 01:00 UTC, and
  // reads 03:00 on the way back. On 31 October 02:30 comes twice, and the first is taken, still
  // two hours ahead: 00:30 UTC. New York takes the first 01:30 in the same way.
  for (const auto& [zone, shown, moment, shownAgain] : cases) {
    EXPECT_EQ(zone.toTime(shown), moment) << zone.name << formatDate(shown, " y-MM-dd HH:mm");
    EXPECT_EQ(zone.toWall(moment), shownAgain) << zone.name << formatDate(shown, " y-MM-dd HH:mm");
  }
}

TEST(TimeZones, HaveTheOffsetsOfTheirYear) {
  // The day only picks the year: Berlin's winter offset is found from July, and its summer offset
  // from January.
  EXPECT_TRUE(kBerlin.everHas(60min, kJuly));
  EXPECT_TRUE(kBerlin.everHas(120min, kJanuary));
  EXPECT_FALSE(kBerlin.everHas(0min, kJuly));
  EXPECT_TRUE(TimeZone{"Africa/Casablanca"}.everHas(0min, kJuly));  // in Ramadan
}

TEST(TimeZones, AreShownByCity) {
  const struct {
    TimeZone zone;
    const char* label;
  } cases[] = {
      {kBerlin, "(GMT+2:00) Berlin"},
      {{"Asia/Kolkata"}, "(GMT+5:30) Kolkata"},
      {{"America/Los_Angeles"}, "(GMT-7:00) Los Angeles"},
      {{"UTC"}, "(GMT+0:00) UTC"},
      {{.offset = 330min}, "GMT(+5:30), New Delhi/Mumbai"},
      {{.offset = 0min}, "GMT(+0), London/Lisbon"},
      {{.offset = -210min}, "GMT(-3:30), St. John's"},
      {{.offset = -30min}, "GMT(-0:30)"},
  };
  // A named zone shows its offset on that day, so Berlin has two hours in July. A bare offset is
  // shown with example cities, or alone where none are known. Half an hour west keeps its minus
  // sign although its hours are 0.
  for (const auto& [zone, label] : cases) EXPECT_EQ(timeZoneLabel(zone, kJuly), label);
}

TEST(TimeZones, StandInThePickerFromWestToEast) {
  EXPECT_EQ(timeZoneOffsets().size(), 32u);
  const auto names = timeZoneNames(kJanuary);
  EXPECT_EQ(names.size(), 27u);
  EXPECT_EQ(names.front(), "Pacific/Midway");
  EXPECT_EQ(names.back(), "Pacific/Auckland");
  // In January both have the offset 0, so the order between equals is tested here: UTC comes
  // first.
  EXPECT_LT(std::ranges::find(names, "UTC"), std::ranges::find(names, "Europe/London"));
}

TEST(TimeZones, TheDeviceHasOne) {
  const std::string before = getenv("TZ") ? getenv("TZ") : "";
  setenv("TZ", "Asia/Dhaka", 1);
  EXPECT_EQ(TimeZone::ofDevice(), TimeZone{"Asia/Dhaka"});
  // In this notation the sign is turned round: UTC-3 lies three hours east of Greenwich, so the
  // offset is plus 180 minutes.
  setenv("TZ", "UTC-3", 1);  // no name, but a clock
  EXPECT_EQ(TimeZone::ofDevice().offsetAt(kJuly), 180min);
  before.empty() ? unsetenv("TZ") : setenv("TZ", before.c_str(), 1);
}

}  // namespace
}  // namespace app
